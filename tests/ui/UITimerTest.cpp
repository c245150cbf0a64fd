/*
 * Checks a clock that counts down to a moment in server time: the text it shows, the call it makes
 * at the end, and the width of its box. Initialize starts each countdown, then the tests step time
 * or set the server's clock forward and look again.
 */
#include <set>

#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "ui/OnCanvas.h"
#include "ui/UITimer.h"

using namespace engine;

namespace {

class UITimerTest : public OnCanvas {
 protected:
  static DateTime In(double seconds) { return ServerTimeController::Now().AddSeconds(seconds); }
  UITimer* timer = Make<UITimer>("kit/clock");
};

TEST_F(UITimerTest, TellsWhatIsLeftInBothForms) {
  struct Case {
    double seconds;
    const char *inShort, *inFull;
  };
  // The seconds shown are the whole ones left plus one: 59.5 shows as 60, and 3600 as 3601. The
  // short form keeps the two largest units, so 90062 seconds are 01d 01h. What is past shows as
  // zero.
  for (const Case& each : {Case{90061.5, "01d 01h", "01d 01:01:02"},
                           {3600, "01h 00m", "01:00:01"},
                           {59.5, "01:00", "01:00"},
                           {0.5, "00:01", "00:01"},
                           {-100, "00:00", "00:00"}}) {
    for (const bool isLong : {false, true}) {
      timer->isLong = isLong;
      timer->Initialize(In(each.seconds));
      EXPECT_EQ(timer->text->Shown(), isLong ? each.inFull : each.inShort);
    }
  }
  timer->isLong = false;
  timer->key = "ui_refreshIn";
  timer->Initialize(In(7200));
  EXPECT_EQ(timer->text->Shown(), "The next one comes in 02h 00m");
  LanguageManager::ChangeLanguage(LanguageManager::SupportedLanguages().back());
  EXPECT_NE(timer->text->Shown().find("02"), std::string::npos);
  EXPECT_EQ(timer->text->Shown().find("next"), std::string::npos) << "it follows the language";
}

TEST_F(UITimerTest, TheEndIsToldOnceAndOnlyByTime) {
  int ended = 0;
  const auto end = [&ended] { ended++; };
  timer->Initialize(In(2), end);
  StepSeconds(1.5);
  EXPECT_EQ(timer->text->Shown(), "00:01");
  EXPECT_EQ(ended, 0);
  StepSeconds(3);
  EXPECT_EQ(timer->text->Shown(), "00:00");
  EXPECT_EQ(ended, 1);

  timer->Initialize(In(2), end);
  timer->Stop();
  StepSeconds(5);
  EXPECT_EQ(ended, 1) << "who closes it isn't closed by it";

  timer->Initialize(In(3600), end);
  ServerTimeController::SetClock(In(7200));  // a phone that was put away
  Step();
  EXPECT_EQ(ended, 2);

  timer->Initialize(In(2), end);
  timer->Object().SetActive(false);  // its popup waits for its turn
  EXPECT_FALSE(timer->IsOver());
  // Time runs on while it is inactive, so IsOver turns true, but the end is told only once it is
  // active again.
  StepSeconds(5);
  EXPECT_TRUE(timer->IsOver());
  EXPECT_EQ(ended, 2);
  timer->Object().SetActive(true);
  Step();
  EXPECT_EQ(ended, 3);
  EXPECT_TRUE(timer->IsOver()) << "its end has been told";
}

// Who ends with his time may start the next one, or go.
TEST_F(UITimerTest, ItsEndMayBeginAnotherTime) {
  timer->Initialize(In(1), [this] { timer->Initialize(In(100)); });
  StepSeconds(3);
  // The new time began inside the callback, about two seconds ago, so some 98 seconds must be
  // left.
  EXPECT_GT(timer->RemainingTime, 90);
  timer->Initialize(In(1), [this] { timer->Object().Destroy(); });
  StepSeconds(3);
}

TEST_F(UITimerTest, ItsBoxFollowsTheWordsWithoutTrembling) {
  timer->isLong = true;
  // From the first look on less than an hour is left, so no hours are shown and only digits
  // change.
  timer->Initialize(In(3599));
  std::set<float> widths, boxes;
  for (int i = 0; i < 60; i++) {
    StepSeconds(1);
    widths.insert(timer->text->PreferredSize().x);
    boxes.insert(timer->Get<Rect>()->Size().x);
  }
  EXPECT_GT(widths.size(), 3u) << "digits differ";
  EXPECT_EQ(boxes.size(), 1u);
  const float narrow = *boxes.begin();
  timer->Initialize(In(86400 * 12));
  Step();
  EXPECT_GT(timer->Get<Rect>()->Size().x, narrow + 60);
  EXPECT_GT(timer->text->GetRect().Size().x, timer->text->PreferredSize().x);
  timer->Initialize(In(60));
  Step();
  // The box gives back the width that twelve days needed.
  EXPECT_NEAR(timer->Get<Rect>()->Size().x, narrow, 30);
}

}  // namespace
