#include <climits>
#include <cmath>

#include "TestGame.h"
#include "engine/core/Easing.h"
#include "engine/core/Error.h"
#include "engine/core/Time.h"

namespace engine {
namespace {

class TimeTest : public TestGame {};

// Recorded games and templates may hold any number.
TEST_F(TimeTest, TheClockStopsAtItsLastMoment) {
  Step(1, 0.05);  // frames before the recording don't count
  Time::SetDeviceMicroseconds(INT64_MAX - 30'000);
  Step(1, 0.02);
  // Earlier frames leave parts of a microsecond.
  EXPECT_NEAR(static_cast<double>(INT64_MAX - Time::DeviceMicroseconds()), 10'000, 1);
  Step(1, 1e30);
  EXPECT_EQ(Time::DeviceMicroseconds(), INT64_MAX);
  const double now = Time::UnscaledNow();
  Step(1, -5);
  EXPECT_EQ(Time::UnscaledNow(), now);
  for (const float none : {INFINITY, NAN, -0.5f}) EXPECT_THROW(Time::SetScale(none), Error);
  EXPECT_EQ(ApplyEase(static_cast<Ease>(INT_MIN), 0.3f), 0.3f);
}

// The disk was busy, or the program stood in a debugger: the game hasn't missed seconds.
TEST_F(TimeTest, ALongFrameIsShortForTheGame) {
  const double real = Time::RealNow(), unscaled = Time::UnscaledNow(), scaled = Time::Now();
  Step(1, 5);
  EXPECT_NEAR(Time::RealNow() - real, 5, 1e-5);
  EXPECT_NEAR(Time::UnscaledNow() - unscaled, 0.1, 1e-5);
  EXPECT_NEAR(Time::Now() - scaled, 0.1, 1e-5);
}

}  // namespace
}  // namespace engine
