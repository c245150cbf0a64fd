#include "Finger.h"
#include "engine/ui/Text.h"
#include "menu/shell/HomeIcons.h"
#include "player/events/ActiveEvents.h"
#include "player/events/Fair.h"
#include "run/RunGame.h"

using engine::DateTime;

namespace {

class DatesTest : public RunGame {};

TEST_F(DatesTest, TheYearTurnsBeforeHisEyes) {
  orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
  const DateTime midnight = DateTime::Of(2027, 1, 1, 0, 0, 0, engine::DateKind::Local);
  ServerTimeController::SetClock(midnight.AddSeconds(-8).ToUtc());
  const auto icon = HomeIcons::Put({.place = HomeIconPlace::Tournament,
                                    .picture = "emoji/coin",
                                    .name = "ui_shop",
                                    .isThere = [] { return true; },
                                    .end = [midnight] { return midnight.AddHours(1).ToUtc(); }});
  Go(SceneEnum::UI);
  const auto words = [] {
    return HomeIcons::ObjectOf(HomeIconPlace::Tournament)->FindDescendant("text")->Need<engine::Text>()->Shown();
  };
  EXPECT_EQ(words(), "01h 00m");
  StepSeconds(12);
  EXPECT_EQ(words().substr(0, 3), "59:");
  EXPECT_EQ(ServerTimeController::GetServerTimeSync().ServerDate.Year(), 2027);
  Finger::Tap("play");
  StepSeconds(3);
  EXPECT_TRUE(*GameController::instance);
}

// One event ends and the next one begins while he fights. Both are told at home, or with the next start.
TEST_F(DatesTest, ARunGoesOnWhateverTheCalendarSays) {
  FairCalendar::Keep({FairCalendar::Fair("first", -1, 1), FairCalendar::Fair("second", 2, 9)});
  ActiveEvents::Collectables().Add({.collectableSaveKey = "first", .dropFrequency = 1, .dropAmount = 1});
  FairCalendar::Begin();
  Play();
  StepSeconds(1);
  const DateTime later = DateTime::UtcNow().AddHours(3);
  ServerTimeController::SetClock(later);
  for (int i = 0; i < 100; i++) {
    Step();
    ASSERT_FALSE(state.hasGameOver());
  }
  EXPECT_EQ(ActiveEvents::Collectables().Count(), 1);
  EXPECT_EQ(FairConfig::handedOver->size(), 1);
  engine::Preferences::Save();
  CloseAndStartAgain();
  ServerTimeController::SetClock(later);
  FairCalendar::Begin();
  Step(3);
  EXPECT_EQ(*FairConfig::handedOver, (std::vector<std::string>{"second runs", "first is over"}));
}

}  // namespace
