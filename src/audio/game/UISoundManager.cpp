#include "audio/game/UISoundManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/SceneObject.h"

COMPONENT(UISoundManager);

namespace {

engine::Static<engine::Ref<UISoundManager>> last;

bool IsMuted() {
  const auto* const settings = SaveLoadManager::GetSavable<SettingsSaveData>();
  return settings && settings->soundMuted;
}

}  // namespace

UISoundManager* UISoundManager::instance() { return *last; }

void UISoundManager::Awake() { *last = this; }

void UISoundManager::PlaySound(const Clip& clip) {
  if (!IsMuted()) sound->PlayOnce(clip);
}

void UISoundManager::PlaySoundOver(const Clip& clip) {
  if (IsMuted()) return;
  sound->clip = clip;
  sound->Play();
}

void UISoundManager::PlayButtonSound() { SfxManager::OnButtonPressed(ButtonSoundType::Select); }
