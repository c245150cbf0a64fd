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
  return ads && present.empty() && ads->GetState(Known(placement)) == Ads::State::Ready;
}

bool OrvellPortfolioAd::IsLoaded(const std::string& placement) const {
  if (!ads || !present.empty() || !IsValidPlacement(placement)) return false;
  const Ads::State state = ads->GetState(placement);
  return state == Ads::State::Ready || state == Ads::State::Hidden;
}

void FullScreenAd::TellAvailability() {
  const bool now = !places.empty() && IsLoaded(places.front());
  if (std::exchange(isLoaded, now) != now) OnAvailabilityChanged.RaiseSafely(tag, now);
}

// ---- Showing one

void FullScreenAd::Show(const std::string& placement, Extras with, End end) {
  present = Known(placement);
  Placement = engine::ToLower(present + "_" + kind);
  extras = std::move(with);
  asked[present] = std::move(end);
  Log("Show");
  const bool isComing = ads->Show(present);
  if (!isComing && !CountsUnseen()) return Complete(present, false);
  timeout.Cancel();
  timeout = CompleteUnlessShown();
  TellAvailability();
}

engine::Task<> FullScreenAd::CompleteUnlessShown() {
  co_await engine::WaitSecondsUnscaled(kLongestWait);
  Log("forced to complete after timeout");
  CountsUnseen() ? Complete(present, true) : GiveUpWaiting();
}

// The player goes on. The advert may appear all the same, and pays then.
void FullScreenAd::GiveUpWaiting() {
  const End end = asked[std::exchange(present, "")];
  TellAvailability();
  if (end) engine::Guarded(tag, [&] { end(false); });
}

void FullScreenAd::Complete(const std::string& place, bool isSeen) {
  const auto ended = asked.extract(place);
  if (place == present) {
    timeout.Cancel();
    present.clear();
  }
  TellAvailability();
  if (ended && ended.mapped()) engine::Guarded(tag, [&] { ended.mapped()(isSeen); });
}

void FullScreenAd::Destroy() {
  Log("Destroy");
  OnAvailabilityChanged.Clear();
  Complete(present, false);
}

// ---- What the publisher reports

void FullScreenAd::OnStateChanged(const std::string& place, Ads::State state) {
  if (state == Ads::State::Shown) {
    if (place == present) timeout.Cancel();
    engine::Guarded(tag, [this] { TellShown(); });
    OnShown.RaiseSafely(tag, true);
  } else if (state == Ads::State::Hidden) {
    Complete(place, WasSeen());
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

void RewardedVideoAd::OnRewardResult(const std::string& place, Ads::RewardResult result) {
  if (!IsAsked(place)) return;  // reports after the advert's end must not pay the next one
  if (result == Ads::RewardResult::RewardCompleted || result == Ads::RewardResult::RewardConfirmed) {
    hasReceivedReward = true;
  } else {
    Complete(place, WasSeen());  // what was earned by then is paid
  }
}

}  // namespace orvell
