#include "app/Recording.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"
#include "player/config/StageData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/state/EnemyData.h"
#include "run/waves/Hordes.h"
#include "run/waves/WaveEnemies.h"
#include "run/waves/Waves.h"
#include "run/world/Walls.h"

using M = GameMatcher;

namespace {

// The game's own waves, with a hero whom nobody can hurt.
class WholeRunTest : public RunGame {
 protected:
  void Begin() {
    Waves::areHeld = false;
    PlayStage(0);  // a second run, after the victory
    Step(2);
    hero().ReplaceInvulnerable(state.time().value, 1e9f);
  }
  void KillAll() {
    for (GameEntity* enemy : game.GetGroup(M::Enemy.NoneOf({M::Destroyed, M::Untargetable})).All()) {
      if (enemy->hasHealth()) enemy->ReplaceHealth(0);
    }
  }
  // Everybody falls two seconds after he came.
  uint64_t PlayThrough() {
    BeginAnew();  // starts over: the clock and the player's records change the screens
    engine::Random::Seed(5);
    Begin();
    Disarm();
    Pilot pilot(Pilot::Manner::Stands);
    for (int wave = 0, frame = 0; !state.hasGameOver() && frame < 30 * 1200; frame++) {
      if (frame % 60 == 0) KillAll();
      pilot.Steer();
      Step(1, 1 / 30.0);
      const int now = state.wave().value;
      EXPECT_LE(now, wave + 1);
      wave = now;
    }
    EXPECT_TRUE(state.hasGameOver() && state.gameOver().success);
    EXPECT_EQ(state.wave().value, 89);
    const GameStateEntity& wave = *state.waveEntity();
    EXPECT_TRUE(wave.isFirstMilestone() && wave.isSecondMilestone() && wave.isFinalMilestone());
    return HashState();
  }
};

TEST_F(WholeRunTest, AllWavesPassWithoutAnErrorAndRepeatExactly) {
  const engine::Log::Capture log;
  const uint64_t end = PlayThrough();
  for (const engine::Log::Line& line : log.lines) {
    EXPECT_TRUE(line.level == engine::Log::Level::Warning || line.level == engine::Log::Level::Log) << line.text;
  }
  EXPECT_EQ(PlayThrough(), end);
}

// Everything that a run still has to offer.
struct Offer {
  std::map<std::string, int> enemies;
  float xp = 0;
  double health = 0, damage = 0;
  bool operator==(const Offer&) const = default;
};

class ContinuedWaveTest : public WholeRunTest {
 protected:
  Offer Offered() {
    Offer offer;
    // Runners leave meanwhile.
    const auto staying = M::EnemyData.NoneOf({M::Destroyed, M::Runner1, M::Runner2});
    for (const GameEntity* each : game.GetGroup(staying).All()) {
      offer.enemies[each->enemyData().value->nameStr]++;
      if (each->hasXpAmount()) offer.xp += each->xpAmount().value;
    }
    const GameStateEntity& wave = *state.waveEntity();
    if (wave.isHorde()) {
      const ChapterWaveData& data = Waves::Current(state);
      for (int left = wave.count().value; left > 0; left--) {
        offer.enemies[WaveEnemies::KindOf(data.enemies[Hordes::ChooseKind(data, left)])->nameStr]++;
      }
      offer.xp += static_cast<float>(wave.count().value) * wave.xpAmount().value;
    }
    offer.health = wave.healthMultiplier().value, offer.damage = wave.damageMultiplier().value;
    return offer;
  }
  // Goes to that wave. The hero has no spells, so that nobody falls meanwhile.
  void GoTo(int wave) {
    Begin();
    for (GameEntity* skill : game.GetGroup(M::AllOf({M::Active, M::Level})).All()) skill->RemoveLevel();
    Waves::GoTo(state, wave - 1);
    Step(2);
    Waves::GoTo(state, wave);
  }
  void Continue() {
    CloseAndStartAgain();
    Begin();
    Tap({400, 500});
  }
  void Forget() {
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
  }
  int Everybody() { return game.GetGroup(M::EnemyData).Count(); }
};

TEST_F(ContinuedWaveTest, HasTheSameEnemiesAndPaysTheSame) {
  for (const int wave : {34, 49, 59}) {
    SCOPED_TRACE(wave);
    GoTo(wave);
    StepSeconds(3);
    const Offer before = Offered();
    EXPECT_GT(before.xp, 30);
    Continue();
    const Offer after = Offered();
    EXPECT_EQ(state.wave().value, wave);
    EXPECT_EQ(after.enemies, before.enemies);
    EXPECT_NEAR(after.xp, before.xp, 0.1f);
    EXPECT_DOUBLE_EQ(after.health, before.health);
    EXPECT_DOUBLE_EQ(after.damage, before.damage);
    EXPECT_TRUE(state.waveEntity()->isFirstMilestone());
    EXPECT_EQ(state.waveEntity()->isSecondMilestone(), wave == 59);
    Forget();
  }
}

// The cage rises anew around the hero: who came with the boss isn't left beyond it.
TEST_F(ContinuedWaveTest, HasTheBossesCompanyInTheCage) {
  GoTo(29);
  StepSeconds(4);
  hero().rigidbody().value->Object().SetPosition(hero().position().value + engine::Vec3(16, 0, 0));
  Step(2);
  Continue();
  StepSeconds(1);
  const Wall cage = WallUtils::Cage(game).value();
  const auto company = game.GetGroup(M::AllOf({M::Enemy, M::Minion}));
  const int before = company.Count();
  EXPECT_GT(before, 0);
  for (const GameEntity* each : company.All()) EXPECT_TRUE(cage.Contains(engine::Vec2(each->position().value)));
  StepSeconds(10);
  EXPECT_GT(company.Count(), before + 3) << "the others still come";
}

TEST_F(ContinuedWaveTest, IsCrossedByAllOfItsFlocksAndSeenFromAsFar) {
  GoTo(21);  // the wave after a horde
  for (GameStateEntity* each : state.GetGroup(GameStateMatcher::SwarmSpawnWave).All()) each->Destroy();
  state.CreateEntity()->AddSwarmSpawnWave(21);
  Step(3);
  const auto swarm = state.GetGroup(GameStateMatcher::Event).Single();
  ASSERT_TRUE(swarm);
  const int flocks = swarm->count().value;
  StepSeconds(swarm->cooldown().value + 1);
  const int flown = flocks - swarm->count().value;
  EXPECT_GT(flown, 0);
  Continue();
  StepSeconds(10);
  EXPECT_EQ(state.GetGroup(GameStateMatcher::Event).Count(), 0);
  EXPECT_EQ(game.GetGroup(M::SwarmLeader).Count(), flocks - flown);
  EXPECT_FLOAT_EQ(game.cameraEntity()->offset().value.z, -40);
}

// Closed between the end of a wave and the start of the next one.
TEST_F(ContinuedWaveTest, BeginsIfItHadNot) {
  for (const int wave : {3, 9, 20, 34}) {
    SCOPED_TRACE(wave);
    GoTo(wave);
    const int before = Everybody();
    EXPECT_GT(before, 10);
    Continue();
    Step();
    EXPECT_EQ(state.wave().value, wave);
    EXPECT_EQ(Everybody(), before + state.waveEntity()->count().value);  // those of the next wave have come, too
    Forget();
  }
  for (const int wave : {19, 29}) {
    SCOPED_TRACE(wave);
    GoTo(wave);
    Continue();
    StepSeconds(1);
    EXPECT_EQ(state.wave().value, wave);
    EXPECT_EQ(game.GetGroup(M::Boss).Count(), wave == 29);
    EXPECT_EQ(game.GetGroup(M::Horde).Count() > 100, wave == 19);
    Forget();
  }
}

TEST_F(ContinuedWaveTest, IsFollowedByTheNextOne) {
  GoTo(3);
  StepSeconds(3);
  Continue();
  for (const int wave : {4, 5}) {
    const int before = Everybody();
    Waves::GoOn(state);
    Step(2);
    EXPECT_EQ(state.wave().value, wave);
    EXPECT_GT(Everybody(), before);
  }
}

// An offer of skills, or a call, can hold up the first wave.
TEST_F(ContinuedWaveTest, BeginsIfNoneHadCome) {
  Waves::areHeld = false;
  PlayStage(0);
  run().Pause();
  Step(3);
  ASSERT_FALSE(state.hasWave());
  Continue();
  EXPECT_EQ(state.wave().value, 0);
  EXPECT_GT(Everybody(), 10);
}

// Who was killed stays dead, also if the four seconds after it are over as soon as the run goes on.
TEST_F(ContinuedWaveTest, IsWonOnceIfItsBossHadFallen) {
  for (const double seconds : {0.0, 2.0, 3.98}) {
    SCOPED_TRACE(seconds);
    GoTo(89);
    StepSeconds(5);
    const auto boss = game.GetGroup(M::Boss).Single();
    ASSERT_TRUE(boss);
    boss->ReplaceHealth(0);
    Step();
    StepSeconds(seconds);
    Continue();
    EXPECT_EQ(game.GetGroup(M::Boss).Count(), 0);
    StepSeconds(4);
    EXPECT_TRUE(state.hasGameOver() && state.gameOver().success);
    EXPECT_FALSE(Saved<GameStateSaveData>().IsBegun());
    Forget();
  }
}

}  // namespace
