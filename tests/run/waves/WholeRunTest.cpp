#include "app/Recording.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "run/RunGame.h"
#include "run/enemies/EnemyData.h"
#include "run/waves/Waves.h"

using M = GameMatcher;

namespace {

// The game's own waves, with a hero whom nobody can hurt.
class WholeRunTest : public RunGame {
 protected:
  void Begin() {
    Waves::areHeld = false;
    PlayStage(0);  // also after a victory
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
    CloseAndStartAgain();  // the same clock
    engine::Random::Seed(5);
    Begin();
    Disarm();
    for (int wave = 0, frame = 0; !state.hasGameOver() && frame < 30 * 900; frame++) {
      if (frame % 60 == 0) KillAll();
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

// What a run still has to offer, as far as it is known.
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
    for (const GameEntity* each : game.GetGroup(M::EnemyData.NoneOf({M::Destroyed})).All()) {
      offer.enemies[each->enemyData().value->nameStr]++;
      if (each->hasXpAmount()) offer.xp += each->xpAmount().value;
    }
    const GameStateEntity& wave = *state.waveEntity();
    if (wave.isHorde()) {
      offer.enemies[wave.enemyData().value->nameStr] += wave.count().value;
      offer.xp += static_cast<float>(wave.count().value) * wave.xpAmount().value;
    }
    offer.health = wave.healthMultiplier().value, offer.damage = wave.damageMultiplier().value;
    return offer;
  }
};

TEST_F(ContinuedWaveTest, HasTheSameEnemiesAndPaysTheSame) {
  for (const int wave : {34, 49, 59}) {
    SCOPED_TRACE(wave);
    Begin();
    // He has learned nothing: nobody falls meanwhile.
    for (GameEntity* skill : game.GetGroup(M::AllOf({M::Active, M::Level})).All()) skill->RemoveLevel();
    state.ReplaceWave(wave - 1);
    Step(2);
    state.ReplaceWave(wave);
    state.stateEntity()->ReplaceLastActiveTime(state.time().value);
    StepSeconds(3);
    const Offer before = Offered();
    EXPECT_GT(before.xp, 30);
    CloseAndStartAgain();
    Begin();
    const Offer after = Offered();
    EXPECT_EQ(state.wave().value, wave);
    EXPECT_EQ(after.enemies, before.enemies);
    EXPECT_NEAR(after.xp, before.xp, 0.1f);
    EXPECT_DOUBLE_EQ(after.health, before.health);
    EXPECT_DOUBLE_EQ(after.damage, before.damage);
    EXPECT_TRUE(state.waveEntity()->isFirstMilestone());
    EXPECT_EQ(state.waveEntity()->isSecondMilestone(), wave == 59);
    Saved<GameStateSaveData>().Abort();
    CloseAndStartAgain();
  }
}

// Between the end of a wave and the start of the next one.
TEST_F(ContinuedWaveTest, ABossWhoNeverCameComesNow) {
  Begin();
  state.ReplaceWave(29);
  CloseAndStartAgain();
  Begin();
  StepSeconds(1);
  EXPECT_EQ(state.wave().value, 29);
  EXPECT_EQ(game.GetGroup(M::Boss).Count(), 1);
}

}  // namespace
