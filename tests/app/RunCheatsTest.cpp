#include <set>

#include "app/GameDebugOptions.h"
#include "engine/App.h"
#include "engine/core/SceneObject.h"
#include "engine/device/Device.h"
#include "engine/world/Picture.h"
#include "menu/rewards/ChestPopup.h"
#include "player/items/Gear.h"
#include "player/progress/BossRushData.h"
#include "player/skills/EntityUtils.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

// What developers can do to a run and to the menu, by the names on their panel.
class RunCheatsTest : public RunGame {
 protected:
  static void Run(const std::string& name) {
    for (const auto& each : GameDebugOptions::Instance().Options()->All()) {
      if (each.name == name) return each.run();
    }
    throw Error("no option " + name);
  }
  static void Set(const std::string& name, const Json& value) {
    for (const auto& each : GameDebugOptions::Instance().Options()->All()) {
      if (each.name == name) each.set(value);
    }
  }
  static double IsShown(const char* name) {
    const SceneObject* object = SceneObject::Find(name);
    return object && object->IsActiveInTree();
  }
  template <class Matcher>
  double Count(const Matcher& matcher) {
    return game.GetGroup(matcher).Count();
  }
};

TEST_F(RunCheatsTest, EachDoesWhatItSays) {
  Play();
  Set("Wave", 7);
  AddCreature({30, 0, 0});
  AddCreature({0, 30, 0}).isBoss(true);
  Step();
  const struct {
    const char* cheat;
    std::function<double()> value;
    double after;
  } cases[] = {{"GoToWave", [&] { return state.wave().value; }, 7},
               {"DropChest", [&] { return Count(GameMatcher::Chest); }, 1},
               {"DropMap", [&] { return Count(GameMatcher::EventMap); }, 1},
               {"KillBoss", [&] { return Count(GameMatcher::Enemy); }, 1},
               {"KillAllEnemies", [&] { return Count(GameMatcher::Enemy); }, 0},
               {"LevelUpPlayer", [&] { return hero().hasXpAmount() ? hero().xpAmount().value : 0; }, 100},
               {"CloseAllUI", [] { return IsShown("xpBar") + IsShown("goldGo") + IsShown("healthBar"); }, 0},
               {"ToggleGold", [] { return IsShown("goldGo"); }, 1},
               {"OpenAllUI", [] { return IsShown("xpBar") + IsShown("goldGo") + IsShown("healthBar"); }, 3},
               {"TogglePause", [] { return IsShown("pauseButtonGo"); }, 0},
               {"DisableLights", [] { return GetSceneLight().strength; }, 0},
               {"EnableLights", [] { return GetSceneLight().strength; }, 1},
               {"Low", [] { return Device::Quality(); }, 0},
               {"High", [] { return Device::Quality(); }, 1},
               {"FPS30", [] { return App::TargetFrameRate(); }, 30},
               {"FPS60", [] { return App::TargetFrameRate(); }, 60},
               {"MakePlayerInvincible", [&] { return hero().health().value > 1e30; }, 1},
               {"KillPlayer", [&] { return hero().health().value; }, 0}};
  for (const auto& [cheat, value, after] : cases) {
    Run(cheat);
    if (cheat == std::string("LevelUpPlayer") || cheat == std::string("KillPlayer")) {
      EXPECT_EQ(value(), after) << cheat;  // the next frame makes something of it
    }
    Step();
    if (cheat != std::string("LevelUpPlayer") && cheat != std::string("KillPlayer")) {
      EXPECT_EQ(value(), after) << cheat;
    }
  }
}

