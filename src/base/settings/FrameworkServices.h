#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/settings/FrameworkTypes.h"
#include "engine/core/Task.h"

// What OrvellFramework hands on to: services, which engine::Services finds. Those of the publisher are in partners/.

// Receives analytics events. Each function may be left out.
class EventReceiver {
 public:
  virtual ~EventReceiver() = default;
  virtual void TrackEvent(const std::string& name, const engine::Json& parameters) = 0;
  virtual void TrackProgression(const std::string& name, const orvell::ProgressionEvent& event) {}
  virtual void LogPostInstallEvent(const std::string& name) {}  // to the service that attributes installations
  virtual void OnGameStarted(int levelIndex, const std::string& levelId, orvell::StartType type,
                             const engine::Json::Object& extraParams) {}
  virtual void OnGameStarted(const orvell::GameEvent& event) {}
  virtual void OnGamePlayed(int levelIndex, const std::string& levelId, orvell::EndType type,
                            const engine::Json::Object& extraParams) {}
  virtual void OnGamePlayed(const orvell::GameEvent& event) {}
  virtual void SetLevelId(int levelIndex, const std::string& levelId) {}  // for reports of crashes
  virtual void SetUserProperty(const std::string& property, const engine::Json& value, bool refreshCatalog) {}
  virtual void SetUserProperties(const engine::Json::Object& properties, bool refreshCatalog) {}  // replaces all
  virtual void TrackLogProgress(const std::string& progress, int status) {}  // a step of the framework's start
  virtual void TrackCrash(const std::string& what) {}
  virtual void SetCurrentScene(const std::string& scene) {}
};

// Loads and shows adverts.
class AdService {
 public:
  using End = std::function<void(bool)>;  // told whether the advert was seen; anew by a late one that pays a reward
  using Begin = std::function<void()>;
  using Extras = engine::Json::Object;  // for analytics

  virtual ~AdService() = default;
  virtual bool HasRewardedVideo(const std::string& placement) = 0;
  virtual void ShowRewarded(const std::string& placement, End onComplete, Extras extras) = 0;

  virtual bool HasInterstitial(const std::string& placement) = 0;
  virtual bool CanShowInterstitial(const std::string& placement) = 0;  // true: there is one, and the last was long ago
  virtual void ShowInterstitial(const std::string& placement, End onComplete, Begin onStart, bool shouldCheckRating,
                                Extras extras) = 0;
  virtual void ForceToShowInterstitial(End onComplete) = 0;  // shown even if it isn't time for one
  virtual void OnGameStarted() = 0;
  virtual void IncreaseInterstitialCounter() = 0;  // another finished game: adverts between games are paced by them

  virtual bool HasPortfolio(const std::string& placement) = 0;  // for the maker's other games
  virtual void ShowPortfolio(const std::string& placement, End onComplete, Begin onStart, Extras extras) = 0;

  virtual void ShowBanner() = 0;
  virtual void HideBanner() = 0;
  virtual void StartAutoRefresh() = 0;  // replaces the banner regularly
  virtual void StopAutoRefresh() = 0;

  virtual void DestroyAds() = 0;
  virtual int GetSecondsSinceLastAd() = 0;
};

// Lets the device tell the player something while the game is closed.
class INotificationService {
 public:
  using Notification = std::shared_ptr<orvell::IGameNotification>;

  virtual ~INotificationService() = default;
  virtual Notification CreateNotification() = 0;  // null when the device has none
  virtual void ScheduleNotification(Notification notification) = 0;
  virtual void RegisterQueueNotification(Notification notification) = 0;  // schedules notifications that use AfterTime
  virtual void CancelNotification(int id) = 0;
  virtual void CancelAllNotifications() = 0;
  virtual engine::Task<bool> RequestAuthorization() = 0;
};

// Asks the player to rate the game.
class IRatingService {
 public:
  virtual ~IRatingService() = default;
  virtual void ForceShow() = 0;
  virtual bool OnReadyToShowRating(bool isPlayerHappy) = 0;  // whether the player was asked
};
