#include "ui/Blow.h"

#include "base/settings/HapticManager.h"
#include "engine/core/Tweens.h"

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

}  // namespace

void Blow::Strike(engine::SceneObject& shaken, HapticPreset how) {
  HapticManager::PlayHapticPreset(how);
  const Strength strength = StrengthOf(how);
  engine::Tweens::ShakePosition(&shaken, strength.seconds, {.strength = strength.units, .vibrato = 40}).Unscaled();
}
