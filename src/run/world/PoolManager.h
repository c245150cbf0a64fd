#pragma once
#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Map.h"
#include "engine/core/Static.h"
#include "run/world/Pool.h"

struct EnemyDataSO;

// All pools of a scene, by asset. An object from a pool is named by the pool's key, which it needs to return: never
// rename it. The pools end with the scene.
class PoolManager final : public engine::Component {
 public:
  static engine::Static<engine::Ref<PoolManager>> instance;  // that of the present scene

  // Makes the pool at its first use. With `ignorePool` the object is a copy that stands where the template does, and
  // must be returned with `ignorePool`, too. `action` gets the object before the awaiting caller does.
  engine::Task<engine::Ref<engine::SceneObject>> InstantiateAsync(
      engine::AssetRef reference, engine::Vec3 pos, engine::Ref<engine::SceneObject> parent, engine::Quat rotation,
      bool ignorePool = false, std::function<void(engine::SceneObject*)> action = nullptr);
  // Doesn't wait: throws if the pool doesn't exist or hasn't loaded yet.
  engine::SceneObject* Instantiate(const engine::AssetRef& reference, engine::Vec3 pos, engine::SceneObject* parent,
                                   engine::Quat rotation);
  void DestroyObject(engine::SceneObject* object, bool ignorePool);  // returns it to its pool; does nothing for null

  // Await these before you take anything from the pools. They throw if an asset can't be loaded; you may try again.
  engine::Task<> InitializeAddressable(engine::AssetRef assetReference, bool isEnemy, int paletteId);
  engine::Task<> InitializeEnemyPool(std::shared_ptr<const EnemyDataSO> enemyData);  // also for the enemy's minions
  bool Has(const engine::AssetRef& reference) const { return Find(reference.Path()) != nullptr; }

  const engine::Map<std::string, std::shared_ptr<Pool>>& Pools() const { return poolDict; }

  void ActivateAll();  // affects only instances that aren't in use
  void DeactivateAll();

  void Awake() override { instance = this; }

 private:
  std::shared_ptr<Pool> Find(const std::string& key) const;
  engine::Task<> Make(std::shared_ptr<Pool> pool, engine::AssetRef reference, bool isEnemy, int paletteId);
  engine::Map<std::string, std::shared_ptr<Pool>> poolDict = engine::Map<std::string, std::shared_ptr<Pool>>::New();
};

// Returns an effect to its pool when its particles have ended.
class PooledParticleDestroyer final : public engine::Component {
 public:
  void Awake() override;

 private:
  void OnStopped();
};
