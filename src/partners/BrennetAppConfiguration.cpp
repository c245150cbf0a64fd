#include "partners/BrennetAppConfiguration.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Services.h"
#include "engine/data/Preferences.h"
#include "partners/BrennetSessionService.h"
#include "player/config/Configuration.h"

using namespace engine;

namespace orvell {

namespace {

constexpr const char *kTag = "BrennetAppConfiguration", *kCache = "BrennetAppConfiguration.Cache.save";
constexpr float kLimit = 8;

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }

// Sets all values or none: throws when one can't be used.
void SetValues(const std::string& text) {
  Log("Setting Values to OrvellFramework Settings.");
  OrvellFrameworkSettings changed = OrvellFramework::Settings();
  const Json values = Json::Parse(text);
  for (const auto& [key, value] : values.AsObject()) {
    OrvellFrameworkSettingsRemoteConfigExtension::SetConfigValueObject(changed, key, value);
  }
  CheckConfiguration(changed);
  OrvellFramework::Settings() = changed;
}

}  // namespace

Task<> BrennetAppConfiguration::Init() {
  if (!fetch || fetch.IsDone()) fetch = Fetch();
  co_await fetch;
}

Task<> BrennetAppConfiguration::Fetch() {
  CurrentAppConfigStatus = AppConfigStatus::None;
  appConfiguration = std::make_shared<brennet::AppConfiguration>();
  const double begin = Time::RealNow();
  try {
    co_await WithTimeout(FetchFromServer(), kLimit, &Time::UnscaledNow);
    Log(fmt::format("Fetch Duration: {}", Time::RealNow() - begin));
    co_return;
  } catch (const std::exception& e) {
    Log(fmt::format("Brennet AppConfiguration Fetch Exception. {}", e.what()));
  }
  GetFromLocal();
}

Task<> BrennetAppConfiguration::FetchFromServer() {
  const auto& session = Services::Find<BrennetSessionService>()->Session();
  if (!session || session->GetAccessToken().empty()) throw Error("Brennet access token is null!");
  const auto details = co_await appConfiguration->FetchDetailed();
  Log("Got Result From Server " + details.Configuration);
  SetValues(details.Configuration);
  Preferences::SetText(kCache, details.Configuration);
  CurrentAppConfigStatus = AppConfigStatus::Fetched;
  OnRulesFetched.RaiseSafely(kTag, details.ManageRules);
}

void BrennetAppConfiguration::GetFromLocal() {
  Log("Getting From Local Cache.");
  const std::string text = Preferences::GetText(kCache);
  if (text.empty()) return;
  Log("Local Cache Data." + text);
  try {
    SetValues(text);
    CurrentAppConfigStatus = AppConfigStatus::Cached;
  } catch (const std::exception& e) {  // a damaged configuration counts as none
    OrvellLog::LogW(kTag, std::string("SetValues Exception ") + e.what());
  }
}

void BrennetAppConfiguration::Dispose() {
  fetch.Cancel();
  if (appConfiguration) appConfiguration->Dispose();
  appConfiguration = nullptr;
}

}  // namespace orvell