TEST_F(RunCheatsTest, ThingsLieWhereHeFindsThem) {
  Play();
  const auto isAt = [](const GameEntity* entity, Vec3 place) {
    return entity && glm::distance(entity->position().value, place) < 0.5f;
  };
  const Vec3 start = hero().position().value;
  Run("DropChest");
  EXPECT_TRUE(isAt(game.GetGroup(GameMatcher::Chest).Single(), start + Vec3(20, 0, 0)));
  Run("DropMap");
  EXPECT_TRUE(isAt(game.GetGroup(GameMatcher::EventMap).Single(), start + Vec3(0, 8, 0)));
  Run("GoToEncounter");  // does nothing: there is no such place yet
  Step(2);
  EXPECT_TRUE(isAt(&hero(), start));
  GameEntity& shrine = *game.CreateEntity();
  shrine.gettingTracked(true), shrine.isBlessingShrine(true);
  shrine.AddPosition(start + Vec3(0, 200, 0));
  Run("GoToEncounter");
  Step(2);
  EXPECT_TRUE(isAt(&hero(), start + Vec3(0, 188, 0)));  // beside the place, on the side he came from
}

TEST_F(RunCheatsTest, TheHeroStaysAtHisLevelWhileThatIsWanted) {
  Play();
  const int level = hero().level().value;
  for (const bool isWanted : {true, false}) {
    Set("DisableLevelingUp", isWanted);
    Run("LevelUpPlayer");
    Step(2);
    EXPECT_EQ(hero().level().value > level, !isWanted);
  }
}

TEST_F(RunCheatsTest, TheMenuShowsAndBeginsWhatIsWanted) {
  Go(SceneEnum::UI);
  Run("ShowRewards");
  StepSeconds(1);
  ASSERT_TRUE(Popups::Opened("popups/rewards"));
  std::set<std::pair<ItemType, int>> kinds;  // one of each kind, as many as a popup of rewards can show
  for (const RewardTile* each : Popups::Opened("popups/rewards")->Object().GetAllInChildren<RewardTile>()) {
    const auto gear = std::dynamic_pointer_cast<Gear>(each->Shown());
    kinds.emplace(each->Shown()->type, gear ? static_cast<int>(gear->slot) : 0);
  }
  EXPECT_GE(kinds.size(), 6u);
  Popups::Opened("popups/rewards")->Close();
  StepSeconds(1);
  Run("ShowChest");
  StepSeconds(1);
  EXPECT_FALSE(ChestPopup::IsDone());
  for (const char* cheat : {"StartNewGame", "StartNormal", "StartExtreme"}) {
    Go(SceneEnum::UI);
    Run(cheat);
    Run(cheat);
    for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
    ASSERT_TRUE(*GameController::instance) << cheat;
    const bool isRush = Saved<GameStateSaveData>().IsDailyMode();
    EXPECT_EQ(isRush, cheat != std::string("StartNewGame"));
    if (isRush) {
      EXPECT_EQ(*BossRushData::difficulty, cheat == std::string("StartExtreme"));
      EXPECT_GT(Saved<BossRushData>().savedAp, 0);  // bosses are as strong as he is
    }
    const GameController* before = *GameController::instance;
    Run(cheat);  // this cheat does nothing in a run
    Step(5);
    EXPECT_EQ(*GameController::instance, before);
  }
}

TEST_F(RunCheatsTest, AnEvolvedSpellComesWithItsParts) {
  Play();
  GameEntity* parts[2];
  for (GameEntity*& each : parts) {
    each = game.CreateEntity();
    each->AddId(1000 + static_cast<int>(&each - parts));
    each->AddLevel(1);
  }
  GameEntity& spell = *game.CreateEntity();
  spell.isActive(true);
  spell.isSkill(true);
  EntityUtils::GetEntitySkillAction(SkillType::METEOR)(spell);
  spell.isEvolveSkill(true);
  spell.AddEvolveLinks({1000, 1001});
  Set("LevelUpSkill", "METEOR");
  Run("LevelUp");
  for (const GameEntity* each : parts) EXPECT_EQ(each->level().value, 5);
  EXPECT_FALSE(spell.isEvolved());
  StepSeconds(1.1);
  EXPECT_TRUE(spell.isEvolveReady() && spell.isEvolved());
}

}  // namespace
