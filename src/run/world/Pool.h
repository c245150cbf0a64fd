#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/content/Template.h"
#include "engine/core/Ref.h"
#include "engine/core/Task.h"
#include "engine/world/Picture.h"

// The reusable instances of one template. Idle ones are inactive and wait below a holder; the one returned last is used
// first. Returning an instance ends it for all who still refer to it (SceneObject::Renew). `Awake` and `Start` run once
// in its life: what must happen at each use belongs into `OnEnable`, or to whoever takes it.
class Pool final : public std::enable_shared_from_this<Pool> {
 public:
  // Effects take the colour of the present stage.
  void Initialize(const engine::Template& asset, engine::SceneObject* mainTransform);
  // Loads the asset first. Enemies look like `paletteId`, effects have its colour. Pass 0 for anything but enemies.
  engine::Task<> InitializeAddressable(engine::AssetRef assetReference, engine::Ref<engine::SceneObject> mainTransform,
                                       bool isEnemy, int paletteId);

  // Returns an inactive instance: the caller sets it up and activates it. Its scale and parts are reset to those of the
  // template.
  engine::SceneObject* Instantiate(engine::Vec3 pos, engine::SceneObject* parent, engine::Quat rotation);
  engine::SceneObject* Copy(engine::SceneObject* parent = nullptr) const;  // a copy that never returns to the pool
  void DeactivateObject(engine::SceneObject* object);  // returns an instance; harmless when it is back already

  void ActivateAll() { SetAllActive(true); }
  void DeactivateAll() { SetAllActive(false); }
  int Outside() const { return outside; }                       // instances in use
  int Idle() const;                                             // instances that wait to be used
  engine::SceneObject* Prefab() const { return prefab.get(); }  // null until the asset has loaded

  static float BreadthInCrowd(int number);  // how broad an enemy is drawn, 1 being usual

  engine::Task<> creation;  // await it before you take anything; empty when nothing has to load

 private:
  void TakePrefab(const engine::Template& asset, engine::SceneObject* mainTransform);
  void TintEffects(int color);
  void MakeSomebody(engine::SceneObject& object);
  void SetAllActive(bool value);

  std::shared_ptr<engine::SceneObject> prefab;
  std::vector<std::shared_ptr<const void>> controllers;  // keeps the animators' controllers loaded
  engine::Ref<engine::SceneObject> deactiveTransform;
  engine::FreeListVector<engine::Ref<engine::SceneObject>> deactiveObjects;
  engine::List<engine::AssetRef> people;          // the pictures that a crowd of this kind mixes
  std::vector<engine::List<engine::Part>> parts;  // wings and tails, adjusted to each variation in size and height
  int made = 0, outside = 0;
};
