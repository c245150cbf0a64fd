#include "partners/ads/BrennetAdsSdkHandler.h"

#include <limits>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/audio/Audio.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Numbers.h"
#include "partners/analytics/OrvellAnalytics.h"

using brennet::Ads;

namespace orvell {

namespace {

constexpr const char* kTag = "BrennetAdsSdkHandler";
constexpr float kBannerHeight = 90;
constexpr const char* kBanner = "default_banner";  // as analytics know it

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }
void LogRefusal(const std::string& message) { OrvellLog::LogW(kTag, message); }

using Texts = engine::List<OrvellPlatformSpecificString>;

FullScreenAd::Names PlacesOf(const Texts& texts, FullScreenAd::Names places = {}) {
  for (const OrvellPlatformSpecificString& each : texts) places.push_back(each.Value().value_or(""));
  return places;
}

void RepairSound() {
  if (!OrvellFramework::Settings().isAudioResetEnabled) return;
  Log("Fixing audio after ads...");
  engine::Audio::RenewDevice();
}

ImpressionData BannerImpression() {
  ImpressionData data;
  data.MediationType = "brennet";
  data.Placement = kBanner;
  return data;
}

void Tell(const AdService::End& onComplete, bool isSeen) {
  if (onComplete) engine::Guarded(kTag, [&] { onComplete(isSeen); });
}

}  // namespace

BrennetAdsSdkHandler& BrennetAdsSdkHandler::Install() {
  const auto adverts = std::make_shared<BrennetAdsSdkHandler>();
  engine::Services::Set(adverts);
  engine::Services::Set<AdService>(adverts);
  OrvellFramework::SetUserProperty("mediation_type", "Brennet");
  return *adverts;
}

BrennetAdsSdkHandler::BrennetAdsSdkHandler() {
  const OrvellFrameworkSettings& settings = OrvellFramework::Settings();
  const AdUnitDetails& units = settings.brennetSdkAdUnits;
  const auto all = [](const OrvellPlatformSpecificString& first, const Texts& others) {
    return PlacesOf(others, {first.Value().value_or("")});
  };
  interstitialAd = std::make_shared<OrvellInterstitialAd>(all(units.InterstitialAdUnit, units.InterstitialAdUnits));
  rewardedVideoAd = std::make_shared<RewardedVideoAd>(all(units.RewardedVideoAdUnit, units.RewardedVideoAdUnits));
  portfolioAd = std::make_shared<OrvellPortfolioAd>(PlacesOf(settings.portfolioAdUnits));
  bannerPlacement = units.BannerAdUnit.Value().value_or("");
}

void BrennetAdsSdkHandler::Init(const std::shared_ptr<const brennet::Session>& session) {
  ads = std::make_shared<Ads>(session);
  ads->SetStateChangedHandler([this](const std::string& place, Ads::State state) { OnStateChanged(place, state); });
  ads->SetRewardResultHandler(
      [this](const std::string& place, Ads::RewardResult result) { rewardedVideoAd->OnRewardResult(place, result); });
  for (FullScreenAd* unit : Units()) unit->SetAds(ads);
  Follow(*rewardedVideoAd, *OrvellFramework::OnRewardedAvailabilityChanged, *OrvellFramework::OnRewardedShown);
  Follow(*interstitialAd, *OrvellFramework::OnInterstitialAvailabilityChanged, *OrvellFramework::OnInterstitialShown);
  for (const std::string& each : portfolioAd->Places()) ads->AddPlacementNormalized(each, 0, 0, 1, 1);
  ads->AddPlacement(bannerPlacement);
  for (const std::string& each : interstitialAd->Places()) ads->AddPlacement(each);
  for (const std::string& each : rewardedVideoAd->Places()) ads->AddPlacement(each);
  ads->SetRevenueHandler([this](const std::string& place, const Ads::Revenue& revenue) { OnRevenue(place, revenue); });
  if (OrvellFramework::Settings().brennetAutoShowBanner) ShowBanner();
  Log("Sdk Initialized");
}

void BrennetAdsSdkHandler::Follow(FullScreenAd& unit, engine::Event<bool>& availability, engine::Event<>& shown) {
  unit.OnAvailabilityChanged.Add(this, [&availability](bool hasAd) { availability.RaiseSafely(kTag, hasAd); });
  unit.OnShown.Add(this, [this, &shown](bool isShown) {
    Cover(isShown);
    if (isShown) shown.RaiseSafely(kTag);
  });
}

// The game stands still below an advert, as if it were in the background.
void BrennetAdsSdkHandler::Cover(bool isShown) {
  if (std::exchange(isCovering, isShown) == isShown) return;
  OrvellFramework::OnApplicationPaused->RaiseSafely(kTag, isShown);
}

void BrennetAdsSdkHandler::Dispose() {
  if (!ads) return;
  HideBanner();
  ads->SetStateChangedHandler(nullptr);
  ads->SetRewardResultHandler(nullptr);
  ads->SetRevenueHandler(nullptr);
  ads->Dispose();
  ads = nullptr;
  for (FullScreenAd* unit : Units()) {
    unit->SetAds(nullptr);
    unit->Destroy();
  }
  Cover(false);
  Log("Brennet ads disposed!");
}

// ---- Adverts that cover the game

