/*
 * Walks through the menu by taps, tells after each what has changed on the screen, and compares
 * the whole text with a golden file at the end. See is the centre: it waits until the screen is
 * still, keeps the former look of what a popup covers, and hands the looks to TellChanges or
 * TellWhen. `last`, `gone`, `heard`, `movements` and `owned` pass from step to step, so a line
 * depends on the steps before it. ExpectLikeNew and ExpectShownAtOnce go another way: they compare
 * a used menu with a freshly loaded one and leave `told` alone.
 */
#include "ui/Tour.h"

#include <climits>
#include <deque>
#include <sstream>

#include "Finger.h"
#include "Golden.h"
#include "audio/engine/diagnostics/Information.h"
#include "base/save/AllRecords.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/FrameworkServices.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/SettingsSaveData.h"
#include "base/texts/LanguageManager.h"
#include "engine/core/Random.h"
#include "engine/core/Services.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"
#include "engine/device/Haptics.h"
#include "engine/world/Screen.h"
#include "player/Records.h"
#include "ui/WalkText.h"

using namespace engine;

namespace {

constexpr int kGerman = 5;

std::string RootOf(const std::string& place) { return place.substr(0, place.find('/')); }
bool IsIn(const std::string& place, const std::string& other) {
  // The slash keeps "home/shopping" out of "home/shop"; a place is also in itself.
  return place.starts_with(other) && (place.size() == other.size() || place[other.size()] == '/');
}
bool Holds(const Look& look, const std::string& place) {
  return std::ranges::any_of(look.things, [&](const Look::Thing& each) { return IsIn(each.first, place); });
}

// The largest part of a canvas that has become empty.
std::string EmptiedPlace(std::string place, const Look& now) {
  // Goes up while the parent holds nothing any more, at most to the level below the root. If
  // "menu/shop/card/icon" is gone and the shop is empty, the result is "menu/shop"; if only the
  // card is empty, it is "menu/shop/card".
  for (size_t up = place.rfind('/'); up != place.find('/'); up = place.rfind('/')) {
    if (Holds(now, place.substr(0, up))) break;
    place.resize(up);
  }
  return place;
}

// Joins what is told twice, such as things that are back and look different.
std::vector<Look::Thing> Merged(const std::vector<Look::Thing>& changes) {
  std::vector<Look::Thing> merged;
  // Keeps indices rather than pointers, as `merged` may move its entries when it grows. The order
  // is that of the first mention.
  std::map<std::string, size_t> places;
  for (const auto& [place, words] : changes) {
    const auto [known, isNew] = places.try_emplace(place, merged.size());
    if (isNew) {
      merged.emplace_back(place, words);
    } else {
      Look::Words& all = merged[known->second].second;
      all.insert(all.end(), words.begin(), words.end());
    }
  }
  return merged;
}

void ExpectSame(const std::string& fresh, const std::string& used) {
  for (const Difference& each : WalkText::DifferencesOf(fresh, used))
    ADD_FAILURE() << each.where << ": " << each.among << " " << each.what << " in a new menu";
}

// Frames between two looks.
constexpr int kFrames = 2;
// Two frames of 0.05 seconds make 0.1 seconds from look to look; the limits below that count looks
// rest on this.
constexpr double kDelta = 0.05;

// Leaves out numbers in names.
std::string WithoutNumbers(const std::string& text) {
  std::string words;
  for (const char letter : text) {
    // Dots and commas count as digits and a run becomes one "#": "Card 12.5" gives "Card #", but
    // "No. 3" gives "No# #".
    const bool isDigit = std::isdigit(static_cast<unsigned char>(letter)) || letter == '.' || letter == ',';
    if (!isDigit) words += letter;
    if (isDigit && !words.ends_with('#')) words += '#';
  }
  return words;
}

}  // namespace

