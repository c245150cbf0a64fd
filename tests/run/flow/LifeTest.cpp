#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "run/Life.h"

namespace {

// `./bench life` does the same for a month. DAYS=30 and PLAYER=3 in the environment live so long in this build, LIFE=1
// tells each tap.
TEST(LifeTest, ANewPlayerFindsHisWayByWhatIsDrawn) {
  const char *const days = std::getenv("DAYS"), *const player = std::getenv("PLAYER");
  const std::string folder = std::filesystem::temp_directory_path() / ("life" + std::to_string(getpid()));
  const auto report =
      std::make_unique<Life::Report>(Life::Live(folder, days ? std::atoi(days) : 1, player ? std::atoi(player) : 1));
  std::filesystem::remove_all(folder);
  EXPECT_STREQ(report->fault, "");
}

}  // namespace
