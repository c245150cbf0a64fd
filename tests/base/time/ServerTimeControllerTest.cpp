#include "TestGame.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Time.h"

using engine::DateTime;

namespace {

class ServerTimeControllerTest : public TestGame {};

TEST_F(ServerTimeControllerTest, GoesOnThroughASleepWhateverTheDevicesClockSays) {
  const DateTime noon = DateTime::Of(2026, 12, 23, 12);
  EXPECT_FALSE(ServerTimeController::IsOnline());
  EXPECT_EQ(ServerTimeController::GetServerTimeSync().ServerDateUTC, DateTime::UtcNow());
  ServerTimeController::SetServerTime(noon);
  engine::Time::SetDeviceMicroseconds(0);
  Step(1, 8 * 3600);  // a frame eight hours later
  EXPECT_TRUE(ServerTimeController::IsOnline());
  EXPECT_EQ(ServerTimeController::GetServerTimeSync().ServerDateUTC, noon.AddHours(8));
}

}  // namespace