// Notes events with the screen or the purpose that they name first.
struct Tour::Analytics : EventReceiver {
  // An event "open" whose first value is "shop" is noted as "open:shop"; with "gold|gems" it stays
  // "open". The set holds it once until TellSounds empties it.
  void TrackEvent(const std::string& name, const Json& parameters) override {
    const Json::Object& all = parameters.AsObject();
    const std::string first = !all.empty() && all[0].second.IsText() ? all[0].second.AsText() : "";
    const bool isName = !first.empty() && first.find_first_of(" |") == std::string::npos;  // neither text nor list
    events.insert(name + (isName ? ":" + first : ""));
  }
  std::set<std::string> events;
};

// Replaces each text by its key, so that the walks don't depend on wording: "ui_buy" with the text
// "Buy for {0}" becomes "buy {0}". Placeholders are kept, because the values put in are to be
// seen.
Tour::Tour() : analytics(std::make_shared<Analytics>()) {
  Json file = Json::Parse(Assets::ReadText("texts/enUS"), true);
  for (auto& [key, text] : file.Find("texts")->AsObject()) {
    std::string words = key.starts_with("ui_") ? key.substr(3) : key;
    for (const char* place : {"{0}", "{1}", "{2}", "{3}"}) {
      if (text.AsText().find(place) != std::string::npos) words += std::string(" ") + place;
    }
    if (key == "ui_terms_text") words = "terms_text FOLDER";  // the real one's name is longer or shorter elsewhere
    text = words;
  }
  CopyAssets();
  WriteAsset("texts/deDE.json", file.ToText());
  LanguageManager::ChangeLanguage(kGerman);
  UseSteadyEconomy();
  Saved<SettingsSaveData>().lastSavedQualitySettings = 0;  // frames this long would lower it, sooner or later
  LetSound();
  Saved<SettingsSaveData>().hapticDisabled = false;
  Haptics::OnPlay().Add({}, [this](HapticPreset how) { felt[EnumName(how)]++; });
  Services::Set<EventReceiver>(analytics);
}

// Of rewards that land together only the first is heard, whichever it is.
std::map<std::string, int> Tour::Heard() const {
  using namespace quellon::audio;
  constexpr std::string_view kLanding = "ui_meta_resource_receive";
  std::map<std::string, int> events;
  for (const auto& [name, count] :
       Information::Instance().GetRecord(InfoType::ExecutedAudioEvent).AffectedAudioEvents) {
    events[name.starts_with(kLanding) ? std::string(kLanding) : name] += count;
  }
  return events;
}

void Tour::Arrive() {
  GoHome();
  See("home");
}

void Tour::Walk(std::initializer_list<const char*> taps) {
  for (const char* each : taps) Tap(each);
}

void Tour::Touch(const std::string& name) {
  if (name == kAnywhere) {
    TestGame::Tap({Screen::Size().x / 2, Screen::Size().y * 0.3f});
  } else {
    Finger::Tap(Find(name));
  }
}

void Tour::Tap(const std::string& name) {
  Touch(name);
  See(name);
}

// Waits until the screen is still, and tells what moves on.
std::string Tour::LookInFront() {
  std::vector<Look> meanwhile;
  Look look = WaitUntilStill(meanwhile).InFront();
  // Blur has put "~" for what still moves; a thing that ends so is left out, as it could look
  // different in each run.
  std::erase_if(look.things, [](const Look::Thing& thing) { return thing.second.back() == "~"; });
  return WalkText::Write(look.things);
}

std::string Tour::LookAround(const char* panel, std::initializer_list<const char*> taps) {
  std::string all;
  Finger::Tap(Find(panel));
  // This look is thrown away; it only waits until the panel has opened. Before each tap the seed
  // is the same, so that the used and the new menu draw alike.
  LookInFront();
  int step = 0;
  for (const char* each : taps) {
    Random::Seed(1);
    Touch(each);
    all += fmt::format("{}. {}\n", ++step, each) + LookInFront();
  }
  return all;
}

