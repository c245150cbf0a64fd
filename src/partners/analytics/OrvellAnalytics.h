#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/settings/FrameworkServices.h"
#include "partners/analytics/BrennetAnalyticsService.h"
#include "partners/analytics/DesignEventsWrapper.h"
#include "partners/analytics/MobileAppWrapper.h"

namespace orvell {

// The way of everything that the game tells of itself: to the event file, and to three receivers, each of which takes
// it in its own shape. It times levels, too: pauses don't count.
class OrvellAnalytics final : public EventReceiver, public std::enable_shared_from_this<OrvellAnalytics> {
 public:
  static void InstallBindings();  // listens to the game from now on, unless another receiver does so already
  static void Remove();
  ~OrvellAnalytics() override { ReportFaults(); }

  DesignEventsWrapper design;
  const std::shared_ptr<MobileAppWrapper> mobileApp = std::make_shared<MobileAppWrapper>();
  BrennetAnalyticsService publisher;

  void Init(bool consent);  // call it once the player's consent is known
  void SetConsent(bool consent);
  void Tick();
  void OnApplicationPaused(bool isPaused) { canCount = !isPaused; }

  void TrackEvent(const std::string& eventName, const engine::Json& parameters) override;
  void TrackProgression(const std::string& eventName, const ProgressionEvent& event) override;
  void TrackLogProgress(const std::string& progress, int status) override;
  void LogPostInstallEvent(const std::string& eventName) override;
  void OnGameStarted(int levelIndex, const std::string& levelId, StartType type,
                     const engine::Json::Object& extraParams) override;
  void OnGameStarted(const GameEvent& event) override;
  void OnGamePlayed(int levelIndex, const std::string& levelId, EndType type,
                    const engine::Json::Object& extraParams) override;
  void OnGamePlayed(const GameEvent& event) override;
  void SetLevelId(int levelIndex, const std::string& levelId) override;
  void SetUserProperty(const std::string& property, const engine::Json& value, bool refreshCatalog) override;
  void SetUserProperties(const engine::Json::Object& properties, bool refreshCatalog) override;
  void TrackCrash(const std::string& what) override;
  void SetCurrentScene(const std::string& scene) override;

  // ---- Told by whoever shows adverts. Without a hub nothing happens.
  using Extras = engine::Json::Object;
  static void OnBrennetImpressionTracked(double revenue, const std::string& networkName, const std::string& adUnit,
                                         const std::string& placement, const std::string& placementName,
                                         const Extras& extras);
  static void OnPortfolioShown(const std::string& placement);
  static void OnRewardedShown(const std::string& placement, const Extras& extras);
  static void OnRewardedShown(const ImpressionData& data);
  static void OnRewardedClicked(const ImpressionData& data);
  static void OnInterstitialShown(const ImpressionData& data);
  static void OnInterstitialClicked(const ImpressionData& data);
  static void OnBannerShow(const ImpressionData& data);
  static void OnBannerClick(const ImpressionData& data);

  // ---- Tests that the player takes part in: the game's own, and those of the publisher's configuration.
  static void ABTestStart(const std::string& key, const std::string& value);
  static void ABTestFinish(const std::string& key, const std::string& value);
  static void ABTestStartBrennet(const std::string& abTestKey, const std::string& abTestVariant);
  static void ABTestFinishBrennet(const std::string& abTestKey, const std::string& abTestVariant);

 private:
  struct CustomDuration {  // of a level that has begun
    int levelIndex;
    std::string levelId;
    float duration = 0;
  };
  void TrackReachLevelEvents();
  void CheckInternetStatusUserProperty();
  void ReportFaults();
  float TakeDuration(const GameEvent& event);

  std::vector<CustomDuration> durations;
  bool canCount = false;
  std::string lastInternetStatus;
  int64_t checkedInFrame = -1;
};

}  // namespace orvell
