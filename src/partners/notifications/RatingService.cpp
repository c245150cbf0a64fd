#include "partners/notifications/RatingService.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/data/Numbers.h"
#include "engine/data/Preferences.h"
#include "partners/notifications/RatingPrompt.h"

using engine::Preferences;

namespace orvell {

namespace {

constexpr const char* kTag = "OrvellGames.Framework.RatingService";
constexpr const char* kCheckCount = "RatingService.CheckCount";  // good moments since the last question
constexpr const char* kShowCount = "RatingService.ShowCount";    // 1 once it was asked

int CountMoment() {
  const int count = Preferences::GetInt(kCheckCount) + 1;
  Preferences::SetInt(kCheckCount, count);
  return count;
}

}  // namespace

void RatingService::Initialize() {
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  isEnabled = settings.isAppRaterEnabled;
  minimumGamesPlayed = settings.appRaterMinimumNumberOfGamesPlayed;
  firstRatingThreshold = settings.firstRatingThreshold;
}

void RatingService::Log(const char* message) const {
  OrvellLog::Log(kTag, engine::FillIn("Rating Interval: {0} - Current Count: {1} -- {2}", minimumGamesPlayed,
                                      Preferences::GetInt(kCheckCount), message));
}

bool RatingService::OnReadyToShowRating(bool isPlayerHappy) {
  if (!isEnabled) return false;
  if (Preferences::GetInt(kShowCount) == 0) {
    if (CountMoment() < firstRatingThreshold || !isPlayerHappy) return false;
  } else if (minimumGamesPlayed < 1 || CountMoment() < minimumGamesPlayed) {
    Log("Cant Show.");
    return false;
  } else if (!isPlayerHappy) {
    Log("Cant Show. Not Highscore nor level complete!");
    return false;
  }
  Preferences::SetInt(kCheckCount, 0);
  return TryToShow();
}

// A good moment counts, whether the player is asked or not.
bool RatingService::TryToShow() {
  if (!isEnabled) return false;
  Log("Trying To Show Rating!");
  Preferences::SetInt(kShowCount, 1);
  return RatingPrompt::Show();
}

void RatingService::ForceShow() {
  if (isEnabled) RatingPrompt::ForceShow();
}

}  // namespace orvell
