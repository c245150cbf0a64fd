#include "run/Life.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <set>
#include <stdexcept>
#include <utility>

#include "Finger.h"
#include "Program.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Time.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"
#include "menu/Explorer.h"
#include "partners/analytics/EventFile.h"
#include "player/Records.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SimulatedPlayer.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "run/Pilot.h"
#include "run/flow/GameController.h"
#include "run/screens/OfferedSkills.h"
#include "run/state/RunKind.h"
#include "ui/AdvertScreen.h"
#include "ui/CustomButton.h"
#include "ui/Popups.h"

using engine::App;
using engine::Button;

namespace {

constexpr double kFrame = 1 / 30.0, kFrameOfMenu = 0.1;  // a slow phone's: a month has millions of them
constexpr double kPause = 0.3;                           // seconds between two taps
constexpr double kLook = 1.5;                            // seconds without a tap: popups wait for a resting thumb
constexpr double kMostWaiting = 8;                       // seconds to wait for something to tap
constexpr int kMostDeaf = 45;                            // taps: the menu may just be showing him something
constexpr int kUnchecked = 30;                           // taps until the save is read again: it takes long
constexpr int kMostTaps = 400;                           // taps in one visit of the menu
constexpr int kMostTries = 20;                           // tries to begin a run
constexpr double kFight = 3;                             // seconds of a run that are played
constexpr double kDay = 86'400, kBeforeMidnight = 5;     // seconds: midnight finds him among buttons
constexpr int64_t kFirstNoon = 1'798'804'800'000'000;    // of the first of January 2027: events run

class Player {
 public:
  Player(std::string folder, int seed, Life::Report& report)
      : folder(std::move(folder)), explorer(seed), seed(seed), report(report) {
    engine::Random::Seed(seed);
  }
  ~Player() { Program::End(); }  // his callbacks must not be called after this

  void Live(int days) {
    engine::Time::SetDeviceMicroseconds(kFirstNoon);
    Start();
    for (int day = 0; day < days; day++) {
      EventFile::Begin();
      for (int run = 0; run < Life::kRunsADay; run++) {
        Visit(run == 0);
        PlayRun();
        Leave(run + 1 < Life::kRunsADay ? 3600 : SecondsToMidnight() - kBeforeMidnight);
      }
      Visit(false);
      report.days[report.count++] = Today();
      Sleep(static_cast<Night>(day % 3));
    }
  }
  void WriteDown() {
    std::string tapped, untapped, opened;
    for (const auto& [place, taps] : explorer.taps) (taps > 0 ? tapped : untapped) += place + "\n";
    for (const std::string& each : popups) opened += each + "\n";
    std::strncpy(report.tapped, tapped.c_str(), sizeof(report.tapped) - 1);
    std::strncpy(report.untapped, untapped.c_str(), sizeof(report.untapped) - 1);
    std::strncpy(report.popups, opened.c_str(), sizeof(report.popups) - 1);
  }
  std::string Place() const {
    return fmt::format("player {}, day {}, run {}, after {}", seed, report.count + 1, runs + 1, explorer.last);
  }

 private:
  void Start() {
    Program::Boot(folder);
    engine::Screen::SetWindowSize(1080, 2340);  // he can't scroll: on a shorter phone two heroes would never join
    CustomButton::OnClickedButton->Add({}, [this](ButtonCategory) { answers++; });
    Wait(1);
  }
  void Step(double frame = kFrame) {
    App::Step(frame);
    Program::ExpectNoFaults(log);
  }
  void Wait(double seconds) {
    for (double time = 0; time < seconds; time += kFrameOfMenu) Step(kFrameOfMenu);
  }
  static bool IsInMenu() {
    return !*SceneTransitionManager::Loading && !Contexts::sharedInstance().game.playerEntity();
  }

