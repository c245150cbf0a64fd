#include "engine/data/ToJson.h"
#include "player/Records.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/combat/TimedBuffs.h"
#include "run/encounters/Places.h"
#include "run/flow/Revival.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Collectables.h"
#include "run/pickups/Pickups.h"
#include "run/spells/SpellTrial.h"

using engine::Vec3;

namespace {

// The hero falls and gets up, the player leaves and comes back.
class LifeChronicleTest : public ChronicleRun {
 protected:
  LifeChronicleTest() : ChronicleRun("life") {
    KnowEverySpell();
    Begin();
  }

  // Something of all that can be there, where he doesn't come.
  void FillTheWorld() {
    float x = -12;
    const auto next = [&] { return Vec3(x += 2, -8, 0); };
    for (int i = 1; i <= static_cast<int>(PowerupKind::DoubleXP); i++) {
      Pickups::Make(Add(next()), static_cast<PowerupKind>(i), 2);
    }
    SkillChests::Make(Add(next()), true);
    Places::MakeMap(Add(next()));
    Places::MakeShrine(game, Add({-9, 9, 0}), BlessingType::HEALTH, true);
    Places::MakeAltar(game, Add({9, -15, 0}), true);
    Boxes::Make(Add(next()), 20, 20);
    Collectables::Make(Add(next()), "Egg", "enemies/rat");
    const auto kind = Kind("Enemy");
    for (const EnemyType type : {EnemyType::MELEE4, EnemyType::RANGE1, EnemyType::RUNNER2}) {
      const auto each = std::make_shared<EnemyData>(*kind);
      each->type = type, each->projectileCount = 2, each->projectileSpeed = 5, each->cooldown = 2;
      Send(each, {-7, static_cast<float>(type) / 3, 0}).isSavable(true);
    }
    GameEntity& elite = Send(kind, {-5, 8, 0});
    elite.isElite(true), elite.isSavable(true);
    GameStateEntity& flocks = *state.CreateEntity();  // that cross the field
    flocks.isSwarm(true), flocks.isEvent(true);
    flocks.AddLastActiveTime(state.time().value), flocks.AddCount(3), flocks.AddCooldown(0.8f);
    SpellTrial::Teach(SkillType::THUNDERSTORM, 0);
    game.GetGroup(GameMatcher::DodgeSkill).Single()->ReplaceLevel(2);
    game.GetGroup(GameMatcher::DodgeSkill).Single()->isFirstLevel(true);
    GoOn(0.5f);
    Send(kind, {12, -4, 0}).gettingDestroyed(true);
  }
};

TEST_F(LifeChronicleTest, GoesOnAsBefore) {
  for (const bool isWhole : {true, false}) {
    Tell(isWhole ? "a fall and a revival" : "by half", isWhole ? "" : "a fall and a revival", 3, [&] {
      SpellTrial::Arm(SkillType::FROSTORBS, 5);
      SpellTrial::Teach(SkillType::ARCANEBEAM, 0);
      SendCrowd();
      StartBuff(TimedBuff::Berserk, 5);
      GoOn(1);
      hero().ReplaceHealth(0);
      GoOn(2.5f);  // before he is asked whether he wants to get up
      state.ReplaceRevive(false);
      ReviveHero(isWhole, RevivedBy::Token);
    });
  }
  Tell("a full world", "", 0.5f, [this] { FillTheWorld(); });
  CloseAndStartAgain();
  KnowEverySpell();
  chronicle.Begin("the same when he is back");
  Enter();
  GoOn(1);
  chronicle.End();
  chronicle.ExpectAsBefore();
}

// Each value of a run is another one, and is found again where it was.
TEST_F(LifeChronicleTest, IsStoredAsItWas) {
  FillTheWorld();
  GameEntity& ring = Add({30, 25, 0});
  Places::MakeRing(ring, false);
  Places::AddChest(game, ring, true);
  GameEntity& key = Add({-30, 5, 0});
  key.AddKey(1), key.AddPrefab("Key1");
  stands = true;
  GoOn(0.1f);
  CloseAndStartAgain();
  KnowEverySpell();
  auto& run = Saved<GameStateSaveData>();
  // They are over, or begin anew, once he is back.
  const std::set<std::string> passing{"isWaveToBegin", "isHordeWave", "hasLuckyChestRewards", "min2SkillChest",
                                      "gameStart"};
  int number = 3;
  for (const engine::FieldInfo& field : GameStateSaveData::Record().Fields()) {
    if (passing.contains(field.name)) continue;
    if (field.type == &engine::TypeOf<int>()) *static_cast<int*>(field.In(&run)) = number++;
    if (field.type == &engine::TypeOf<bool>()) *static_cast<bool*>(field.In(&run)) = true;
  }
  const auto written = [&run] {
    for (EnemyEntitySaveData& each : run.enemyEntitySaveData) {
      if (!each.isSwarm) each.lastActiveTime = 0;  // he gives them time again
    }
    run.tries = 0;
    return engine::ToJson(run);
  };
  const engine::Json before = written();
  Play();
  run.SaveNew(game, state, true);
  EXPECT_EQ(TellChanges(before, written()), "");
}

}  // namespace
