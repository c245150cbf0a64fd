#include "base/settings/OrvellFramework.h"

#include <charconv>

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

using engine::Services;

namespace orvell {

namespace {

engine::Static<bool> ready{false};

template <class Call>
void Tell(Call call) {
  if (auto* receiver = Services::Find<EventReceiver>()) engine::Guarded("EventReceiver", [&] { call(*receiver); });
}

using Show = void (AdService::*)(const std::string&, OrvellFramework::AdvertEnd);
void ShowAdvert(Show show, const std::string& placement, const OrvellFramework::AdvertEnd& end, bool isSkipped,
                const char* skipped) {
  auto* ads = Services::Find<AdService>();
  if (isSkipped) OrvellLog::Log("OrvellFramework", skipped);
  if (ads && !isSkipped) {
    (ads->*show)(placement, end);
  } else if (end) {
    end(isSkipped);
  }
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

bool OrvellFramework::HasRewardedVideo(const std::string& placement) {
  auto* ads = Services::Find<AdService>();
  return ads && ads->HasRewardedVideo(placement);
}
void OrvellFramework::ShowRewardedVideo(const std::string& placement, AdvertEnd onComplete) {
  ShowAdvert(&AdService::ShowRewarded, placement, onComplete, *IsRewardedSkipped, "Tester skipped rewarded video.");
}
void OrvellFramework::ShowInterstitial(const std::string& placement, AdvertEnd onComplete) {
  ShowAdvert(&AdService::ShowInterstitial, placement, onComplete, *IsInterstitialSkipped,
             "Tester skipped interstitial video.");
}
bool OrvellFramework::HasInterstitial(const std::string& placement) {
  auto* ads = Services::Find<AdService>();
  return ads && ads->HasInterstitial(placement);
}
void OrvellFramework::ShowBanner() {
  if (auto* ads = Services::Find<AdService>()) ads->ShowBanner();
}
void OrvellFramework::HideBanner() {
  if (auto* ads = Services::Find<AdService>()) ads->HideBanner();
}

void OrvellFramework::TrackEvent(const std::string& eventName, engine::Json::Object parameters) {
  Tell([&](EventReceiver& receiver) { receiver.TrackEvent(eventName, engine::Json(std::move(parameters))); });
}
void OrvellFramework::LogPostInstallEvent(const std::string& eventName) {
  Tell([&](EventReceiver& receiver) { receiver.LogPostInstallEvent(eventName); });
}
void OrvellFramework::OnGameStarted(int levelIndex, const std::string& levelId, StartType startType) {
  if (auto* ads = Services::Find<AdService>()) ads->OnGameStarted();
  Tell([&](EventReceiver& receiver) { receiver.OnGameStarted(levelIndex, levelId, startType); });
}
void OrvellFramework::OnGamePlayed(int levelIndex, const std::string& levelId, EndType endType) {
  if (auto* ads = Services::Find<AdService>()) ads->IncreaseInterstitialCounter();
  Tell([&](EventReceiver& receiver) { receiver.OnGamePlayed(levelIndex, levelId, endType); });
}

}  // namespace orvell
