#include <algorithm>
#include <cstdlib>

#include "Program.h"
#include "base/save/AllRecords.h"
#include "base/save/SavePrefix.h"
#include "base/texts/LanguageManager.h"
#include "engine/App.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Preferences.h"
#include "engine/data/SaveFile.h"
#include "menu/inbox/MailGame.h"
#include "player/RichPlayer.h"
#include "player/events/ActiveEvents.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/BattlePassData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/TutorialData.h"
#include "run/Pilot.h"
#include "run/pickups/Pickups.h"
#include "run/spells/SpellTrial.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/Waves.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

using engine::Json;
namespace fs = std::filesystem;

namespace {

const fs::path kSaves = GAME_FOLDER "/tests/saves";

// Written anew at each start, or gone on with: what is configured, what is counted, what comes back with time.
constexpr std::string_view kNew[] = {"wallStages", "settings",     "remoteData",        "rewardedAdData",
                                     "lastKeys",   "sessionCount", "lastEnergyGainTime"};

// The first place at which something stored isn't there any more, or is another value. What has come since may stand
// beside it.
std::string Missing(const Json& stored, const Json* now, const std::string& place) {
  if (!now) return place;
  if (stored.IsObject()) {
    for (const auto& [key, value] : stored.AsObject()) {
      if (std::ranges::find(kNew, key) != std::end(kNew)) continue;
      // What designers let a talent give and cost.
      if (key.ends_with("FromTalents")) continue;
      if ((key == "value" || key == "price") && place.starts_with("TalentsData")) continue;
      const std::string missing = Missing(value, now->Find(key), place + "." + key);
      if (!missing.empty()) return missing;
    }
    return "";
  }
  if (stored.IsList() && now->IsList()) {
    for (size_t i = 0; i < stored.AsList().size(); i++) {
      const Json* same = i < now->AsList().size() ? &now->AsList()[i] : nullptr;
      const std::string missing = Missing(stored.AsList()[i], same, place + "." + std::to_string(i));
      if (!missing.empty()) return missing;
    }
    return "";
  }
  if (stored.IsBool() && !stored.AsBool()) return "";  // a flag that was false may be true by now
  return stored.ToText() == now->ToText() ? "" : place + ": " + stored.ToText() + " is " + now->ToText();
}

// Gems that fly to the hero may have come meanwhile.
auto CountLying(const Json& run) {
  return std::ranges::count_if(run.Find("entitySaveData")->AsList(),
                               [](const Json& each) { return each.Find("type")->AsText() != "PULLEDXP"; });
}

// All records of the file, but for the run: one of another version is given up.
void ExpectWhole(const engine::SaveFile& file) {
  int count = 0;
  for (const SaveLoadManager::RecordType* type : SaveLoadManager::RecordTypes()) {
    Json stored, now;
    if (type->prefix == SavePrefix::GetPrefix<GameStateSaveData>() || !file.Read(type->prefix, stored)) continue;
    type->info->Write(type->self(AllRecords().Find(type->prefix)->get()), now);
    EXPECT_EQ(Missing(stored, &now, type->info->Name()), "");
    count++;
  }
  EXPECT_GE(count, 8);  // the first versions stored only what had changed
}

class SavesTest : public MailGame {
 protected:
  // Some weeks of a player's life, and so much of a run.
  void Live(float seconds) {
    GrowRich();
    Saved<FeatureUnlockData>().SetDirty();
    Saved<TutorialData>().SetDirty();
    GoHome();
    Inbox().MarkMessageAsRead(Find(kNews).MessageData);
    Find(kGift).ClaimReward();
    Step(3);
    Equip();
    Waves::areHeld = false;
    Play();
    Pilot pilot(Pilot::Manner::Gathers);
    while (state.time().value < seconds) {
      pilot.Steer();
      Step(1, 1 / 30.0);
    }
    LearnMuch();
    engine::App::OnPause().Raise("test", true);
  }
  // Gear and a hero with all perks, and an ultimate.
  static void Equip() {
    for (const GearPtr& gear : Saved<GearsData>().equippedGears) gear->rarity = ItemRarity::Artifact;
    auto& heroes = Saved<HeroesData>();
    heroes.heroesDict[HeroType::Zada] = std::make_shared<Hero>(HeroType::Zada, true, 5, 80);
    heroes.GetHero(HeroType::Zada)->LoadData();
    heroes.SelectHero(HeroType::Zada);
  }
  // What a long run brings: spells, two of them fused, a mighty weapon, and much that lies about.
  void LearnMuch() {
    for (const auto [spell, level] : {std::pair(SkillType::PULSINGORBS, 5), {SkillType::FIREBALL, 3}}) {
      SpellTrial::Teach(spell, level);
    }
    game.GetGroup(GameMatcher::AllOf({GameMatcher::InitialSkill, GameMatcher::Level})).Single()->ReplaceLevel(5);
    float way = 10;
    for (const PowerupKind kind : {PowerupKind::Gold, PowerupKind::Health, PowerupKind::Magnet, PowerupKind::Freeze,
                                   PowerupKind::Berserk, PowerupKind::DoubleDamage, PowerupKind::DoubleXP}) {
      GameEntity& pickup = *game.CreateEntity();
      pickup.AddPosition(hero().position().value + engine::Vec3(way++, 0, 0));
      Pickups::Make(pickup, kind);
    }
    UltiTrial::Charge();
    Step(5);
  }
  void Keep(const fs::path& save) const {
    fs::create_directories(save / "Brennet");
    for (const char* file :
         {SavePrefix::kSaveFile, "preferences.json", "Brennet/messages.json", "Brennet/account.json"}) {
      fs::copy_file(Folder() / fs::path(file), save / file, fs::copy_options::overwrite_existing);
    }
  }
  void ExpectAllIsThere(const fs::path& save) {
    SCOPED_TRACE(save.filename().string());
    Restart();
    fs::remove_all(Folder());
    fs::copy(save, Folder(), fs::copy_options::recursive);
    engine::SaveFile file((save / SavePrefix::kSaveFile).string());
    file.Load();
    KillAndStartAgain();
    ExpectWhole(file);
    if (fs::exists(save / "Brennet")) ExpectMail(save);  // the first versions had none
    Json run;
    ASSERT_TRUE(file.Read(SavePrefix::GetPrefix<GameStateSaveData>(), run));
    const bool isOfThisVersion = run.Find("lastVersion")->AsText() == SavePrefix::latestVersion();
    EXPECT_EQ(Saved<GameStateSaveData>().available, isOfThisVersion);
    Play();
    if (isOfThisVersion) ExpectRun(run);
  }
  void ExpectRun(const Json& stored) {
    EXPECT_GE(hero().level().value, stored.Find("level")->AsWhole());
    auto& run = Saved<GameStateSaveData>();
    run.SaveNew(game, state, true);
    const Json now = engine::ToJson(run);
    for (const char* key : {"activeSkills", "evolveSkills", "passiveSkills", "ultiUseCount", "lives", "goldCollected",
                            "permaDamage", "zadaNoDamageStack"}) {
      EXPECT_EQ(Missing(*stored.Find(key), now.Find(key), key), "");
    }
    EXPECT_GE(CountLying(now), CountLying(stored));
  }
  // A reward that was had isn't offered again.
  void ExpectMail(const fs::path& save) {
    const Json marks = Json::Parse(*engine::Files::Read((save / "Brennet/messages.json").string()));
    GoHome();
    for (const Message& each : Inbox().GetMessages()) {
      const Json* mark = marks.Find(each.MessageData->Id);
      if (mark && mark->Find("isClaimed")->AsBool()) EXPECT_TRUE(each.IsRewardClaimed()) << each.GetTitle();
    }
  }
};

TEST_F(SavesTest, HoldAllThatAPlayerHas) {
  const char* name = std::getenv("SAVE");  // keeps the save under this name; the README tells when
  Live(name ? 180 : 10);
  const fs::path save = name ? kSaves / name : fs::path(Folder() + ".save");
  Keep(save);
  ExpectAllIsThere(save);
  if (!name) fs::remove_all(save);
}

TEST_F(SavesTest, ARunOfAnotherVersionIsGivenUpWithAWord) {
  fs::remove_all(Folder());
  fs::copy(kSaves / "2026-12-first", Folder(), fs::copy_options::recursive);
  engine::SaveFile file(Folder() + "/" + SavePrefix::kSaveFile);
  file.Load();
  GameStateSaveData run;
  ASSERT_TRUE(file.Read(SavePrefix::GetPrefix<GameStateSaveData>(), run));
  ASSERT_TRUE(run.available);
  run.lastVersion = "x1-0.0.9";
  file.Write(SavePrefix::GetPrefix<GameStateSaveData>(), run);
  file.Store();
  KillAndStartAgain();
  ExpectWhole(file);
  EXPECT_FALSE(Saved<GameStateSaveData>().IsBegun());
  GoHome();
  StepSeconds(1);
  ASSERT_TRUE(*ToastManager::instance);
  EXPECT_EQ((*ToastManager::instance)->text->Shown(), LanguageManager::GetString("ui_continue_outdated"));
}

TEST_F(SavesTest, OfEarlierVersionsLoseNothing) {
  int count = 0;
  for (const fs::directory_entry& each : fs::directory_iterator(kSaves)) {
    if (!each.is_directory()) continue;
    ExpectAllIsThere(each.path());
    count++;
  }
  EXPECT_GT(count, 0);
}

// Half an hour after the save a new version starts as on his device: all that had begun goes on where it was.
TEST(UpdateTest, StopsNothingThatHadBegun) {
  const fs::path save = kSaves / "2027-01-whole";
  const std::string folder = fs::temp_directory_path() / ("update" + std::to_string(getpid()));
  fs::copy(save, folder, fs::copy_options::recursive);
  engine::SaveFile file((save / SavePrefix::kSaveFile).string());
  file.Load();
  const Json preferences = Json::Parse(*engine::Files::Read((save / "preferences.json").string()));
  engine::Time::SetDeviceMicroseconds(engine::DateTime::Of(2027, 1, 22, 9).ToUnixSeconds() * 1'000'000);
  engine::Log::Capture log;
  Program::Boot(folder);
  for (int i = 0; i < 300 && !Popups::Opened("popups/continue"); i++) engine::App::Step(0.1);
  EXPECT_TRUE(Popups::Opened("popups/continue"));
  EXPECT_EQ(ActiveEvents::GetJoinedEvents().size(), 2);  // a race and a climb
  EXPECT_TRUE(Saved<BattlePassData>().IsPremium());
  EXPECT_TRUE(Saved<FeatureUnlockData>().newFeaturePopupRouletteComplete) << "he has spun the roulette";
  ExpectWhole(file);
  EXPECT_EQ(engine::Preferences::GetInt("tower-2027-01-19_currentFloor"), 2);
  const char* const won = "tower-2027-01-19_collectedRewards";
  EXPECT_EQ(engine::Preferences::GetText(won), preferences.Find(won)->AsText());
  EXPECT_NO_THROW(Program::ExpectNoFaults(log));
  Program::End();
  fs::remove_all(folder);
}

}  // namespace
