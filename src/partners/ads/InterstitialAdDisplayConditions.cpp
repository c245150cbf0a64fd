#include "partners/ads/InterstitialAdDisplayConditions.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Time.h"
#include "engine/data/Preferences.h"

namespace orvell {

namespace {

constexpr const char* kIsFirstDisplayed = "OrvellGames.Framework.AdDisplaymentConditions.IsFirstInterstitialDisplayed";

double Now() { return engine::Time::UnscaledNow(); }
void Log(const std::string& message) { OrvellLog::Log("AdDisplayConditions", message); }

}  // namespace

bool InterstitialAdDisplayConditions::AreConditionsMet() const {
  const bool isFirst = engine::Preferences::GetInt(kIsFirstDisplayed) == 0;
  return isFirst ? IsTimeForFirst(Now()) : IsTimeForNext(Now());
}

bool InterstitialAdDisplayConditions::IsTimeForFirst(double now) const {
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  if (now < settings.timeBeforeFirstInterstitial ||
      gamesPlayedSinceLastInterstitial < settings.levelsBeforeFirstInterstitial) {
    Log(fmt::format("Not showing interstitial (only played {}s / {}s and at level: {} / {} before first interstitial).",
                    now, settings.timeBeforeFirstInterstitial, gamesPlayedSinceLastInterstitial,
                    settings.levelsBeforeFirstInterstitial));
    return false;
  }
  if (now - lastRewardedVideoTime >= settings.delayBetweenRewardedVideoAndInterstitial) return true;
  Log("First interstitial is skipped. Player watched a Rewarded.");
  return false;
}

bool InterstitialAdDisplayConditions::IsTimeForNext(double now) const {
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  const double sinceLast = now - lastInterstitialTime, sinceRewarded = now - lastRewardedVideoTime;
  Log(fmt::format("Time since last interstitial ad : {}s / {}s", sinceLast, settings.interstitialFrequency));
  Log(fmt::format("Time since last rewarded video ad : {}s / {}s", sinceRewarded,
                  settings.delayBetweenRewardedVideoAndInterstitial));
  Log(fmt::format("Games played since last interstitial ad : {} / {}", gamesPlayedSinceLastInterstitial,
                  settings.maxGameCountForInterstitial));
  return sinceLast >= settings.interstitialFrequency &&
         (sinceRewarded >= settings.delayBetweenRewardedVideoAndInterstitial ||
          gamesPlayedSinceLastInterstitial >= settings.maxGameCountForInterstitial);
}

void InterstitialAdDisplayConditions::InterstitialDisplayed() {
  engine::Preferences::SetInt(kIsFirstDisplayed, 1);
  gamesPlayedSinceLastInterstitial = 0;
  lastInterstitialTime = Now();
}

void InterstitialAdDisplayConditions::RewardedVideoDisplayed(bool completed) {
  if (!completed) return;
  Log(fmt::format("Rewarded Videos Delay Fullscreen is enabled. Delaying the next interstitial by {}...",
                  OrvellFramework::Settings().delayBetweenRewardedVideoAndInterstitial));
  lastRewardedVideoTime = lastInterstitialTime = Now();
}

}  // namespace orvell
