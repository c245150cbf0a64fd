#include "app/ApplicationManager.h"

#include <malloc.h>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Log.h"
#include "engine/data/Preferences.h"
#include "partners/ads/AdManager.h"

using namespace engine;

namespace {

constexpr const char* kLogType = "v1Orvell.ApplicationManager..ActiveLogType";

void OnLowMemory() {
  Log::Info("ApplicationManager : Low memory warning!");
  ApplicationManager::CollectGarbage(false, false);
}

}  // namespace

void ApplicationManager::Install() {
  App::OnLowMemory().At(0).Remove(&OnLowMemory);
  App::OnLowMemory().At(0).Add(&OnLowMemory);
}

void ApplicationManager::CollectGarbage(bool enableUnloadUnusedAssetOverride, bool enableGarbageCollectionOverride) {
  const auto& settings = orvell::OrvellFramework::Settings();
  if (settings.enableUnloadUnusedAsset || enableUnloadUnusedAssetOverride) {
    Assets::LetTemplatesGo();  // all other assets are freed with their last user
    Log::Info("ApplicationManager : Unused assets unloaded");
  }
  if (settings.enableGarbageCollection || enableGarbageCollectionOverride) {
    malloc_trim(0);  // gives back what was freed
    Log::Info("ApplicationManager : Garbage collection started");
  }
}

void AdManager::TidyMemory() { ApplicationManager::CollectGarbage(true, false); }

LogType ApplicationManager::ActiveLogType() {
  return static_cast<LogType>(Preferences::GetInt(kLogType, static_cast<int>(LogType::Log)));
}

void ApplicationManager::SetActiveLogType(LogType value) {
  Log::SetFilter(static_cast<Log::Level>(value));
  Preferences::SetInt(kLogType, static_cast<int>(value));
}