void Tour::ExpectLikeNew(const char* panel, std::initializer_list<const char*> taps) {
  // Everything is written to the file, also what nobody has marked as changed, so that `before` is
  // the complete state at this moment.
  for (const auto& [key, record] : AllRecords()) record->SetDirty();
  SaveLoadManager::SaveAllDirty();
  const std::string file = Folder() + "/" + SavePrefix::kSaveFile, before = Files::Read(file).value();
  const std::string used = LookAround(panel, taps);
  // The first round may have changed the player's data. With the old file read again both rounds
  // start alike, and a difference points to what the used menu has kept.
  Files::Write(file, before);
  SaveLoadManager::Initialize();
  LoadSceneNow("scenes/UIScene");
  std::vector<Look> meanwhile;
  WaitUntilStill(meanwhile);
  const std::string fresh = LookAround(panel, taps);
  ExpectSame(fresh, used);
}

void Tour::ExpectShownAtOnce(const char* panel, const std::function<void()>& deed) {
  const auto look = [&] { return std::string(panel) + "\n" + LookInFront(); };
  Finger::Tap(Find(panel));
  LookInFront();
  // The panel is open and still when the deed is done. Nothing is put back before the scene is
  // loaded anew, because the new menu has to show the deed too.
  deed();
  const std::string used = look();
  LoadSceneNow("scenes/UIScene");
  LookInFront();
  Finger::Tap(Find(panel));
  const std::string fresh = look();
  ExpectSame(fresh, used);
}

// The object of that name, or one within a named parent: in "silver/info" there may be others between.
const Button& Tour::Find(const std::string& name) {
  const std::vector<std::string> asked = WalkText::NamesIn(name);
  const Button* inside = nullptr;
  std::string all;
  for (const Button* each : Finger::FindAll()) {
    const std::string place = Look::PlaceOf(each->Object());
    const std::vector<std::string> parts = WalkText::NamesIn(place);
    size_t found = 0;
    // `found` counts how many of the asked names have been met in order, so others may lie
    // between: "silver/info" fits "shop/silver/box/info".
    for (const std::string& part : parts) found += found < asked.size() && part == asked[found];
    if (found == asked.size() && parts.back() == asked.back()) return *each;
    // A button below the asked object serves only if none bears the asked name itself; the first
    // one is kept.
    if (found == asked.size() && !inside) inside = each;
    all += "\n  " + place;
  }
  if (!inside) throw Error("no finger reaches '" + name + "', only" + all);
  return *inside;
}

void Tour::See(const std::string& step) {
  std::vector<Look> meanwhile;
  const Look now = WithoutCovered(WaitUntilStill(meanwhile));
  const int times = ++steps[step];
  told += step + (times > 1 ? " " + std::to_string(times) : "") + "\n";
  tellsWhen ? TellWhen(meanwhile) : TellChanges(now, meanwhile);
  EXPECT_EQ(FindUnsaved(), "") << step << ": a killed game would lose it";
  // Must be the kind of look that the next step compares with: TellWhen needs a raw one,
  // TellChanges one with moving and covered parts replaced.
  last = tellsWhen ? meanwhile.back() : now;
  Random::Seed(1);  // what comes next isn't to depend on how much was drawn by lot until now
}

// Until nothing has changed for longer than a clock needs from one second to the next, or the same things go on and on.
Look Tour::WaitUntilStill(std::vector<Look>& meanwhile) {
  // At 0.1 seconds a look, 14 looks are 1.4 seconds, longer than a clock's second, and 150 are 15
  // seconds, after which the waiting ends anyway.
  constexpr int kStill = 14, kLongest = 150;
  heardAt.clear();
  const std::string account = orvell::OrvellFramework::GetBrennetAccountId();
  std::deque<Look> looks;
  std::set<std::string> moving, before;
  int same = 0;
  for (int i = 1; i <= kLongest; i++) {
    Step(kFrames, kDelta);
    // One entry for each look, in step with `meanwhile`: TellWhen uses the same index for both.
    heardAt.push_back(Heard());
    looks.push_back(Look::Now());
    looks.back().Replace(account.substr(0, 10), "ACCOUNT");
    meanwhile.push_back(tellsWhen ? looks.back() : looks.back().InFront());
    if (i % kStill > 0) continue;
    moving.clear();
    for (const Look& each : looks) each.Compare(looks.back(), moving);
    // The same places have to differ in three checks in a row, about 4.2 seconds, before they
    // count as moving without end.
    same = moving == before ? same + 1 : 0;
    if (moving.empty() || same == 2) break;
    before = moving;
    // The newest look stays as the first of the next round, so that a change between the rounds
    // isn't missed.
    looks.erase(looks.begin(), looks.end() - 1);
  }
  Look now = looks.back();
  looks.pop_back();
  for (const Look& each : looks) now.Blur(each);
  return now;
}

