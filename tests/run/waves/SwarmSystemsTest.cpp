/*
 * Draws swarms through SwarmInitSystem many times and checks how often each kind comes, and that
 * none comes while waves are held. In both tests an entity plans a swarm for a wave, the state's
 * wave is set to the same number, and one Pass lets the system answer.
 */
#include <map>

#include "run/combat/CombatTest.h"
#include "run/waves/SwarmSystems.h"
#include "run/waves/Waves.h"

namespace {

class SwarmSystemsTest : public CombatTest {};

TEST_F(SwarmSystemsTest, MostlyAFewFlocksCome) {
  constexpr int kWaves = 2000;
  Use<SwarmInitSystem>();
  const auto swarms = state.GetGroup(GameStateMatcher::AllOf({GameStateMatcher::Swarm, GameStateMatcher::Event}));
  std::map<std::pair<int, float>, int> drawn;
  for (int wave = 1; wave <= kWaves; wave++) {
    GameStateEntity& plan = *state.CreateEntity();
    plan.AddSwarmSpawnWave(wave);
    state.ReplaceWave(wave);
    Pass();
    ASSERT_EQ(swarms.Count(), 1);
    GameStateEntity& swarm = *swarms.At(0);
    drawn[{swarm.count().value, swarm.cooldown().value}]++;
    swarm.Destroy();
    plan.Destroy();
  }
  const struct {
    int flocks;
    float seconds;  // seconds between two flocks
    double chance;
  } cases[] = {{2, 3, 0.31}, {4, 2, 0.39}, {7, 1.5f, 0.2}, {10, 1, 0.1}};
  // Has to precede the loop: operator[] there would add a missing pair and change the size.
  EXPECT_EQ(drawn.size(), std::size(cases));
  for (const auto& each : cases) {
    const double part = static_cast<double>(drawn[{each.flocks, each.seconds}]) / kWaves;
    // For a chance of 0.39, 2000 draws scatter by about 0.011, so 0.04 leaves more than three
    // deviations of room.
    EXPECT_NEAR(part, each.chance, 0.04) << each.flocks;
  }
}

TEST_F(SwarmSystemsTest, NoneComesWhileWavesAreHeld) {
  Use<SwarmInitSystem>();
  for (const bool areHeld : {true, false}) {
    Waves::areHeld = areHeld;
    state.CreateEntity()->AddSwarmSpawnWave(7);
    state.ReplaceWave(7);
    Pass();
    EXPECT_EQ(state.GetGroup(GameStateMatcher::Swarm).Count(), areHeld ? 0 : 1);
    state.GetGroup(GameStateMatcher::SwarmSpawnWave).At(0)->Destroy();
  }
}

}  // namespace
