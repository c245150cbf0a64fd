#include "base/settings/OrvellFramework.h"

#include <charconv>
#include <limits>

#include "base/settings/FrameworkServices.h"
#include "base/settings/OrvellFrameworkData.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/content/Assets.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/core/Static.h"
#include "engine/data/Numbers.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"

using engine::Services;

namespace orvell {

namespace {

constexpr const char* kTag = "OrvellFramework";

engine::Static<bool> ready{false};

template <class Call>
void Tell(Call call) {
  if (auto* receiver = Services::Find<EventReceiver>()) engine::Guarded("EventReceiver", [&] { call(*receiver); });
}

AdService* Ads() { return Services::Find<AdService>(); }

void TellAds(void (AdService::*what)()) {
  if (Ads()) engine::Guarded("AdService", [what] { (Ads()->*what)(); });
}

// Whether no advert can or need be shown. If so, `end` is called at once.
bool IsOver(bool isSkipped, const char* skipped, const OrvellFramework::AdvertEnd& end) {
  if (isSkipped) OrvellLog::Log(kTag, skipped);
  if (!isSkipped && Ads()) return false;
  if (end) end(isSkipped);
  return true;
}

INotificationService* Notifications() { return Services::Find<INotificationService>(); }

// Logs a scheduled notification and returns its id.
std::optional<int> Scheduled(const IGameNotification& notification) {
  engine::Guarded(kTag,
                  [&] { OrvellLog::Log(kTag, "Notification scheduled: " + engine::ToJson(notification).ToText()); });
  return notification.Id;
}

std::shared_ptr<IGameNotification> NewNotification(const std::string& title, const std::string& body) {
  const auto notification = Notifications() ? Notifications()->CreateNotification() : nullptr;
  if (!notification) return nullptr;
  notification->Title = title;
  notification->Body = body;
  notification->Group = "defaultId";
  notification->AutoClear = true;
  return notification;
}

}  // namespace

OrvellFrameworkSettings& OrvellFramework::Settings() {
  static engine::Static<OrvellFrameworkSettings> settings;
  return *settings;
}

void OrvellFramework::UseShippedSettings() {
  Settings() = *engine::Assets::Load<OrvellFrameworkSettings>("settings/framework");
}

bool OrvellFramework::IsReady() { return *ready; }
void OrvellFramework::SetReady(bool isReady) { ready = isReady; }

bool OrvellFramework::TryGetTimeAfterFirstOpen(engine::TimeSpan& elapsed) {
  const std::string seconds = engine::Preferences::GetText(OrvellFrameworkData::kFirstOpenTime);
  int64_t opened = 0;
  const auto [end, error] = std::from_chars(seconds.data(), seconds.data() + seconds.size(), opened);
  const bool isKnown = error == std::errc() && end == seconds.data() + seconds.size();
  elapsed = isKnown ? engine::DateTime::UtcNow() - engine::DateTime::FromUnixSeconds(opened) : engine::TimeSpan();
  return isKnown;
}

int OrvellFramework::GetDayIndexAfterFirstOpen() {
  engine::TimeSpan elapsed;
  return TryGetTimeAfterFirstOpen(elapsed) ? engine::FloorToInt(elapsed.TotalDays()) : -1;
}

// ---- Analytics

void OrvellFramework::TrackEvent(const std::string& eventName, Parameters parameters) {
  Tell([&](EventReceiver& receiver) { receiver.TrackEvent(eventName, engine::Json(std::move(parameters))); });
}
void OrvellFramework::TrackProgression(const std::string& eventName, const ProgressionEvent& progressionEvent) {
  Tell([&](EventReceiver& receiver) { receiver.TrackProgression(eventName, progressionEvent); });
}
void OrvellFramework::LogPostInstallEvent(const std::string& eventName) {
  Tell([&](EventReceiver& receiver) { receiver.LogPostInstallEvent(eventName); });
}
void OrvellFramework::OnGameStarted(int levelIndex, const std::string& levelId, StartType startType,
                                    const Parameters& extraParams) {
  TellAds(&AdService::OnGameStarted);
  Tell([&](EventReceiver& receiver) { receiver.OnGameStarted(levelIndex, levelId, startType, extraParams); });
}
void OrvellFramework::OnGameStarted(const GameEvent& gameEvent) {
  TellAds(&AdService::OnGameStarted);
  Tell([&](EventReceiver& receiver) { receiver.OnGameStarted(gameEvent); });
}
void OrvellFramework::OnGamePlayed(int levelIndex, const std::string& levelId, EndType endType,
                                   const Parameters& extraParams, bool canShowAd) {
  if (canShowAd) IncreaseInterstitialCounter();
  Tell([&](EventReceiver& receiver) { receiver.OnGamePlayed(levelIndex, levelId, endType, extraParams); });
}
void OrvellFramework::OnGamePlayed(const GameEvent& gameEvent, bool canShowAd) {
  if (canShowAd) IncreaseInterstitialCounter();
  Tell([&](EventReceiver& receiver) { receiver.OnGamePlayed(gameEvent); });
}
void OrvellFramework::SetCurrentLevelDetails(int levelIndex, const std::string& levelId) {
  Tell([&](EventReceiver& receiver) { receiver.SetLevelId(levelIndex, levelId); });
}
void OrvellFramework::SetUserProperty(const std::string& key, const engine::Json& value, bool refreshCatalog) {
  Tell([&](EventReceiver& receiver) { receiver.SetUserProperty(key, value, refreshCatalog); });
}
void OrvellFramework::SetUserProperties(const Parameters& properties, bool refreshCatalog) {
  Tell([&](EventReceiver& receiver) { receiver.SetUserProperties(properties, refreshCatalog); });
}
void OrvellFramework::TrackLogProgress(const std::string& progress, int status) {
  Tell([&](EventReceiver& receiver) { receiver.TrackLogProgress(progress, status); });
}
void OrvellFramework::TrackCrash(const std::string& what) {
  Tell([&](EventReceiver& receiver) { receiver.TrackCrash(what); });
}
void OrvellFramework::SetCurrentScene(const std::string& scene) {
  Tell([&](EventReceiver& receiver) { receiver.SetCurrentScene(scene); });
}

// ---- Adverts

bool OrvellFramework::HasRewardedVideo(const std::string& placement) {
  return Ads() && Ads()->HasRewardedVideo(placement);
}
void OrvellFramework::ShowRewardedVideo(const std::string& placement, AdvertEnd onComplete, const Parameters& extras) {
  if (IsOver(*IsRewardedSkipped, "Tester skipped rewarded video.", onComplete)) return;
  Ads()->ShowRewarded(placement, onComplete, extras);
}
bool OrvellFramework::HasInterstitial(const std::string& placement) {
  return Ads() && Ads()->HasInterstitial(placement);
}
bool OrvellFramework::CanShowInterstitial() { return Ads() && Ads()->CanShowInterstitial(""); }
void OrvellFramework::ShowInterstitial(const std::string& placement, AdvertEnd onComplete, AdvertBegin onStart,
                                       bool shouldCheckRating, const Parameters& extras) {
  if (IsOver(*IsInterstitialSkipped, "Tester skipped interstitial video.", onComplete)) return;
  Ads()->ShowInterstitial(placement, onComplete, onStart, shouldCheckRating, extras);
}
void OrvellFramework::ForceToShowInterstitial(AdvertEnd onComplete) {
  if (!IsOver(false, "", onComplete)) Ads()->ForceToShowInterstitial(onComplete);
}
void OrvellFramework::IncreaseInterstitialCounter() { TellAds(&AdService::IncreaseInterstitialCounter); }
bool OrvellFramework::HasPortfolio(const std::string& placement) { return Ads() && Ads()->HasPortfolio(placement); }
void OrvellFramework::ShowPortfolio(const std::string& placement, AdvertEnd onComplete, AdvertBegin onStart,
                                    const Parameters& extras) {
  if (!IsOver(false, "", onComplete)) Ads()->ShowPortfolio(placement, onComplete, onStart, extras);
}
void OrvellFramework::ShowBanner() {
  if (Ads()) Ads()->ShowBanner();
}
void OrvellFramework::HideBanner() {
  OnBannerFailed->RaiseSafely(kTag);
  if (Ads()) Ads()->HideBanner();
}
void OrvellFramework::StartAutoRefresh() {
  if (Ads()) Ads()->StartAutoRefresh();
}
void OrvellFramework::StopAutoRefresh() {
  if (Ads()) Ads()->StopAutoRefresh();
}
void OrvellFramework::DestroyAds() {
  if (Ads()) Ads()->DestroyAds();
}
int OrvellFramework::GetSecondsSinceLastAd() {
  return Ads() ? Ads()->GetSecondsSinceLastAd() : std::numeric_limits<int>::max();
}

// ---- Notifications and the rating

std::optional<int> OrvellFramework::SendNotification(const std::string& title, const std::string& body,
                                                     std::optional<engine::DateTime> deliveryTime) {
  const auto notification = NewNotification(title, body);
  if (!notification) return {};
  notification->DeliveryTime = deliveryTime;
  Notifications()->ScheduleNotification(notification);
  return Scheduled(*notification);
}
std::optional<int> OrvellFramework::SendNotification(const std::string& title, const std::string& body,
                                                     engine::TimeSpan afterTime) {
  const auto notification = NewNotification(title, body);
  if (!notification) return {};
  notification->AfterTime = afterTime;
  Notifications()->RegisterQueueNotification(notification);
  return Scheduled(*notification);
}
std::optional<int> OrvellFramework::SendNotification(const std::shared_ptr<IGameNotification>& notification) {
  if (!Notifications() || !notification) return {};
  if (notification->AfterTime) {
    Notifications()->RegisterQueueNotification(notification);
  } else if (notification->DeliveryTime) {
    Notifications()->ScheduleNotification(notification);
  }
  return Scheduled(*notification);
}
void OrvellFramework::CancelNotification(int notificationId) {
  if (Notifications()) Notifications()->CancelNotification(notificationId);
}
void OrvellFramework::CancelAllNotifications() {
  if (Notifications()) Notifications()->CancelAllNotifications();
}
engine::Task<bool> OrvellFramework::RequestAuthorization() {
  co_return Notifications() && co_await Notifications()->RequestAuthorization();
}

void OrvellFramework::ForceShowRating() {
  if (auto* rating = Services::Find<IRatingService>()) rating->ForceShow();
}
bool OrvellFramework::ReadyToShowRating(bool isPlayerHappy) {
  auto* rating = Services::Find<IRatingService>();
  return rating && rating->OnReadyToShowRating(isPlayerHappy);
}

}  // namespace orvell
