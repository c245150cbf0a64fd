#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "run/Kills.h"

namespace {

// `./bench kills` does the same for hundreds of times.
TEST(KillsTest, WhoseGameIsKilledFindsAllThatHeHad) {
  const std::string folder = std::filesystem::temp_directory_path() / ("killed" + std::to_string(getpid()));
  const Kills::Report report = Kills::Play(folder, 18, 1);
  std::filesystem::remove_all(folder);
  EXPECT_STREQ(report.fault, "");
  EXPECT_GT(report.continuedRuns, 0);
}

}  // namespace
