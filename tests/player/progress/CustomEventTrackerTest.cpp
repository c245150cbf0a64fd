#include "TestGame.h"
#include "player/progress/CustomEventTracker.h"

namespace {

struct Counter {
  int count = 0;
  bool isOnce = false;
  void Count(CustomEventType type, int value, bool setValue) {
    count = setValue ? value : count + value;
    if (isOnce) CustomEventTracker::Unsubscribe(type, this, &Counter::Count);
  }
};

class CustomEventTrackerTest : public TestGame {};

TEST_F(CustomEventTrackerTest, TellsThoseWhoCount) {
  Counter once, always;
  once.isOnce = true;
  CustomEventTracker::Subscribe(CustomEventType::SpendXGold, &once, &Counter::Count);
  CustomEventTracker::Subscribe(CustomEventType::SpendXGold, &always, &Counter::Count);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 5);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGems, 100);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 2);
  EXPECT_EQ(once.count, 5);
  EXPECT_EQ(always.count, 7);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, 3, true);
  EXPECT_EQ(always.count, 3);
  EXPECT_EQ(static_cast<int>(CustomEventType::BeatDailyExtremeXTimes), 68);
}

}  // namespace
