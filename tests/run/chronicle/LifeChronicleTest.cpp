#include <functional>
#include <set>

#include "engine/data/ToJson.h"
#include "player/Records.h"
#include "player/heroes/HeroesData.h"
#include "run/chronicle/ChronicleRun.h"
#include "run/combat/TimedBuffs.h"
#include "run/encounters/Places.h"
#include "run/flow/Revival.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Collectables.h"
#include "run/pickups/Gems.h"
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

  // Puts one of everything into the run, far from the hero.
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
    GameStateEntity& flocks = *state.CreateEntity();  // flocks that cross the field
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
      GoOn(2.5f);  // still before the question whether he wants to revive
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

// ---- What is stored of it

class StoredRunTest : public LifeChronicleTest {
 protected:
  using Run = GameStateSaveData;
  using Names = std::set<std::string>;

  // Things that FillTheWorld leaves out: a weapon, guardians, and things on their way to the hero.
  void AddTheRest() {
    SpellTrial::Teach(SkillType::SWORD, 2);
    GameEntity& ring = Add({30, 25, 0});
    Places::MakeRing(ring, false);
    Places::AddChest(game, ring, true);
    GameEntity& key = Add({-30, 5, -1});
    key.AddKey(1), key.AddPrefab("Key1");
    stands = true;
    GoOn(0.1f);
    GameEntity& gem = Add({7, 6, 0});
    MakeGem(gem, "XP1", 2);
    GameEntity &gold = Add({8, 6, 0}), &egg = Add({9, 6, 0});
    Pickups::Make(gold, PowerupKind::Gold, 2);
    Collectables::Make(egg, "Egg", "enemies/rat");
    for (GameEntity* each : {&gem, &gold, &egg}) each->gettingPulled(true);
    Step(3);
  }
  // A hero with an ultimate, and with powers that grow with time.
  static void ChooseHero() {
    auto& heroes = Saved<HeroesData>();
    heroes.currentHero = HeroType::Zada;
    heroes.heroesDict[HeroType::Zada] = std::make_shared<Hero>(HeroType::Zada, true, 5, 80);
    heroes.GetCurrentHero()->LoadData();
  }
  template <class T>
  static void Fill(Run& run, const Names& but, const std::function<T()>& value) {
    for (const engine::FieldInfo& field : Run::Record().Fields()) {
      if (field.type == &engine::TypeOf<T>() && !but.contains(field.name)) *static_cast<T*>(field.In(&run)) = value();
    }
  }
  static engine::Json Written(Run& run) {
    for (EnemyEntitySaveData& each : run.enemyEntitySaveData) {
      if (!each.isSwarm) each.lastActiveTime = 0;  // a continued run gives these enemies new times
    }
    run.tries = 0;
    return engine::ToJson(run);
  }
};

// Each value differs from all others and must return to its own place.
TEST_F(StoredRunTest, IsAsItWas) {
  FillTheWorld();
  AddTheRest();
  state.stateEntity()->ReplaceLastActiveTime(state.time().value - 5);  // the wave began 5 s ago
  CloseAndStartAgain();
  KnowEverySpell();
  ChooseHero();
  Run& run = Saved<Run>();
  const Names passing{"isWaveToBegin", "isHordeWave", "hasLuckyChestRewards", "min2SkillChest", "gameStart"};
  Fill<int>(run, {}, [number = 3]() mutable { return number++; });
  Fill<bool>(run, passing, [] { return true; });
  run.zadaNoHitTickTime = 90000, run.zadaNoDamageTickTime = 80000;  // times at which neither of the two is due
  const engine::Json before = Written(run);
  Play();
  // Values that the run writes into its save at once; all others are cleared and must come back.
  const Names ownWords{"adReviveIndex", "tokenReviveIndex", "gemReviveIndex", "itemReviveIndex",
                       "mapTaken",      "encounterDone",    "rerollToken",    "rerollRewarded"};
  Fill<int>(run, ownWords, [] { return 0; });
  Fill<bool>(run, ownWords, [] { return false; });
  Fill<float>(run, ownWords, [] { return 0.0f; });
  Fill<double>(run, ownWords, [] { return 0.0; });
  run.SaveNew(game, state, true);
  EXPECT_EQ(TellChanges(before, Written(run)), "");
  EXPECT_GE(state.lastMoved().time, run.gameTime) << "to leave is not to stand still";
  EXPECT_GE(state.lastDamaged().time, run.gameTime) << "nor to be spared";
}

}  // namespace
