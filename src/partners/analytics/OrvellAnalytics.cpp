#include "partners/analytics/OrvellAnalytics.h"

#include <algorithm>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkData.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/App.h"
#include "engine/core/Services.h"
#include "engine/core/Time.h"
#include "engine/data/Preferences.h"
#include "engine/data/Text.h"
#include "engine/data/ToJson.h"
#include "engine/device/Device.h"
#include "partners/analytics/DayIndexTracker.h"
#include "partners/analytics/EventFile.h"

using engine::Device;
using engine::EnumName;
using engine::Json;
using engine::Services;

namespace orvell {

namespace {

constexpr const char *kTag = "OrvellAnalytics", *kTaker = "hub";
constexpr const char* kNothing = "null";  // as the services want to hear it

const char* InternetStatus() {
  switch (Device::GetReachability()) {
    case engine::Reachability::None:
      return "NotReachable";
    case engine::Reachability::Carrier:
      return "ReachableViaCarrierDataNetwork";
    case engine::Reachability::Local:
      break;
  }
  return "ReachableViaLocalAreaNetwork";
}

void CheckNames(const std::string& eventName, const Json::Object& parameters) {
  if (eventName.empty()) OrvellLog::LogE(kTag, "Event name can not be null or empty!");
  for (const auto& [key, value] : parameters) {
    if (key.empty() || value == Json("")) OrvellLog::LogE(kTag, "Event parameters can not be null or empty!");
  }
}

bool IsWhole(const GameEvent& event) {
  if (event.LevelId.empty()) OrvellLog::LogE(kTag, "gameEvent can not be null or empty!");
  return !event.LevelId.empty();
}

GameEvent LevelEvent(int levelIndex, const std::string& levelId, std::string type, const Json::Object& extraParams) {
  GameEvent event;
  event.LevelIndex = levelIndex;
  event.LevelId = levelId;
  event.Progression01 = "Level";
  event.Progression02 = levelId + "_" + std::to_string(levelIndex);
  event.ProgressionType = std::move(type);
  event.AddParams(extraParams, false);
  return event;
}

void TellAdvert(AdAction action, AdType type, const ImpressionData& data) {
  auto* hub = Services::Find<OrvellAnalytics>();
  if (!hub) return;
  EventFile::Write(kTaker, "advert", EnumName(action) + " " + EnumName(type), {}, {{"placement", data.Placement}});
  hub->design.TrackAdEvent(action, type, data.MediationType, data.Placement);
}

// Tells a property to all services but the publisher's, which takes many at once.
void TellProperty(MobileAppWrapper& mobileApp, const std::string& property, const Json& value) {
  const std::string text = ToValueText(value);
  EventFile::Write(kTaker, "property", property, value);
  mobileApp.analytics.SetUserProperty(property, text);
  mobileApp.crashes.SetCustomKey(property, text);
}

void TellTest(const char* event, const char* how, const Json::Object& test) {
  OrvellLog::Log(kTag, fmt::format("User Has AB Test {}: Key:{}  Value: {}", how, test[0].second.AsText(),
                                   test[1].second.AsText()));
  OrvellFramework::TrackEvent(event, test);
}

}  // namespace

// ---- Begin and end

void OrvellAnalytics::InstallBindings() {
  Remove();
  const auto hub = std::make_shared<OrvellAnalytics>();
  Services::Set(hub);
  if (!Services::Find<EventReceiver>()) Services::Set<EventReceiver>(hub);
  engine::App::OnTick().Add(hub.get(), &OrvellAnalytics::Tick);
  OrvellFramework::OnApplicationPaused->Add(hub.get(), &OrvellAnalytics::OnApplicationPaused);
}

void OrvellAnalytics::Remove() {
  EventReceiver* const hub = Services::Find<OrvellAnalytics>();
  if (hub && hub == Services::Find<EventReceiver>()) Services::Set<EventReceiver>(nullptr);
  Services::Set<OrvellAnalytics>(nullptr);
}

void OrvellAnalytics::Init(bool consent) {
  const bool isNew = OrvellFrameworkData::IsNewUser();
  if (isNew) {
    engine::Preferences::SetText(OrvellFrameworkData::kFirstOpenTime,
                                 std::to_string(engine::DateTime::UtcNow().ToUnixSeconds()));
  }
  design.Init(consent);
  TrackReachLevelEvents();
  canCount = true;
  SetUserProperty("isNewUser", isNew ? 1 : 0, false);
  SetUserProperty("dev_mode", false, false);
  SetUserProperty("custom_first_open_time", engine::Preferences::GetText(OrvellFrameworkData::kFirstOpenTime, "0"),
                  false);
  SetUserProperty("device_ram", Device::MemoryMegabytes(), false);
  SetUserProperty("idfa", kNothing, false);  // a desktop has no advertising id
  SetUserProperty("idfv", Device::Id(), false);
  CheckInternetStatusUserProperty();
  mobileApp->crashes.SetCustomKey("OrvellFrameworkAppVersion", Device::Version());
}

void OrvellAnalytics::SetConsent(bool consent) {
  design.SetConsent(consent);
  mobileApp->analytics.SetConsent(consent);
}

void OrvellAnalytics::TrackReachLevelEvents() {
  for (const ReachDayEvent& each : DayIndexTracker::Initialize()) {
    TrackEvent("reach_day_" + std::to_string(each.dayIndex), Json::Object());
  }
}

void OrvellAnalytics::Tick() {
  for (CustomDuration& each : durations) each.duration += canCount ? engine::Time::Delta() : 0;
  ReportFaults();
}

// ---- Events

void OrvellAnalytics::TrackEvent(const std::string& eventName, const Json& parameters) {
  const Json::Object& all = parameters.AsObject();
  CheckNames(eventName, all);
  CheckInternetStatusUserProperty();
  EventFile::Write(kTaker, "event", eventName, {}, all);
  design.TrackDesignEvent(eventName, {}, all);
  mobileApp->analytics.LogAppEvent(eventName, all);
  publisher.TrackEvent(eventName, parameters);
  OrvellLog::Log(kTag, [&] { return "Tracking Regular Event : " + eventName + "  ***** " + parameters.ToText(); });
}

void OrvellAnalytics::TrackProgression(const std::string& eventName, const ProgressionEvent& event) {
  OrvellLog::Log(kTag, [&event] { return "# Progression # " + event.ToString(); });
  Json parameters = Json::Object{{"progression01", engine::ToLower(event.Progression01)},
                                 {"progression02", engine::ToLower(event.Progression02)},
                                 {"progression_value", engine::ToLower(event.ProgressionValue())}};
  for (auto& [key, value] : event.NonNumericEventParams()) parameters.Set(key, value);
  TrackEvent(eventName, parameters);
  design.TrackProgressEvent(event, event.Progression02);
}

void OrvellAnalytics::TrackLogProgress(const std::string& progress, int status) {
  const Json::Object parameters{{"progress_name", progress}, {"progress_status", status}};
  EventFile::Write(kTaker, "event", "log_progress", {}, parameters);
  design.TrackDesignEvent("log_progress", static_cast<float>(status), parameters);
  mobileApp->analytics.LogAppEvent("log_progress", parameters);
  publisher.TrackEvent("log_progress", parameters);
}

void OrvellAnalytics::LogPostInstallEvent(const std::string& eventName) {
  EventFile::Write(kTaker, "post-install", eventName);
  publisher.LogPostInstallEvent(eventName);
}

void OrvellAnalytics::SetCurrentScene(const std::string& scene) {
  const Json::Object parameters{{"screen_name", scene}};
  EventFile::Write(kTaker, "event", "screen_changed", {}, parameters);
  mobileApp->analytics.SetSceneView(scene);
  publisher.TrackEvent("screen_changed", parameters);
}

// ---- Levels

void OrvellAnalytics::OnGameStarted(int levelIndex, const std::string& levelId, StartType type,
                                    const Json::Object& extraParams) {
  OnGameStarted(LevelEvent(levelIndex, levelId, EnumName(type), extraParams));
}

void OrvellAnalytics::OnGameStarted(const GameEvent& event) {
  if (!IsWhole(event)) return;
  SetLevelId(event.LevelIndex, event.LevelId);
  for (const ReachLevelEvent& each : OrvellFramework::Settings().ReachLevelEvents) {
    if (each.levelIndex == event.LevelIndex) {
      TrackEvent("reach_level_" + std::to_string(event.LevelIndex), Json::Object());
    }
  }
  durations.push_back({event.LevelIndex, event.LevelId});
  TrackProgression("custom_level_start", event);
}

void OrvellAnalytics::OnGamePlayed(int levelIndex, const std::string& levelId, EndType type,
                                   const Json::Object& extraParams) {
  OnGamePlayed(LevelEvent(levelIndex, levelId, EnumName(type), extraParams));
}

void OrvellAnalytics::OnGamePlayed(const GameEvent& event) {
  if (!IsWhole(event)) return;
  GameEvent timed = event;
  const float duration = TakeDuration(event);
  if (timed.duration <= 0) timed.duration = duration;
  TrackProgression("custom_level_end", timed);
}

// Seconds of the latest try of that level; 0 for one that never began.
float OrvellAnalytics::TakeDuration(const GameEvent& event) {
  const auto found = std::find_if(durations.rbegin(), durations.rend(), [&event](const CustomDuration& each) {
    return each.levelIndex == event.LevelIndex && each.levelId == event.LevelId;
  });
  if (found == durations.rend()) return 0;
  const float duration = found->duration;
  durations.erase(std::next(found).base());
  return duration;
}

void OrvellAnalytics::SetLevelId(int levelIndex, const std::string& levelId) {
  mobileApp->crashes.SetLevelIdKey(levelId);
  mobileApp->crashes.SetLevelKey(std::to_string(levelIndex));
}

// ---- The player

void OrvellAnalytics::SetUserProperty(const std::string& property, const Json& value, bool refreshCatalog) {
  const Json known = value.IsNull() ? Json(kNothing) : value;
  TellProperty(*mobileApp, property, known);
  publisher.SetUserProperty(property, known, refreshCatalog);
  OrvellLog::Log(kTag, [&] { return "Setting User Property : " + property + "  *****  " + ToValueText(known); });
}

void OrvellAnalytics::SetUserProperties(const Json::Object& properties, bool refreshCatalog) {
  Json::Object known;
  for (const auto& [property, value] : properties) {
    if (property.empty() || value.IsNull()) continue;
    known.emplace_back(property, value);
    TellProperty(*mobileApp, property, value);
  }
  publisher.SetUserProperties(known, refreshCatalog);
  OrvellLog::Log(kTag, [&known] { return "Setting User Properties : " + Json(known).ToText(); });
}

// Once a frame is enough: each look asks the system.
void OrvellAnalytics::CheckInternetStatusUserProperty() {
  if (std::exchange(checkedInFrame, engine::Time::Frame()) == engine::Time::Frame()) return;
  const std::string status = InternetStatus();
  if (status == lastInternetStatus) return;
  SetUserProperty("internet_status", status, false);
  lastInternetStatus = status;
}

// ---- Faults

void OrvellAnalytics::TrackCrash(const std::string& what) {
  EventFile::Write(kTaker, "crash", what);
  mobileApp->crashes.LogException(what);
}

// What is logged as an error is reported without anybody's doing.
void OrvellAnalytics::ReportFaults() {
  for (const engine::Log::Line& each : engine::Log::TakeFaults()) mobileApp->crashes.LogException(each.text);
}

// ---- Adverts

void OrvellAnalytics::OnBrennetImpressionTracked(double revenue, const std::string& networkName,
                                                 const std::string& adUnit, const std::string& placement,
                                                 const std::string& placementName, const Extras& extras) {
  Extras parameters{
      {"ad_type", adUnit}, {"revenue", revenue}, {"networkName", networkName}, {"placement", placementName}};
  parameters.insert(parameters.end(), extras.begin(), extras.end());
  OrvellFramework::TrackEvent("custom_ad_impression", parameters);
  ImpressionData data;
  data.ADType = adUnit;
  data.Revenue = revenue;
  data.NetworkName = networkName;
  data.Placement = placementName;
  data.Extras = extras;
  OrvellFramework::OnImpressionTracked->RaiseSafely(kTag, data);
}

void OrvellAnalytics::OnPortfolioShown(const std::string& placement) {
  OrvellFramework::TrackEvent("portfolio_trigger", {{"placement", placement}});
}
void OrvellAnalytics::OnRewardedShown(const std::string& placement, const Extras& extras) {
  Extras parameters{{"placement", placement}};
  parameters.insert(parameters.end(), extras.begin(), extras.end());
  OrvellFramework::TrackEvent("rewarded_trigger", parameters);
}
void OrvellAnalytics::OnRewardedShown(const ImpressionData& data) {
  TellAdvert(AdAction::Show, AdType::RewardedVideo, data);
}
void OrvellAnalytics::OnRewardedClicked(const ImpressionData& data) {
  TellAdvert(AdAction::Clicked, AdType::RewardedVideo, data);
}
void OrvellAnalytics::OnInterstitialShown(const ImpressionData& data) {
  TellAdvert(AdAction::Show, AdType::Interstitial, data);
}
void OrvellAnalytics::OnInterstitialClicked(const ImpressionData& data) {
  TellAdvert(AdAction::Clicked, AdType::Interstitial, data);
}
void OrvellAnalytics::OnBannerShow(const ImpressionData& data) { TellAdvert(AdAction::Show, AdType::Banner, data); }
void OrvellAnalytics::OnBannerClick(const ImpressionData& data) { TellAdvert(AdAction::Clicked, AdType::Banner, data); }

// ---- Tests

void OrvellAnalytics::ABTestStart(const std::string& key, const std::string& value) {
  TellTest("ABTestStart", "Started", {{"key", key}, {"value", value}});
}
void OrvellAnalytics::ABTestFinish(const std::string& key, const std::string& value) {
  TellTest("ABTestFinish", "Finished", {{"key", key}, {"value", value}});
}
void OrvellAnalytics::ABTestStartBrennet(const std::string& abTestKey, const std::string& abTestVariant) {
  TellTest("ABTestStartBrennet", "Started", {{"ab_test_key", abTestKey}, {"ab_test_variant", abTestVariant}});
}
void OrvellAnalytics::ABTestFinishBrennet(const std::string& abTestKey, const std::string& abTestVariant) {
  TellTest("ABTestFinishBrennet", "Finished", {{"ab_test_key", abTestKey}, {"ab_test_variant", abTestVariant}});
}

}  // namespace orvell
