#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/world/Animator.h"
#include "engine/world/Renderer.h"

class GameEntity;

// A weapon in a hero's hand. It stands on its holder, which is shown with the weapon.
class Weapon final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> spellSource;  // where the hero's spells begin
  engine::AssetRef animatorController;           // how the hero moves with it
  engine::List<engine::Ref<engine::SceneObject>> additionalObjects;
  engine::List<engine::Ref<engine::Renderer>> renderers;
  std::shared_ptr<const engine::Material> baseMaterial;

  void ToggleActive(bool active);
  void ToggleShadowEffect(bool on, const std::shared_ptr<const engine::Material>& shadowMaterial);

  RECORD(Weapon, (spellSource, engine::Optional()), animatorController, (additionalObjects, engine::Optional()),
         (renderers, engine::Optional()), baseMaterial)
};

// What a run needs to know of a hero's looks. It stands on the top object of his template.
class HeroController final : public engine::Component {
 public:
  engine::List<engine::Ref<Weapon>> weapons;         // without a weapon, then by its archetype
  engine::Ref<engine::SceneObject> rotatorObject;    // turns to where he goes
  engine::Ref<engine::SceneObject> anglerTransform;  // leans back a little, so that he is seen from above
  engine::Ref<engine::SceneObject> head;
  engine::AssetRef physicsObjectRef;
  // How he looks while he is overcharged.
  std::shared_ptr<const engine::Material> shadowMaterial;
  engine::List<engine::Ref<engine::SceneObject>> shadowFormObjects;
  engine::List<engine::Ref<engine::Renderer>> renderers;

  engine::Ref<engine::Animator> animator;
  bool hasMount = false;
  engine::Ref<engine::Animator> mountAnimator;

  void Initialize(int weaponIndex, GameEntity& player);
  void ShowWeapon(const engine::AssetRef& picture);  // the one in his hand, in its quality
  void ToggleShadowEffect(bool on);
  void UpdatePlayerAngler(bool dead);

 private:
  Weapon* Find(int index) const { return index < weapons.Count() ? weapons[index].Get() : nullptr; }
  int _weaponIndex = 0;
  std::vector<engine::Materials> ownMaterials;  // of the renderers

  RECORD(HeroController, weapons, rotatorObject, anglerTransform, head, physicsObjectRef, shadowMaterial,
         (shadowFormObjects, engine::Optional()), (renderers, engine::Optional()), (animator, engine::Optional()),
         hasMount, (mountAnimator, engine::Optional()))
};
