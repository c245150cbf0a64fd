#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>

#include "engine/data/Date.h"
#include "partners/ads/AdUnits.h"
#include "partners/ads/InterstitialAdDisplayConditions.h"

namespace orvell {

// All adverts of the game, from the publisher. Says whether it is time for one, and tells everybody what the publisher
// reports of them.
class BrennetAdsSdkHandler final : public AdService, public std::enable_shared_from_this<BrennetAdsSdkHandler> {
 public:
  static BrennetAdsSdkHandler& Install();  // as the game's AdService
  BrennetAdsSdkHandler();
  ~BrennetAdsSdkHandler() override { Dispose(); }
  void Init(const std::shared_ptr<const brennet::Session>& session);  // from then on adverts are loaded
  void Dispose();                                 // everybody who waits for an advert's end is told that it wasn't seen
  bool IsCovering() const { return isCovering; }  // true while an advert is seen instead of the game

  bool HasRewardedVideo(const std::string& placement) override { return rewardedVideoAd->IsLoaded(placement); }
  void ShowRewarded(const std::string& placement, End onComplete, Extras extras) override;

  bool HasInterstitial(const std::string& placement) override { return interstitialAd->IsLoaded(placement); }
  bool CanShowInterstitial(const std::string& placement) override;
  void ShowInterstitial(const std::string& placement, End onComplete, Begin onStart, bool shouldCheckRating,
                        Extras extras) override;
  void ForceToShowInterstitial(End onComplete) override;
  void OnGameStarted() override {}
  void IncreaseInterstitialCounter() override { conditions.IncreaseInterstitialCounter(); }

  bool HasPortfolio(const std::string& placement) override { return portfolioAd->IsLoaded(placement); }
  void ShowPortfolio(const std::string& placement, End onComplete, Begin onStart, Extras extras) override;

  void ShowBanner() override;  // appears as soon as one is loaded
  void HideBanner() override;
  void StartAutoRefresh() override {}  // the publisher changes the banner himself
  void StopAutoRefresh() override {}

  void DestroyAds() override;
  int GetSecondsSinceLastAd() override;

 private:
  std::array<FullScreenAd*, 3> Units() const {
    return {interstitialAd.get(), rewardedVideoAd.get(), portfolioAd.get()};
  }
  void Follow(FullScreenAd& unit, engine::Event<bool>& availability, engine::Event<>& shown);
  void Cover(bool isShown);
  void OnStateChanged(const std::string& placement, brennet::Ads::State state);
  void OnBannerChanged(brennet::Ads::State state);
  void OnRevenue(const std::string& placement, const brennet::Ads::Revenue& revenue);

  std::shared_ptr<OrvellInterstitialAd> interstitialAd;
  std::shared_ptr<RewardedVideoAd> rewardedVideoAd;
  std::shared_ptr<OrvellPortfolioAd> portfolioAd;
  std::string bannerPlacement;
  std::shared_ptr<brennet::Ads> ads;  // null until Init
  InterstitialAdDisplayConditions conditions;
  std::optional<engine::DateTime> lastAdShowTime;
  bool isRunningInterstitialAd = false;
  bool isBannerWanted = false, isCovering = false;
};

}  // namespace orvell
