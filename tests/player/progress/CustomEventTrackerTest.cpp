#include "TestGame.h"
#include "player/progress/CustomEventTracker.h"

namespace {

struct Counter : std::enable_shared_from_this<Counter> {
  int count = 0;
  bool isOnce = false;
  void Count(CustomEventType type, int value, bool setValue) {
    count = setValue ? value : count + value;
    if (isOnce) CustomEventTracker::Unsubscribe(type, this, &Counter::Count);
  }
};

class CustomEventTrackerTest : public TestGame {};

TEST_F(CustomEventTrackerTest, TellsThoseWhoCount) {
  const auto once = std::make_shared<Counter>(), always = std::make_shared<Counter>();
  once->isOnce = true;
  CustomEventTracker::Subscribe(CustomEventType::SpendXGold, once.get(), &Counter::Count);
  CustomEventTracker::Subscribe(CustomEventType::SpendXGold, always.get(), &Counter::Count);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 5);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGems, 100);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 2);
  EXPECT_EQ(once->count, 5);
  EXPECT_EQ(always->count, 7);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 3, true);
  EXPECT_EQ(always->count, 3);
  EXPECT_EQ(static_cast<int>(CustomEventType::BeatDailyExtremeXTimes), 68);
}

}  // namespace
