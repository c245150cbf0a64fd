#include "base/settings/HapticManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"

void HapticManager::PlayHapticPreset(engine::HapticPreset presetType) {
  const auto* settings = SaveLoadManager::GetSavable<SettingsSaveData>();  // none before the records are loaded
  if (settings && !settings->hapticDisabled) engine::Haptics::Play(presetType);
}