// Things behind a popup are told after it has closed.
Look Tour::WithoutCovered(const Look& now) const {
  if (now.covered == 0 || now.covered == now.things.size()) return now;
  const std::string popups = RootOf(now.things[now.covered].first);
  const std::map<std::string, Look::Words> before(last.things.begin(), last.things.end());
  std::set<std::string> behind;
  Look look;
  for (size_t i = 0; i < now.covered; i++) behind.insert(RootOf(now.things[i].first));
  // What lies behind is taken as it was in `last`, so no change is told now. A root that is
  // neither behind nor in front isn't carried over and is told as gone.
  for (const Look::Thing& each : last.things) {
    if (const std::string root = RootOf(each.first); root != popups && behind.contains(root))
      look.things.push_back(each);
  }
  for (size_t i = 0; i < now.things.size(); i++) {
    const auto& [place, words] = now.things[i];
    if (i < now.covered && RootOf(place) != popups) continue;
    const auto known = before.find(place);
    look.things.emplace_back(place, i < now.covered && known != before.end() ? known->second : words);
  }
  return look;
}

// Things that return are only told with their differences from before.
void Tour::BringBack(const Look& now, std::vector<Look::Thing>& changes) {
  for (auto each = gone.begin(); each != gone.end();) {
    const auto& [place, things] = *each;
    if (std::ranges::none_of(things, [&](const Look::Thing& thing) { return Holds(now, thing.first); })) {
      each++;
      continue;
    }
    changes.push_back({place, {"back"}});
    // Back in `last`, the things are compared by TellChanges: what looks as before stays untold,
    // and what hasn't returned is told as gone once more. So this has to run before `before` is
    // filled there.
    last.things.insert(last.things.end(), things.begin(), things.end());
    each = gone.erase(each);
  }
}

// Tells of things that came and went, or moved and returned. Exact movements are tested elsewhere.
void Tour::TellMeanwhile(const std::vector<Look>& meanwhile, const Look& now, std::vector<Look::Thing>& changes) const {
  // With a look every 0.1 seconds these are 0.4 and 0.2 seconds.
  constexpr int kLeast = 4, kLeastMoved = 2;  // looks that a change must last for a player to notice
  const std::map<std::string, Look::Words> before(last.things.begin(), last.things.end());
  std::map<std::string, Look::Words> steady;
  for (const Look::Thing& each : now.things) {
    // Only what looks the same before and after can have moved and returned; a lasting change is
    // told by TellChanges.
    if (const auto same = before.find(each.first); same != before.end() && same->second == each.second)
      steady.insert(each);
  }
  std::map<std::string, int> passing, moved;
  for (const Look& look : meanwhile) {
    for (const std::string& each : look.Shown()) passing[WithoutNumbers(each)]++;
    for (const auto& [place, words] : look.things) {
      const auto known = steady.find(place);
      if (known != steady.end() && known->second != words) moved[place]++;
    }
  }
  for (const Look* each : {&last, &now}) {
    for (const std::string& shown : each->Shown()) passing.erase(WithoutNumbers(shown));
  }
  Look::Words passed;
  for (const auto& [each, times] : passing) {
    if (times >= kLeast) passed.push_back(each);
  }
  std::set<std::string> stirred;
  for (const auto& [place, times] : moved) {
    if (times >= kLeastMoved) stirred.insert(WithoutNumbers(place.substr(place.rfind('/') + 1)));
  }
  if (!passed.empty()) changes.push_back({"passing", passed});
  if (!stirred.empty()) changes.push_back({"stirred", {stirred.begin(), stirred.end()}});
}