  // Visits the menu until no badge calls and there is energy for a run.
  void Visit(bool isThorough) {
    explorer.BeginVisit(isThorough);
    double waited = 0;
    for (int left = kMostTaps; IsInMenu() || *SceneTransitionManager::Loading;) {
      if (*SceneTransitionManager::Loading) {
        Step();
        continue;
      }
      if (left <= 0 && Explorer::PlayButton()) return;
      const int before = answers;
      if (explorer.Tap()) {
        taps++, left--, waited = 0;
        Wait(2 * kFrameOfMenu);
        if (std::getenv("LIFE"))
          std::fprintf(stderr, "%d %s%s\n", seed, explorer.last.c_str(), answers == before ? " (deaf)" : "");
        deaf = answers == before ? deaf + 1 : 0;
        if (deaf > 0) explorer.HadNoAnswer();
        if (deaf == kMostDeaf) throw std::runtime_error("no button answers");
      } else if (Explorer::PlayButton()) {
        return;
      } else {  // the menu shows him something, or waits for any tap
        if (waited > 0) {
          engine::Pointer::Feed({engine::Pointer::Change::Press, 0, kAnywhere});
          engine::Pointer::Feed({engine::Pointer::Change::Release, 0, kAnywhere});
          Wait(kLook);
        }
        if ((waited += kPause) > kMostWaiting) throw std::runtime_error("no way on");
      }
      LookForPopups();
      Wait(kPause);
      if (taps % kUnchecked > 0) continue;
      if (const std::string unsaved = FindUnsaved(); !unsaved.empty())
        throw std::runtime_error("no save has " + unsaved);
    }
  }
  void LookForPopups() {
    for (const std::string& each : AllPopups()) {
      if (Popups::Opened(each) && popups.insert(each).second) Wait(kLook);  // he looks at what is new to him
    }
    if (AdvertScreen::Get().page->isOpen) popups.insert("popups/advert");
  }
  static const std::vector<std::string>& AllPopups() {
    static const std::vector<std::string> all = [] {
      std::vector<std::string> paths;
      for (const auto& each : std::filesystem::directory_iterator(GAME_FOLDER "/assets/popups"))
        paths.push_back("popups/" + each.path().stem().string());
      return paths;
    }();
    return all;
  }

  void PlayRun() {
    for (int tries = 0; IsInMenu(); tries++) {
      Button* const play = Explorer::PlayButton();
      if (!play || tries == kMostTries) throw std::runtime_error("he can't play");
      Finger::Tap(*play);
      Wait(0.5);
      if (Popups::Opened("popups/energy")) return;  // he has seen when energy comes back
      if (IsInMenu()) Visit(false);                 // the menu still had something to show
    }
    for (double time = 0; !Contexts::sharedInstance().game.playerEntity(); time += kFrame) {
      if (time > kMostWaiting) throw std::runtime_error("the run doesn't begin");
      Step();
    }
    Pilot pilot(Pilot::Manner::Gathers, seed + runs);
    double fought = 0;
    pilot.ComeHome([&] {
      Step();
      if (!*GameController::instance || !(*GameController::instance)->IsSeen()) return;
      if ((fought += kFrame) >= kFight) EndFight();
    });
    if (RunKind::Current().IsBossRush()) {  // it comes besides the day's runs
      Visit(false);
      return PlayRun();
    }
    runs++;
  }
  // Of boss rushes he wins two of three.
  void EndFight() {
    GameStateContext& state = Contexts::sharedInstance().gameState;
    if (state.hasGameOver() || (*OfferedSkills::instance)->IsOpen()) return;
    if (RunKind::Current().IsBossRush()) return void(state.SetGameOver(++rushes % 3 > 0, false));
    const int stage = StageProgressData::CurrentStage();
    const auto [wave, gold] = SimulatedPlayer::FightOn(stage);
    SimulatedPlayer::CountFight(stage, wave);
    state.ReplaceWave(std::min(wave, 89));
    state.ReplaceGoldCollected(gold);
    state.SetGameOver(wave >= 90, false);
  }

  static void Leave(double seconds) {
    App::OnPause().Raise("life", true);
    App::Step(seconds);
    App::OnPause().Raise("life", false);
  }
  static double SecondsToMidnight() { return kDay - std::fmod(engine::Time::DeviceMicroseconds() / 1e6, kDay); }

