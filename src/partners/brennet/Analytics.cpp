#include "partners/brennet/Analytics.h"

#include "engine/core/Error.h"
#include "engine/core/Static.h"
#include "engine/device/Device.h"
#include "partners/analytics/EventFile.h"

using engine::Device;

namespace brennet {

namespace {
engine::Static<bool> isRunning{false};
}

Analytics::Analytics() {
  if (*isRunning) {
    throw engine::Error(
        "Running multiple Brennet.Analytics instances is not allowed. Dispose() the previous one first!");
  }
  isRunning = true;
  Log("sdk_system_info", {{"APP_VERSION", Device::Version()}, {"memory", Device::MemoryMegabytes()}});
}

Analytics::~Analytics() { isRunning = false; }

void Analytics::Log(const std::string& eventName, const engine::Json::Object& parameters) {
  EventFile::Write("publisher", "event", eventName, {}, parameters);
}

void Analytics::LogPostInstallEvent(const std::string& eventName) { Log("attribution_info", {{"event", eventName}}); }

}  // namespace brennet