// Which timelines began, whether they changed something for good or not.
void Tour::TellMovements(const std::vector<Look>& meanwhile, std::vector<Look::Thing>& changes) {
  std::set<std::string> begun;
  for (const Look& look : meanwhile) {
    for (const auto& [place, name] : look.movements) {
      // The name is stored even when it is empty. A timeline is thus told again only after another
      // name or none was seen at its place; the same name on and on is told once.
      if (std::exchange(movements[place], name) != name && !name.empty())
        begun.insert(WithoutNumbers(place.substr(place.rfind('/') + 1)) + "-" + name);
    }
  }
  if (!begun.empty()) changes.push_back({"plays", {begun.begin(), begun.end()}});
}

// Tells how things came, went or changed, and which of their numbers took several values.
void Tour::TellWays(const std::vector<Look>& meanwhile, const Look& now, std::vector<Look::Thing>& changes) const {
  constexpr int kLeast = 20, kLeastFaded = 30, kLeastTaps = 3;  // units, percent, looks that it lasts
  struct Range {
    int low = INT_MAX, high = INT_MIN;
    void Note(int value) { low = std::min(low, value), high = std::max(high, value); }
    // Without a value `low` is above `high`; the first test then also keeps the subtraction from
    // overflowing.
    bool Is(int least) const { return high >= low && high - low >= least; }
  };
  struct Way {
    Range x, y, width, height, alpha;
    int taps = 0;
  };
  std::map<std::string, Way> ways;
  for (const Look& look : meanwhile) {
    for (const auto& [place, words] : look.things) {
      Way& way = ways[place];
      // A look without the word counts as fully visible, so a fade from 100 to 40 spans 60 percent
      // and is told.
      int alpha = 100;
      for (const std::string& word : words) {
        int a = 0, b = 0;
        if (std::sscanf(word.c_str(), "%d,%d", &a, &b) == 2) way.x.Note(a), way.y.Note(b);
        if (std::sscanf(word.c_str(), "%dx%d", &a, &b) == 2) way.width.Note(a), way.height.Note(b);
        if (std::sscanf(word.c_str(), "alpha-%d", &a) == 1) alpha = a;
        way.taps += word == "tap";
      }
      way.alpha.Note(alpha);
    }
  }
  // What is still there at the end drops out, so "taps" names only things that could be tapped for
  // a while and are gone.
  for (const Look::Thing& each : now.things) ways[each.first].taps = 0;
  std::set<std::string> moves, grows, fades, taps;
  for (const auto& [place, way] : ways) {
    const std::string name = WithoutNumbers(place.substr(place.rfind('/') + 1));
    if (way.x.Is(kLeast) || way.y.Is(kLeast)) moves.insert(name);
    if (way.width.Is(kLeast) || way.height.Is(kLeast)) grows.insert(name);
    if (way.alpha.Is(kLeastFaded)) fades.insert(name);
    if (way.taps >= kLeastTaps) taps.insert(name);
  }
  for (const auto& [what, names] : {std::pair("moves", moves), {"grows", grows}, {"fades", fades}, {"taps", taps}}) {
    if (!names.empty()) changes.push_back({what, {names.begin(), names.end()}});
  }
}

// The times of each thing's first and last change, in seconds since the tap.
void Tour::TellWhen(const std::vector<Look>& meanwhile) {
  std::map<std::string, std::pair<size_t, size_t>> times;
  const auto note = [&times](const std::string& name, size_t look) {
    // The first look is set once and the second each time, so the pair spans from the first change
    // to the last.
    times.try_emplace(name, look, look).first->second.second = look;
  };
  std::map<std::string, Look::Words> before;
  for (const Look::Thing& each : last.things) before.insert(each);
  for (size_t i = 0; i < meanwhile.size(); i++) {
    std::map<std::string, Look::Words> now;
    for (const Look::Thing& each : meanwhile[i].things) now.insert(each);
    std::set<std::string> changed;
    for (const auto& [place, words] : now) {
      if (const auto known = before.find(place); known == before.end() || known->second != words) changed.insert(place);
    }
    for (const auto& [place, words] : before) {
      if (!now.contains(place)) changed.insert(place);
    }
    for (const std::string& place : changed) note(WithoutNumbers(place.substr(place.rfind('/') + 1)), i);
    for (const auto& [event, count] : heardAt[i]) {
      if (count > heard[event]) note("heard-" + event, i);
    }
    heard = heardAt[i];
    before = std::move(now);
  }
  std::map<std::pair<size_t, size_t>, std::string> lines;
  for (const auto& [name, time] : times) lines[time] += " " + name;
  // Look 0 is taken after the first 0.1 seconds, hence the 1: looks 0 and 4 give "0.1-0.5".
  const auto seconds = [](size_t look) { return static_cast<double>(look + 1) * kFrames * kDelta; };
  for (const auto& [time, names] : lines) {
    told += fmt::format("  {:.1f}", seconds(time.first));
    if (time.second > time.first) told += fmt::format("-{:.1f}", seconds(time.second));
    told += names + "\n";
  }
}

