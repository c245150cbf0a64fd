#include "TestGame.h"
#include "base/settings/ExpBackoff.h"
#include "engine/App.h"

using namespace engine;

namespace {

class ExpBackoffTest : public TestGame {
 protected:
  ExpBackoffTest() {
    backoff->Init("Fail",
                  [this] {
                    calls.push_back(static_cast<int>(Time::UnscaledNow() + 0.5));
                    if (calls.size() == 2) throw Error("failed");
                  },
                  {1, 3, 10});
  }
  std::shared_ptr<orvell::ExpBackoff> backoff = std::make_shared<orvell::ExpBackoff>();
  std::vector<int> calls;
};

TEST_F(ExpBackoffTest, WaitsLongerAfterEachFailureUntilItIsStopped) {
  Time::SetScale(0);
  backoff->Restart();
  for (size_t heard = 0; heard < 5; Step(1, 0.05)) {
    if (calls.size() == heard) continue;
    heard++;
    backoff->Restart();  // as if the service had failed again
  }
  EXPECT_EQ(calls, (std::vector<int>{1, 4, 14, 24, 34}));

  backoff->Stop();
  StepSeconds(20);
  EXPECT_EQ(calls.size(), 5);
  backoff->Restart();
  StepSeconds(4);
  EXPECT_EQ(calls.size(), 6);
}

// An attempt may be due in the very frame in which another way succeeds.
TEST_F(ExpBackoffTest, NoAttemptComesOnceItIsStopped) {
  backoff->Restart();
  StepSeconds(0.98);
  App::OnTick().Add(backoff.get(), &orvell::ExpBackoff::Stop);
  Step(5);
  EXPECT_TRUE(calls.empty());
}

TEST_F(ExpBackoffTest, EndsWithItsOwner) {
  backoff->Restart();
  backoff = nullptr;
  StepSeconds(2);
  EXPECT_TRUE(calls.empty());
}

}  // namespace