  // Until noon. What he has left open is there in the morning, unless the program was closed.
  enum class Night { Closed, InBackground, LidShut };
  void Sleep(Night night) {
    const double seconds = std::fmod(SecondsToMidnight() + kDay / 2, kDay);
    if (night == Night::InBackground) return Leave(seconds);
    if (night == Night::LidShut) return App::Step(seconds);  // nobody tells the program that the lid is shut
    App::OnPause().Raise("life", true);
    const int64_t noon = engine::Time::DeviceMicroseconds() + static_cast<int64_t>(seconds * 1e6);
    Program::End();
    Program::ExpectNoFaults(log);
    engine::Time::SetDeviceMicroseconds(noon);
    Start();
  }
  Life::Day Today() {
    Life::Day day = Life::Today();
    day.runs = std::exchange(runs, 0), day.taps = std::exchange(taps, 0);
    return day;
  }

  static constexpr engine::Vec2 kAnywhere{500, 300};

  const std::string folder;
  Explorer explorer;
  const int seed;
  Life::Report& report;
  int runs = 0, taps = 0;  // runs and taps of this day
  int rushes = 0;          // boss rushes in his life
  std::set<std::string> popups;
  int answers = 0, deaf = 0;  // `deaf`: taps without an answer, one after another
  engine::Log::Capture log;
};

// Such as "19:20:01  currency_change: category EndStage, change_type Gain, currency_type Gold, delta_currency 300".
void NoteChange(const std::string& line, Life::Day& day) {
  char reason[40] = "", way[10] = "", currency[40] = "";
  float amount = 0;
  if (std::sscanf(line.c_str(),
                  "%*s currency_change: category %39[^,], change_type %9[^,], currency_type %39[^,], delta_currency %f",
                  reason, way, currency, &amount) != 4)
    return;
  const bool isGold = currency == std::string_view("Gold");
  if (!isGold && currency != std::string_view("Gem")) return;
  const auto index = static_cast<size_t>(engine::EnumParse<ContextCategory>(reason).value());
  (isGold ? day.goldFor : day.gemsFor)[index] += way == std::string_view("Gain") ? amount : -amount;
}

}  // namespace

Life::Day Life::Today() {
  Day day;
  for (const std::string& line : EventFile::Read()) NoteChange(line, day);
  const auto& wallet = Saved<CurrencyData>();
  const BaseStats& stats = Saved<GearsData>().RecalculateAndGetBaseStats();
  day.stage = Saved<StageProgressData>().GetLastUnlockedStageIndex() + 1;
  day.level = Saved<ConvertedPlayerData>().level;
  for (const HeroType type : Saved<HeroesData>().AvailableHeroTypes()) {
    const Hero& each = *Saved<HeroesData>().GetHero(type);
    if (each.GetStars() > 0) day.heroes++, day.heroLevels += each.GetLevel();
  }
  day.gear = Saved<GearsData>().unequippedGears.Count();
  const Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  day.heroLevel = hero.GetLevel(), day.heroStars = hero.GetStars(), day.heroPower = hero.GetHpMultiplier();
  for (const GearPtr& gear : Saved<GearsData>().equippedGears) {
    if (gear) day.gearLevels += gear->level, day.gearGrades += gear->GetCumRarity();
  }
  for (const auto& group : Saved<TalentsData>().talentGroupData) {
    day.talents += static_cast<int>(std::ranges::count_if(group->talents, &TalentData::purchased));
  }
  day.attack = stats.attackPower, day.health = static_cast<double>(stats.maxHealth);
  day.gold = static_cast<double>(wallet.gold), day.gems = static_cast<double>(wallet.gem);
  return day;
}

Life::Report Life::Live(const std::string& folder, int days, int seed) {
  Report report;
  Player player(folder, seed, report);
  try {
    player.Live(std::min(days, kMostDays));
  } catch (const std::exception& e) {
    std::strncpy(report.fault, (player.Place() + ": " + e.what()).c_str(), sizeof(report.fault) - 1);
  }
  player.WriteDown();
  return report;
}
