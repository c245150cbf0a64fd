#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/physics/Collider.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/waves/Waves.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

// Whole runs on the second stage, played by the joystick: from the first who drops the map to the end of what it leads
// to. In the middle of each the program is closed, and the run gone on with.
class EncounterRunTest : public RunGame {
 protected:
  Pilot pilot{Pilot::Manner::Duels};
  const engine::Log::Capture log;

  ~EncounterRunTest() override {
    using enum engine::Log::Level;
    for (const auto& line : log.lines) EXPECT_TRUE(line.level == Warning || line.level == Log) << line.text;
  }

  void Begin(EncounterType type) {
    Waves::areHeld = false;
    orvell::OrvellFramework::Settings().randomEncounterChance = 100;
    int seed = 0;
    do {
      ASSERT_LT(++seed, 50);
      engine::Random::Seed(seed);
      PlayStage(1);
    } while (run().currentEncounter != type);
    state.ReplaceEncounterWave(1);
  }
  template <class Condition>
  bool PlayUntil(Condition isTrue, float seconds) {
    for (const float end = state.time().value + seconds; state.time().value < end;) {
      hero().ReplaceHealth(hero().maxHealth().value);
      pilot.Steer();
      Step(1, 1 / 30.0);
      if (isTrue()) return true;
    }
    return false;
  }
  void CloseAndGoOn() {
    pilot.Release();
    CloseAndStartAgain();
    Waves::areHeld = false;
    Play();
  }
  GameEntity* Only(ecs::MatcherOf<GameEntity> matcher) {
    const auto found = game.GetGroup(matcher.NoneOf({M::Destroyed})).Copy();
    return found.size() == 1 ? found[0] : nullptr;
  }
  GameEntity* Place() {
    return Only(M::AnyOf({M::BlessingShrine, M::BossEncounter, M::GuardianEncounter})
                    .NoneOf({M::Chest, M::EndTime, M::EnemyData}));
  }
  void TakeMap() {
    ASSERT_TRUE(PlayUntil([&] { return Only(M::EventMap); }, 120));
    CloseAndGoOn();
    ASSERT_TRUE(Only(M::EventMap));
    pilot.goal = Vec2(Only(M::EventMap)->position().value);
    ASSERT_TRUE(PlayUntil([&] { return Place(); }, 20));
    CloseAndGoOn();
    ASSERT_TRUE(Place());
    EXPECT_TRUE(Place()->gettingTracked());
    pilot.goal = Vec2(Place()->position().value);
  }
  static GameStateSaveData& record() { return Saved<GameStateSaveData>(); }
};

TEST_F(EncounterRunTest, AShrine) {
  Begin(EncounterType::BLESSING);
  TakeMap();
  ASSERT_TRUE(PlayUntil([&] { return record().encounterDone; }, 60));
  CloseAndGoOn();
  ASSERT_TRUE(Place());
  EXPECT_FALSE(Place()->gettingTracked());
  EXPECT_FALSE(Place()->visual().gameObject->Child(1)->IsActive());
  EXPECT_TRUE(record().encounterDone);
}

TEST_F(EncounterRunTest, AnAltar) {
  Begin(EncounterType::BOSS);
  TakeMap();
  const auto boss = [&] { return Only(M::AllOf({M::BossEncounter, M::Boss})); };
  ASSERT_TRUE(PlayUntil(boss, 60));
  ASSERT_TRUE(PlayUntil([&] { return !boss()->isUntargetable(); }, 60));
  CloseAndGoOn();
  EXPECT_FALSE(boss());
  pilot.goal = Vec2(Place()->position().value);
  ASSERT_TRUE(PlayUntil(boss, 60));
  pilot.goal.reset();
  boss()->ReplaceHealth(50);
  EXPECT_TRUE(PlayUntil([&] { return record().encounterDone; }, 60));
  CloseAndGoOn();
  EXPECT_FALSE(boss());
  EXPECT_FALSE(Place()->gettingTracked());
}

TEST_F(EncounterRunTest, ARing) {
  Begin(EncounterType::GUARDIAN);
  TakeMap();
  const auto guardians = [&] { return game.GetGroup(M::Guardian.NoneOf({M::Destroyed})).Count(); };
  ASSERT_TRUE(PlayUntil([&] { return game.guardianSpawnerEntity()->isActive(); }, 60));
  ASSERT_TRUE(PlayUntil([&] { return guardians() == 2; }, 200));
  CloseAndGoOn();
  EXPECT_EQ(guardians(), 2);
  Step(2);
  EXPECT_FALSE(Only(M::AllOf({M::Chest, M::GuardianEncounter}))->collider().value->IsEnabled());
  pilot.goal = Vec2(Place()->position().value);
  ASSERT_TRUE(PlayUntil([&] { return record().encounterDone; }, 200));
  CloseAndGoOn();
  EXPECT_EQ(guardians(), 0);
  GameEntity* chest = Only(M::AllOf({M::Chest, M::GuardianEncounter}));
  ASSERT_TRUE(chest);
  EXPECT_TRUE(chest->gettingTracked());
  pilot.goal = Vec2(chest->position().value);
  EXPECT_TRUE(PlayUntil([&] { return !Only(M::Chest); }, 60));
}

}  // namespace
