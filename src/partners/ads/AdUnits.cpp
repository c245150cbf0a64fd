#include "partners/ads/AdUnits.h"

#include <algorithm>

#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/data/Text.h"
#include "partners/analytics/OrvellAnalytics.h"

using brennet::Ads;

namespace orvell {

namespace {

constexpr float kLongestWait = 3;  // seconds until an advert must have appeared; they go on in a paused run

}  // namespace

void FullScreenAd::Log(const std::string& message) const {
  OrvellLog::Log(tag, fmt::format("{} - Mediation: BrennetAds - Placement: {} - {}", tag, Placement, message));
}

// ---- Whether there is one

bool FullScreenAd::IsValidPlacement(const std::string& placement) const {
  return std::ranges::find(places, placement) != places.end();
}

const std::string& FullScreenAd::Known(const std::string& placement) const {
  return IsValidPlacement(placement) ? placement : places.front();
}

bool FullScreenAd::IsLoaded(const std::string& placement) const {
  return ads && !onComplete && ads->GetState(Known(placement)) == Ads::State::Ready;
}

bool OrvellPortfolioAd::IsLoaded(const std::string& placement) const {
  if (!ads || onComplete || !IsValidPlacement(placement)) return false;
  const Ads::State state = ads->GetState(placement);
  return state == Ads::State::Ready || state == Ads::State::Hidden;
}

void FullScreenAd::TellAvailability() {
  const bool now = !places.empty() && IsLoaded(places.front());
  if (std::exchange(isLoaded, now) != now) OnAvailabilityChanged.RaiseSafely(tag, now);
}

// ---- Showing one

void FullScreenAd::Show(const std::string& placement, Extras with, End end) {
  const std::string shown = Known(placement);
  Placement = engine::ToLower(shown + "_" + kind);
  extras = std::move(with);
  onComplete = std::move(end);
  Log("Show");
  const bool isComing = ads->Show(shown);
  if (!isComing && !CountsUnseen()) return Complete(false);
  timeout.Cancel();
  timeout = CompleteUnlessShown();
  TellAvailability();
}

engine::Task<> FullScreenAd::CompleteUnlessShown() {
  co_await engine::WaitSecondsUnscaled(kLongestWait);
  Log("forced to complete after timeout");
  Complete(CountsUnseen());
}

void FullScreenAd::Complete(bool isSeen) {
  timeout.Cancel();
  const End end = std::exchange(onComplete, nullptr);
  TellAvailability();
  if (end) engine::Guarded(tag, [&] { end(isSeen); });
}

void FullScreenAd::Destroy() {
  Log("Destroy");
  OnAvailabilityChanged.Clear();
  Complete(false);
}

// ---- What the publisher reports

void FullScreenAd::OnStateChanged(Ads::State state) {
  if (state == Ads::State::Shown) {
    timeout.Cancel();
    engine::Guarded(tag, [this] { TellShown(); });
    OnShown.RaiseSafely(tag, true);
  } else if (state == Ads::State::Hidden) {
    Complete(WasSeen());
    OnShown.RaiseSafely(tag, false);
  } else {
    TellAvailability();
  }
}

ImpressionData FullScreenAd::Impression() const {
  ImpressionData data;
  data.MediationType = "brennet";
  data.Placement = Placement;
  return data;
}

void OrvellInterstitialAd::TellShown() const { OrvellAnalytics::OnInterstitialShown(Impression()); }
void RewardedVideoAd::TellShown() const {
  OrvellAnalytics::OnRewardedShown(Placement, {});
  OrvellAnalytics::OnRewardedShown(Impression());
}
void OrvellPortfolioAd::TellShown() const { OrvellAnalytics::OnPortfolioShown(Placement); }

void RewardedVideoAd::OnRewardResult(Ads::RewardResult result) {
  if (!onComplete) return;  // reports after the advert's end must not pay the next one
  if (result == Ads::RewardResult::RewardCompleted || result == Ads::RewardResult::RewardConfirmed) {
    hasReceivedReward = true;
  } else {
    Complete(WasSeen());  // what was earned by then is paid
  }
}

}  // namespace orvell
