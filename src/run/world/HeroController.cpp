#include "run/world/HeroController.h"

#include <algorithm>

#include "ecs/Contexts.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Picture.h"

using engine::Materials;
using engine::Ref;
using engine::Renderer;
using engine::SceneObject;

COMPONENT(HeroController);
COMPONENT(Weapon);

namespace {

constexpr float kLean = 30;     // degrees that a living hero leans back
constexpr int kRiderLayer = 4;  // the animator's layer for a hero on a mount

}  // namespace

// ---- Weapon

void Weapon::ToggleActive(bool active) {
  Object().SetActive(active);
  for (const Ref<SceneObject>& each : additionalObjects) each->SetActive(active);
}

void Weapon::ToggleShadowEffect(bool on, const std::shared_ptr<const engine::Material>& shadowMaterial) {
  for (const Ref<Renderer>& each : renderers) each->SetMaterials({on ? shadowMaterial : baseMaterial});
}

// ---- Hero

void HeroController::Initialize(int weaponIndex, GameEntity& player) {
  this->weaponIndex = weaponIndex;
  for (int i = 0; i < weapons.Count(); i++) {
    if (weapons[i]) weapons[i]->ToggleActive(i == weaponIndex);
  }
  if (const Weapon* weapon = Find(weaponIndex)) {
    Contexts::sharedInstance().game.ReplaceSpellSource(weapon->spellSource);
    animator->SetController(weapon->animatorController);
    animator->SetLayerWeight(kRiderLayer, hasMount ? 1 : 0);
    player.AddAnimator(animator);
    if (mountAnimator) player.AddMountAnimator(mountAnimator);
    player.AddExtraRadius(0);
  }
  ownMaterials.clear();
  for (const Ref<Renderer>& each : renderers) ownMaterials.push_back(each->SharedMaterials());
}

void HeroController::ShowWeapon(const engine::AssetRef& picture) {
  if (const Weapon* weapon = Find(weaponIndex)) weapon->Need<engine::Picture>()->picture = picture;
}

void HeroController::ToggleShadowEffect(bool on) {
  for (const Ref<SceneObject>& each : shadowFormObjects) each->SetActive(on);
  for (size_t i = 0; i < ownMaterials.size(); i++) {
    const Materials shadow(std::max<size_t>(1, ownMaterials[i].size()), shadowMaterial);
    renderers[static_cast<int>(i)]->SetMaterials(on ? shadow : ownMaterials[i]);
  }
  if (Weapon* weapon = Find(weaponIndex)) weapon->ToggleShadowEffect(on, shadowMaterial);
}

void HeroController::UpdatePlayerAngler(bool dead) { anglerTransform->SetLocalEuler({dead ? 0 : kLean, 0, 0}); }
