#include "partners/analytics/OrvellAnalytics.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkData.h"
#include "base/settings/OrvellLog.h"
#include "engine/data/Date.h"
#include "engine/data/Preferences.h"

namespace orvell {

namespace {

void Log(const std::string& message) { OrvellLog::Log("OrvellAnalytics", message); }

}  // namespace

void OrvellAnalytics::Init() {
  if (OrvellFrameworkData::IsNewUser()) {
    engine::Preferences::SetText(OrvellFrameworkData::kFirstOpenTime,
                                 std::to_string(engine::DateTime::UtcNow().ToUnixSeconds()));
  }
}

void OrvellAnalytics::TrackLogProgress(const std::string& progress, int status) {
  OrvellFramework::TrackEvent("log_progress", {{"progress_name", progress}, {"progress_status", status}});
}

void OrvellAnalytics::TrackCrash(const std::string& what) { OrvellLog::LogE("OrvellAnalytics", what); }

void OrvellAnalytics::SetCurrentScene(const std::string& scene) {
  OrvellFramework::TrackEvent("screen_changed", {{"screen_name", scene}});
}

void OrvellAnalytics::SetUserProperty(const std::string& property, const engine::Json& value, bool refreshCatalog) {
  Log("Setting User Property : " + property + "  *****  " + (value.IsText() ? value.AsText() : value.ToText()));
  if (refreshCatalog) OrvellFramework::RefreshCatalog();
}

void OrvellAnalytics::SetUserProperties(const engine::Json::Object& userProperties, bool refreshCatalog) {
  Log("Setting User Properties : " + engine::Json(userProperties).ToText());
  if (refreshCatalog) OrvellFramework::RefreshCatalog();
}

void OrvellAnalytics::ABTestStartBrennet(const std::string& abTestKey, const std::string& abTestVariant) {
  Log("User Has AB Test Started: Key:" + abTestKey + "  Value: " + abTestVariant);
  OrvellFramework::TrackEvent("ABTestStartBrennet", {{"ab_test_key", abTestKey}, {"ab_test_variant", abTestVariant}});
}

void OrvellAnalytics::ABTestFinishBrennet(const std::string& abTestKey, const std::string& abTestVariant) {
  Log("User Has AB Test Finished: Key:" + abTestKey + "  Value: " + abTestVariant);
  OrvellFramework::TrackEvent("ABTestFinishBrennet", {{"ab_test_key", abTestKey}, {"ab_test_variant", abTestVariant}});
}

}  // namespace orvell

// ---- What game code tells

using orvell::OrvellAnalytics;
using orvell::OrvellFramework;

void OrvellFramework::SetUserProperty(const std::string& key, const engine::Json& value, bool refreshCatalog) {
  OrvellAnalytics::SetUserProperty(key, value, refreshCatalog);
}
void OrvellFramework::SetUserProperties(const Parameters& properties, bool refreshCatalog) {
  OrvellAnalytics::SetUserProperties(properties, refreshCatalog);
}
void OrvellFramework::TrackLogProgress(const std::string& progress, int status) {
  OrvellAnalytics::TrackLogProgress(progress, status);
}
void OrvellFramework::TrackCrash(const std::string& what) { OrvellAnalytics::TrackCrash(what); }
void OrvellFramework::SetCurrentScene(const std::string& scene) { OrvellAnalytics::SetCurrentScene(scene); }
