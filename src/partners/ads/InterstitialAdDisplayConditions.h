#pragma once

namespace orvell {

// When it is time for the next advert that comes by itself. Seconds count from the program's start, also in a paused
// run; only that there was a first one ever outlives the program.
class InterstitialAdDisplayConditions {
 public:
  bool AreConditionsMet() const;
  void InterstitialDisplayed();
  void RewardedVideoDisplayed(bool completed);  // tells of an advert that the player chose
  void IncreaseInterstitialCounter() { gamesPlayedSinceLastInterstitial++; }

 private:
  bool IsTimeForFirst(double now) const;
  bool IsTimeForNext(double now) const;

  int gamesPlayedSinceLastInterstitial = 0;
  double lastInterstitialTime = -1, lastRewardedVideoTime = -1;
};

}  // namespace orvell
