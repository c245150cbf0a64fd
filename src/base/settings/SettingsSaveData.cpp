#include "base/settings/SettingsSaveData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/sounds/SfxManager.h"
#include "engine/data/Preferences.h"
#include "engine/device/Device.h"

using engine::Event;

SAVABLE(SettingsSaveData);

namespace {

constexpr int kChoices = 3;

void Toggle(bool& value, bool to, const Event<bool>& event, void (*mute)(bool)) {
  if (value == to) return;
  event.RaiseSafely("SettingsSaveData", to);
  value = to;
  mute(to);
}

}  // namespace

void SettingsSaveData::ToggleSound(bool mute) {
  Toggle(soundMuted, mute, *OnToggleSound, SfxManager::MuteSfx);
  SetDirty();
}
void SettingsSaveData::ToggleMusic(bool mute) {
  Toggle(musicMuted, mute, *OnToggleMusic, SfxManager::MuteMusic);
  SetDirty();
}

void SettingsSaveData::ToggleGraphics() {
  graphics = (graphics + 1) % kChoices;
  SetDirty();
}

void SettingsSaveData::ToggleSorting() {
  sorting = (sorting + 1) % kChoices;
  SetDirty();
}

void SettingsSaveData::OnFirstLoad() { musicMuted = orvell::OrvellFramework::Settings().musicEnabledDefault; }

void SettingsSaveData::OnEveryLoad() {
  Savable::OnEveryLoad();
  for (int* choice : {&graphics, &sorting}) *choice = std::clamp(*choice, 0, kChoices - 1);  // a save may hold any
  if (lastSavedQualitySettings == -1) lastSavedQualitySettings = engine::Device::Quality();
  SfxManager::HandleMute();
}

// Stored in the preferences, too: HandleMute needs them before the records are loaded.
void SettingsSaveData::OnPreSave() {
  engine::Preferences::SetInt("musicMuted", musicMuted);
  engine::Preferences::SetInt("soundMuted", soundMuted);
}
