#include <SDL.h>

#include "DrawnGame.h"
#include "engine/device/Device.h"

using namespace engine;

class DeviceStateTest : public TestGame {};

TEST_F(DeviceStateTest, OpensNothingButWebPages) {
  for (const char* page : {"https://a.b/c", "http://a.b"}) EXPECT_TRUE(Device::OpenAddress(page)) << page;
  for (const char* other : {"", "file:///etc/passwd", "ftp://a.b", "--version", "a.b", " https://a.b"}) {
    EXPECT_FALSE(Device::OpenAddress(other)) << other;
  }
}

TEST_F(DeviceStateTest, ALinkIsPassedOnce) {
  EXPECT_EQ(Device::TakePassedLink(), "");
  Device::PassLink("game://a");
  Device::PassLink("game://b");
  EXPECT_EQ(Device::TakePassedLink(), "game://b");
  EXPECT_EQ(Device::TakePassedLink(), "");
  Device::CopyText("code");
  EXPECT_EQ(Device::CopiedText(), "code");
}

TEST_F(DeviceStateTest, HasNoQualityBeyondItsLevels) {
  const int most = static_cast<int>(Device::QualityLevels().size()) - 1;
  for (const auto& [wanted, level] : {std::pair(-1, 0), {0, 0}, {most, most}, {most + 1, most}}) {
    Device::SetQuality(wanted);
    EXPECT_EQ(Device::Quality(), level) << wanted;
  }
}

class DrawnDeviceTest : public DrawnGame {};

TEST_F(DrawnDeviceTest, TheScreenGoesDarkUnlessItIsKeptAwake) {
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
  Device::KeepAwake(true);
  EXPECT_FALSE(SDL_IsScreenSaverEnabled());
  Device::KeepAwake(false);
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
}
