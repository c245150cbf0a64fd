#pragma once
#include <functional>

#include "engine/core/Component.h"
#include "engine/core/Map.h"
#include "engine/core/Static.h"
#include "run/world/Pool.h"

struct EnemyDataSO;

// All pools of the scene, by asset. What it hands out bears its pool's key as its name, by which it finds back: never
// rename it. Everything goes away with the scene.
class PoolManager final : public engine::Component {
 public:
  static engine::Static<engine::Ref<PoolManager>> instance;  // of the scene

  // Makes the pool at its first use. With `ignorePool` it is a copy that stands where the template does and has to be
  // given back with `ignorePool` as well. `action` has the object before whoever waits.
  engine::Task<engine::Ref<engine::SceneObject>> InstantiateAsync(
      engine::AssetRef reference, engine::Vec3 pos, engine::Ref<engine::SceneObject> parent, engine::Quat rotation,
      bool ignorePool = false, std::function<void(engine::SceneObject*)> action = nullptr);
  // At once: throws when there is no such pool, or when it is still being made.
  engine::SceneObject* Instantiate(const engine::AssetRef& reference, engine::Vec3 pos, engine::SceneObject* parent,
                                   engine::Quat rotation);
  void DestroyObject(engine::SceneObject* object, bool ignorePool);  // harmless for one that is gone

  // Await these before taking anything from the pools. Who can't have the asset hears it, and may try again.
  engine::Task<> InitializeAddressable(engine::AssetRef assetReference, bool isEnemy, int paletteId);
  engine::Task<> InitializeEnemyPool(std::shared_ptr<const EnemyDataSO> enemyData);  // and those of its minions
  bool Has(const engine::AssetRef& reference) const { return Find(reference.Path()) != nullptr; }

  const engine::Map<std::string, std::shared_ptr<Pool>>& Pools() const { return poolDict; }

  void ActivateAll();  // the idle instances
  void DeactivateAll();

  void Awake() override { instance = this; }

 private:
  std::shared_ptr<Pool> Find(const std::string& key) const;
  engine::Task<> Make(std::shared_ptr<Pool> pool, engine::AssetRef reference, bool isEnemy, int paletteId);
  engine::Map<std::string, std::shared_ptr<Pool>> poolDict = engine::Map<std::string, std::shared_ptr<Pool>>::New();
};

// Gives a finished effect back to its pool.
class PooledParticleDestroyer final : public engine::Component {
 public:
  void Awake() override;

 private:
  void OnStopped();
};
