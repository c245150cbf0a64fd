/*
 * Feeds happy and unhappy moments to the rating service and checks when it asks for a rating.
 * IsAsked reports one moment, compares the answer with the prompt and resets the prompt for the
 * next. Tests that change a setting call Initialize again before they go on.
 */
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "partners/PartnersTest.h"
#include "partners/notifications/RatingPrompt.h"
#include "partners/notifications/RatingService.h"

using orvell::OrvellFramework;

namespace {

class RatingServiceTest : public PartnersTest {
 protected:
  RatingServiceTest() {
    OrvellFramework::UseShippedSettings();
    OrvellFramework::Settings().firstRatingThreshold = 1;
    rating.Initialize();
  }
  bool IsAsked(bool isHappy) {
    const bool isAsked = rating.OnReadyToShowRating(isHappy);
    EXPECT_EQ(RatingPrompt::IsWaiting(), isAsked);
    RatingPrompt::Begin();
    return isAsked;
  }
  orvell::RatingService rating;
};

TEST_F(RatingServiceTest, AsksAtTheFirstHappyMomentAndAtEachFifthAfterIt) {
  EXPECT_FALSE(IsAsked(false));
  EXPECT_TRUE(IsAsked(true));
  // After the first question, four happy moments pass in silence. The unhappy one does not count,
  // so the next happy one is the fifth.
  for (int i = 0; i < 4; i++) EXPECT_FALSE(IsAsked(true));
  EXPECT_FALSE(IsAsked(false));
  EXPECT_TRUE(IsAsked(true));
}

TEST_F(RatingServiceTest, SomeMomentsPassBeforeTheFirstQuestion) {
  OrvellFramework::Settings().firstRatingThreshold = 3;
  rating.Initialize();
  for (int i = 0; i < 2; i++) EXPECT_FALSE(IsAsked(true));
  EXPECT_TRUE(IsAsked(true));
}

TEST_F(RatingServiceTest, WhoPutItOffHasPeace) {
  RatingPrompt::Postpone();
  EXPECT_FALSE(IsAsked(true));  // counts as asked, though nothing is shown
  StepSeconds(300, 1);
  // The silent question restarted the count, so four more pass before the fifth is asked, the
  // delay now being over.
  for (int i = 0; i < 4; i++) EXPECT_FALSE(IsAsked(true));
  EXPECT_TRUE(IsAsked(true));
}

TEST_F(RatingServiceTest, WhoHasSetHisClockBackIsAskedAllTheSame) {
  // One day ahead, in seconds: a postponement that seems to lie in the future must not silence the
  // question.
  const auto tomorrow = static_cast<int>(engine::DateTime::UtcNow().ToUnixSeconds()) + 86'400;
  engine::Preferences::SetInt("RatingPrompt.PostponedAt", tomorrow);
  EXPECT_TRUE(IsAsked(true));
}

TEST_F(RatingServiceTest, WhoHasRatedIsNeverAskedAgain) {
  EXPECT_TRUE(IsAsked(true));
  RatingPrompt::Rate();
  // Ten moments cover two turns, the fifth and the tenth, at which it would otherwise ask.
  for (int i = 0; i < 10; i++) EXPECT_FALSE(IsAsked(true));
}

TEST_F(RatingServiceTest, IsSilentWhenItIsSwitchedOff) {
  OrvellFramework::Settings().isAppRaterEnabled = false;
  rating.Initialize();
  EXPECT_FALSE(IsAsked(true));
  rating.ForceShow();
  EXPECT_FALSE(RatingPrompt::IsWaiting());
}

}  // namespace
