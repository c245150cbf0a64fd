#include <array>
#include <atomic>
#include <chrono>
#include <thread>

#include "TestGame.h"
#include "engine/core/Background.h"

namespace engine {
namespace {

class BackgroundTest : public TestGame {};

TEST_F(BackgroundTest, InterruptsAllThatRunsTogether) {
  constexpr int kJobs = 3;
  std::array<std::atomic<bool>, kJobs> isInterrupted{};
  std::atomic<int> running = 0, ended = 0;
  for (std::atomic<bool>& own : isInterrupted) {
    const auto wait = [&] {
      running++;
      const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(10);
      while (std::chrono::steady_clock::now() < limit) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        if (isInterrupted[0] && isInterrupted[1] && isInterrupted[2]) return ++ended;
      }
      return 0;
    };
    Background::Run<int>(wait, [&own] { own = true; });
  }
  while (running < kJobs) std::this_thread::yield();
  Background::Stop();
  EXPECT_EQ(ended, kJobs);
}

TEST_F(BackgroundTest, NobodyWaitsForWhatIsDropped) {
  std::atomic<bool> isEnding = false;
  const auto wait = [&] {
    while (!isEnding) std::this_thread::yield();
    return 1;
  };
  std::vector<Task<int>> asked;
  for (int i = 0; i < 9; i++) asked.push_back(Background::Run<int>(wait, [&] { isEnding = true; }));
  Background::Stop();
  Step();
  for (const Task<int>& each : asked) EXPECT_TRUE(each.HasFailed());
}

}  // namespace
}  // namespace engine
