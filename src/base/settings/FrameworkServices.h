#pragma once
#include <string>

#include "base/settings/OrvellFramework.h"

// What OrvellFramework hands on to: services, which engine::Services finds.

// Where analytics go.
class EventReceiver {
 public:
  virtual ~EventReceiver() = default;
  virtual void TrackEvent(const std::string& name, const engine::Json& parameters) = 0;
  virtual void LogPostInstallEvent(const std::string& name) {}  // for whoever brought the player here
  virtual void OnGameStarted(int levelIndex, const std::string& levelId, orvell::StartType type) {}
  virtual void OnGamePlayed(int levelIndex, const std::string& levelId, orvell::EndType type) {}
};

// Has adverts and shows them.
class AdService {
 public:
  virtual ~AdService() = default;
  virtual bool HasRewardedVideo(const std::string& placement) = 0;
  // Both tell at their end whether the advert was seen.
  virtual void ShowRewarded(const std::string& placement, std::function<void(bool)> onComplete) = 0;
  virtual void ShowInterstitial(const std::string& placement, std::function<void(bool)> onComplete) = 0;
  virtual bool HasInterstitial(const std::string& placement) { return false; }
  virtual void ShowBanner() = 0;
  virtual void HideBanner() = 0;
  virtual void OnGameStarted() = 0;
  virtual void IncreaseInterstitialCounter() = 0;  // another finished game: adverts between games are paced by them
};
