#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/world/Animator.h"
#include "engine/world/Renderer.h"

class GameEntity;

// A weapon in the hero's hand. The component sits on the object that holds the weapon, and both are shown together.
class Weapon final : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> spellSource;  // where the hero's spells begin
  engine::AssetRef animatorController;           // how the hero moves with this weapon
  engine::List<engine::Ref<engine::SceneObject>> additionalObjects;
  engine::List<engine::Ref<engine::Renderer>> renderers;
  std::shared_ptr<const engine::Material> baseMaterial;

  void ToggleActive(bool active);
  void ToggleShadowEffect(bool on, const std::shared_ptr<const engine::Material>& shadowMaterial);

  RECORD(Weapon, (spellSource, engine::Optional()), animatorController, (additionalObjects, engine::Optional()),
         (renderers, engine::Optional()), baseMaterial)
};

// What a run needs to know about the hero's looks. The component sits on the top object of his template.
class HeroController final : public engine::Component {
 public:
  engine::List<engine::Ref<Weapon>> weapons;         // the first is empty, the others follow the weapon's archetype
  engine::Ref<engine::SceneObject> rotatorObject;    // turns to where the hero walks
  engine::Ref<engine::SceneObject> anglerTransform;  // leans back a little, so that the hero is seen from above
  engine::Ref<engine::SceneObject> head;
  engine::AssetRef physicsObjectRef;
  // The hero is drawn with this while he is overcharged.
  std::shared_ptr<const engine::Material> shadowMaterial;
  engine::List<engine::Ref<engine::SceneObject>> shadowFormObjects;
  engine::List<engine::Ref<engine::Renderer>> renderers;

  engine::Ref<engine::Animator> animator;
  bool hasMount = false;
  engine::Ref<engine::Animator> mountAnimator;

  void Initialize(int weaponIndex, GameEntity& player);
  void ShowWeapon(const engine::AssetRef& picture);  // the hero's own weapon, in the picture of its rarity
  void ToggleShadowEffect(bool on);
  void UpdatePlayerAngler(bool dead);

 private:
  Weapon* Find(int index) const { return index < weapons.Count() ? weapons[index].Get() : nullptr; }
  int weaponIndex = 0;
  std::vector<engine::Materials> ownMaterials;  // what the renderers had before an overcharge

  RECORD(HeroController, weapons, rotatorObject, anglerTransform, head, physicsObjectRef, shadowMaterial,
         (shadowFormObjects, engine::Optional()), (renderers, engine::Optional()), (animator, engine::Optional()),
         hasMount, (mountAnimator, engine::Optional()))
};
