#include "base/graphics/OptimizationManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/App.h"
#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/device/Device.h"

using engine::Device;
using engine::Time;

COMPONENT(OptimizationManager);

namespace {

constexpr int kLow = 1, kHigh = 2;  // SettingsSaveData::graphics

int SavedLevel() { return Saved<SettingsSaveData>().lastSavedQualitySettings; }
bool CanIncreaseQuality() { return SavedLevel() < static_cast<int>(Device::QualityLevels().size()) - 1; }
bool CanDecreaseQuality() { return SavedLevel() > 0; }

}  // namespace

void OptimizationManager::Initialize() {
  fpsCounter = Get<FPSCounter>();
  startingFrameCount = Time::Frame();
  if (isOptimizationEnabled) {
    engine::App::SetTargetFrameRate(60);
    Device::SetQuality(SavedLevel());
    const int choice = Saved<SettingsSaveData>().graphics;
    if (choice == kHigh) {
      CanIncreaseQuality() ? IncreaseQualityLevel() : UpdateFramerate();
    } else if (choice == kLow) {
      CanDecreaseQuality() ? DecreaseQualityLevel() : UpdateFramerate();
    }
    isOptimizationEnabled = choice != kHigh && choice != kLow;
  }
  fpsCounter->SetEnabled(isOptimizationEnabled);
}

void OptimizationManager::ChangeQualityLevel(int by) {
  Device::SetQuality(Device::Quality() + by);
  auto& settings = Saved<SettingsSaveData>();
  settings.lastSavedQualitySettings = Device::Quality();
  settings.SetDirty();
  engine::Log::Info("Quality Level {}...", by > 0 ? "increased" : "decreased");
  engine::Log::Info("Current Quality Level: {}", Device::QualityLevels()[static_cast<size_t>(Device::Quality())]);
  UpdateFramerate();
}

void OptimizationManager::UpdateFramerate() const { engine::App::SetTargetFrameRate(Device::Quality() != 0 ? 60 : 30); }

void OptimizationManager::Update() {
  if (!isOptimizationEnabled || Time::Frame() - startingFrameCount <= framesToIgnoreAtStart) return;
  if (!std::exchange(isStartJudged, true)) IncreaseQualityAtStartIfPossible();
  HandleOptimization();
}

void OptimizationManager::IncreaseQualityAtStartIfPossible() {
  if (fpsCounter->AverageFPS > lowFPSThreshold && CanIncreaseQuality() && !*qualityIncreaseIsLocked) {
    IncreaseQualityLevel();
    frameWhenQualityUpdated = Time::Frame();
  } else {
    UpdateFramerate();
  }
}

void OptimizationManager::HandleOptimization() {
  const bool isTooSoon = Time::Frame() - frameWhenQualityUpdated < qualityUpdateInterval;
  if (isTooSoon || fpsCounter->AverageFPS > lowFPSThreshold || !CanDecreaseQuality()) return;
  DecreaseQualityLevel();
  frameWhenQualityUpdated = Time::Frame();
  qualityIncreaseIsLocked = true;
}
