#pragma once
#include "base/settings/FrameworkServices.h"

namespace orvell {

// Decides when a player is asked to rate the game: at the first good moment, then after some more of them. Good is one
// at which he is happy.
class RatingService final : public IRatingService {
 public:
  void Initialize();
  bool OnReadyToShowRating(bool isPlayerHappy) override;
  bool TryToShow();
  void ForceShow() override;

 private:
  void Log(const char* message) const;

  bool isEnabled = false;
  int minimumGamesPlayed = 0, firstRatingThreshold = 0;  // good moments between two questions; before the first
};

}  // namespace orvell