void BrennetAdsSdkHandler::ShowRewarded(const std::string& placement, End onComplete, Extras extras) {
  if (!HasRewardedVideo(placement)) {
    LogRefusal("Rewarded video ad is not loaded yet.");
    return Tell(onComplete, false);
  }
  lastAdShowTime = engine::DateTime::UtcNow();
  rewardedVideoAd->Show(placement, std::move(extras), [this, onComplete](bool isEarned) {
    conditions.RewardedVideoDisplayed(isEarned);
    Tell(onComplete, isEarned);
    RepairSound();
  });
}

bool BrennetAdsSdkHandler::CanShowInterstitial(const std::string& placement) {
  return HasInterstitial(placement) && OrvellFramework::Settings().isAdsEnabled && conditions.AreConditionsMet();
}

void BrennetAdsSdkHandler::ShowInterstitial(const std::string& placement, End onComplete, Begin onStart,
                                            bool shouldCheckRating, Extras extras) {
  if (!CanShowInterstitial(placement)) {
    LogRefusal("There is no interstitial, or it is not time for one.");
    if (shouldCheckRating && !isRunningInterstitialAd) OrvellFramework::ReadyToShowRating(true);
    return Tell(onComplete, false);
  }
  if (onStart) onStart();
  if (shouldCheckRating) OrvellFramework::ReadyToShowRating(false);
  isRunningInterstitialAd = true;
  lastAdShowTime = engine::DateTime::UtcNow();
  interstitialAd->Show(placement, std::move(extras), [this, onComplete](bool isShown) {
    conditions.InterstitialDisplayed();
    Tell(onComplete, isShown);
    isRunningInterstitialAd = false;
    if (isShown) RepairSound();
  });
}

void BrennetAdsSdkHandler::ForceToShowInterstitial(End onComplete) {
  if (!HasInterstitial("")) {
    LogRefusal("Interstitial ad is not loaded yet.");
    return Tell(onComplete, false);
  }
  interstitialAd->Show("forced", {}, [this, onComplete](bool isShown) {
    conditions.InterstitialDisplayed();
    Tell(onComplete, isShown);
  });
}

void BrennetAdsSdkHandler::ShowPortfolio(const std::string& placement, End onComplete, Begin onStart, Extras extras) {
  if (!HasPortfolio(placement)) {
    LogRefusal("Portfolio ad is not loaded yet.");
    return Tell(onComplete, false);
  }
  if (onStart) onStart();
  lastAdShowTime = engine::DateTime::UtcNow();
  portfolioAd->Show(placement, std::move(extras), std::move(onComplete));
}

void BrennetAdsSdkHandler::DestroyAds() {
  HideBanner();
  interstitialAd->Destroy();
  rewardedVideoAd->Destroy();
}

int BrennetAdsSdkHandler::GetSecondsSinceLastAd() {
  if (!lastAdShowTime) return std::numeric_limits<int>::max();
  return engine::ToInt((engine::DateTime::UtcNow() - *lastAdShowTime).TotalSeconds());
}

// ---- The banner

void BrennetAdsSdkHandler::ShowBanner() {
  if (!OrvellFramework::Settings().isAdsEnabled) return LogRefusal("Ads are disabled: no banner.");
  isBannerWanted = true;
  if (ads && ads->Show(bannerPlacement)) OrvellAnalytics::OnBannerShow(BannerImpression());
}

void BrennetAdsSdkHandler::HideBanner() {
  if (!std::exchange(isBannerWanted, false) || !ads) return;
  Log("Hiding banner ...");
  ads->Hide(bannerPlacement);
}

void BrennetAdsSdkHandler::OnBannerChanged(Ads::State state) {
  if (state == Ads::State::Ready && isBannerWanted) {
    ShowBanner();
  } else if (state == Ads::State::Expanded) {
    OrvellAnalytics::OnBannerClick(BannerImpression());
  } else if (state == Ads::State::Shown) {
    OrvellFramework::BannerHeight = kBannerHeight;
    OrvellFramework::IsBannerLoaded = true;
    OrvellFramework::OnBannerLoaded->RaiseSafely(kTag, kBannerHeight);
  } else if (state == Ads::State::Hidden || state == Ads::State::Failed) {
    OrvellFramework::IsBannerLoaded = false;
    OrvellFramework::OnBannerFailed->RaiseSafely(kTag);
  }
}

void BrennetAdsSdkHandler::OnStateChanged(const std::string& placement, Ads::State state) {
  Log(fmt::format("State Changed Placement : {} ---- State: {}", placement, engine::EnumName(state)));
  for (FullScreenAd* unit : Units()) {
    if (unit->IsValidPlacement(placement)) return unit->OnStateChanged(placement, state);
  }
  OnBannerChanged(state);
}

void BrennetAdsSdkHandler::OnRevenue(const std::string& placement, const Ads::Revenue& revenue) {
  std::string name = kBanner;
  Extras extras;
  for (const FullScreenAd* unit : Units()) {
    if (unit->IsValidPlacement(placement)) name = unit->Placement, extras = unit->extras;
  }
  OrvellAnalytics::OnBrennetImpressionTracked(revenue.Ecpm / 1000, revenue.NetworkName, revenue.AdType, placement, name,
                                              extras);
}

}  // namespace orvell
