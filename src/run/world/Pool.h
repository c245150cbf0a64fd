#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/content/Template.h"
#include "engine/core/Ref.h"
#include "engine/core/Task.h"
#include "engine/world/Picture.h"

// The reusable instances of one template. Idle ones are inactive and wait below a holder; the one given back last goes
// out first. Giving back ends an instance for all who still know it (SceneObject::Renew). Awake and Start run once in
// its whole life: what must happen at each use belongs into OnEnable or into the taker's own call.
class Pool final : public std::enable_shared_from_this<Pool> {
 public:
  // Effects take the colour of the stage that the player has reached.
  void Initialize(const engine::Template& asset, engine::SceneObject* mainTransform);
  // Loads the asset first. Enemies take the palette, effects its colour; who is no enemy has palette 0.
  engine::Task<> InitializeAddressable(engine::AssetRef assetReference, engine::Ref<engine::SceneObject> mainTransform,
                                       bool isEnemy, int paletteId);

  // Inactive: the caller sets it up and activates it. Its scale and where its parts stand are the template's, whatever
  // was done to them before.
  engine::SceneObject* Instantiate(engine::Vec3 pos, engine::SceneObject* parent, engine::Quat rotation);
  engine::SceneObject* Copy(engine::SceneObject* parent = nullptr) const;  // outside the pool
  void DeactivateObject(engine::SceneObject* object);                      // harmless when it is back already

  void ActivateAll() { SetAllActive(true); }
  void DeactivateAll() { SetAllActive(false); }
  int Outside() const { return outside; }                       // handed out and not yet given back
  int Idle() const;                                             // all that wait below the holder
  engine::SceneObject* Prefab() const { return prefab.get(); }  // null until its asset is there

  static float BreadthInCrowd(int number);  // how broad somebody is, for the usual one

  engine::Task<> creation;  // await it before taking anything; empty when there was nothing to wait for

 private:
  void TakePrefab(const engine::Template& asset, engine::SceneObject* mainTransform);
  void TintEffects(int color);
  void MakeSomebody(engine::SceneObject& object);
  void SetAllActive(bool value);

  std::shared_ptr<engine::SceneObject> prefab;
  std::vector<std::shared_ptr<const void>> controllers;  // of its animators, which ask for them as they awake
  engine::Ref<engine::SceneObject> deactiveTransform;
  engine::FreeListVector<engine::Ref<engine::SceneObject>> deactiveObjects;
  engine::List<engine::AssetRef> people;          // pictures of a crowd
  std::vector<engine::List<engine::Part>> parts;  // wings and tails of theirs, one list for each size and height
  int made = 0, outside = 0;
};
