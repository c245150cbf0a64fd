#include "ui/Blow.h"

#include "base/settings/HapticManager.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Rect.h"

using engine::HapticPreset;

namespace {

struct Strength {
  float units, seconds;
};

Strength StrengthOf(HapticPreset how) {
  if (how == HapticPreset::HeavyImpact) return {14, 0.25f};
  if (how == HapticPreset::MediumImpact) return {8, 0.15f};
  return {4, 0.1f};
}

// Enlarges a shaken screen, so that nothing is seen beyond its edge.
void HideEdge(engine::SceneObject& shaken, const Strength& strength) {
  constexpr float kScreen = 1080;  // width of the screen in units: what is narrower needn't be enlarged
  const engine::Rect* rect = shaken.Get<engine::Rect>();
  if (!rect || rect->Size().x < kScreen) return;
  const float scale = 1 + 2.5f * strength.units / rect->Size().x;
  shaken.SetLocalScale({scale, scale, 1});
  engine::Tweens::Scale(&shaken, 1, strength.seconds).Eased(engine::Ease::InQuad).Unscaled();
}

}  // namespace

void Blow::Strike(engine::SceneObject& shaken, HapticPreset how) {
  HapticManager::PlayHapticPreset(how);
  const Strength strength = StrengthOf(how);
  engine::Tweens::ShakePosition(&shaken, strength.seconds, {.strength = strength.units, .vibrato = 40}).Unscaled();
  HideEdge(shaken, strength);
}
