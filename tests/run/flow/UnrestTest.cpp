#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>

#include "run/Unrest.h"

namespace {

// `./bench stuck` does the same for hundreds of runs. RUNS=10 and PLAYER=3 in the environment play so many in this
// build. The usual player finds his first gear on the way: a panel that has opened since is nothing left over.
TEST(UnrestTest, RunsOfARestlessPlayerLeaveNothingBehind) {
  const char *const runs = std::getenv("RUNS"), *const player = std::getenv("PLAYER");
  const std::string folder = std::filesystem::temp_directory_path() / ("unrest" + std::to_string(getpid()));
  const Unrest::Report report =
      Unrest::Play(folder, runs ? std::atoi(runs) : 10, player ? std::atoi(player) : 9, runs ? 600 : 60);
  std::filesystem::remove_all(folder);
  EXPECT_STREQ(report.fault, "");
}

}  // namespace