void Tour::TellSounds(std::vector<Look::Thing>& changes) {
  const std::map<std::string, int> sounds = Heard();
  Look::Words news;
  for (const auto& [event, count] : sounds) {
    if (count > heard[event]) news.push_back(event);
  }
  heard = sounds;
  if (!news.empty()) changes.push_back({"heard", news});
  Look::Words knocks;
  for (const auto& [how, count] : felt) {
    if (how != EnumName(HapticPreset::LightImpact) || count > 1) knocks.push_back(how);  // any button gives a light one
  }
  felt.clear();
  if (!knocks.empty()) changes.push_back({"felt", knocks});
  const std::set<std::string> events = std::exchange(analytics->events, {});
  if (!events.empty()) changes.push_back({"tells", {events.begin(), events.end()}});
}

void Tour::TellChanges(const Look& now, const std::vector<Look>& meanwhile) {
  std::vector<Look::Thing> changes;
  BringBack(now, changes);
  std::map<std::string, Look::Words> before(last.things.begin(), last.things.end());
  for (const Look::Thing& each : now.things) {
    const auto known = before.find(each.first);
    if (known == before.end() || known->second != each.second) changes.push_back(each);
    if (known != before.end()) before.erase(known);
  }
  std::string emptied;
  for (const Look::Thing& each : last.things) {
    if (!before.contains(each.first)) continue;
    if (emptied.empty() || !IsIn(each.first, emptied)) {
      emptied = EmptiedPlace(each.first, now);
      // It is "usual" when only a part is gone: a button without its picture still holds its
      // label.
      changes.push_back({emptied, {Holds(now, emptied) ? "usual" : "gone"}});  // the place, not what was on it
    }
    gone[emptied].push_back(each);
  }
  TellSounds(changes);
  TellMeanwhile(meanwhile, now, changes);
  TellMovements(meanwhile, changes);
  if (tellsWays) TellWays(meanwhile, now, changes);
  TellOwned(changes);
  told += WalkText::Write(Merged(changes));
}

// Tells what the player has gained or spent.
void Tour::TellOwned(std::vector<Look::Thing>& changes) {
  const Json before = std::exchange(owned, AllOwned());
  if (before.IsNull()) return;
  // This is the free function that compares two states, not the method of the same name.
  std::istringstream lines(::TellChanges(before, owned));
  for (std::string line; std::getline(lines, line);) {
    if (line.starts_with("  TrackingEventData")) continue;  // only counted for analytics
    // A line begins with two spaces: "  gold: 7" gives "owned/gold" and " 7". One that ends with
    // Z, as a time does, is told without its value, which would differ in each run.
    const size_t end = std::min(line.find_first_of(" :", 2), line.size() - 1);
    const std::string change = line.substr(end + 1);
    changes.push_back({"owned/" + line.substr(2, end - 2), {line.ends_with('Z') ? " another time" : change}});
  }
}

void Tour::TearDown() {
  // A test that has told nothing needs no golden file. The others' files bear the test's name, so
  // whoever renames a test must rename its file as well.
  if (told.empty()) return;
  const std::string walk = testing::UnitTest::GetInstance()->current_test_info()->name();
  ExpectGolden("tour/" + walk, told,
               [this](const std::string& before) { return WalkText::DifferencesOf(before, told); });
}
