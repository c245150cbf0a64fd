#include "engine/core/Random.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/waves/Waves.h"

namespace {

// Whole runs, played by the joystick; `./bench balance` tells more of them.
class FightTest : public RunGame {
 protected:
  static constexpr float kLongest = 270;  // seconds

  // How many seconds somebody of that manner lasts, on average.
  float Fight(Pilot::Manner manner) {
    constexpr int kRuns = 4;
    float time = 0;
    for (int seed = 1; seed <= kRuns; seed++) time += Fight(manner, seed);
    return time / kRuns;
  }

 private:
  float Fight(Pilot::Manner manner, int seed) {
    Waves::areHeld = false;
    engine::Random::Seed(seed);
    Play();
    Pilot pilot(manner);
    while (!hero().isDead() && state.time().value < kLongest) {
      pilot.Steer();
      Step(1, 1 / 30.0);
    }
    const float time = state.time().value;
    pilot.Release();
    CloseAndStartAgain();
    Saved<GameStateSaveData>().Abort();
    return time;
  }
};

TEST_F(FightTest, SkillLastsForMinutesStandingStillDoesNot) {
  const float still = Fight(Pilot::Manner::Stands), skilled = Fight(Pilot::Manner::Gathers);
  EXPECT_GT(still, 120);
  EXPECT_GT(skilled, still + 30);
}

}  // namespace
