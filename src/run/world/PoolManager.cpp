#include "run/world/PoolManager.h"

#include <set>

#include "base/content/CustomResourceManager.h"
#include "engine/core/Log.h"
#include "engine/world/Particles.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/RunKind.h"

using namespace engine;

COMPONENT(PoolManager);
COMPONENT(PooledParticleDestroyer);

Static<Ref<PoolManager>> PoolManager::instance;

namespace {

// Logs the name of an asset that has no pool.
Task<> TellName(AssetRef reference) {
  const auto asset = co_await CustomResourceManager::LoadAssetAsync<Template>(reference);
  Log::Error("Name of {} is {}.", reference.Path(), asset->Prototype().Name());
}

}  // namespace

std::shared_ptr<Pool> PoolManager::Find(const std::string& key) const {
  const std::shared_ptr<Pool>* found = poolDict.Find(key);
  return found ? *found : nullptr;
}

Task<Ref<SceneObject>> PoolManager::InstantiateAsync(AssetRef reference, Vec3 pos, Ref<SceneObject> parent,
                                                     Quat rotation, bool ignorePool,
                                                     std::function<void(SceneObject*)> action) {
  const std::string& key = reference.Path();
  const bool hasParent = parent;
  std::shared_ptr<const Template> asset;
  if (!Find(key)) asset = co_await CustomResourceManager::LoadAssetAsync<Template>(reference);
  std::shared_ptr<Pool> pool = Find(key);
  if (pool && pool->creation) co_await pool->creation;
  if (hasParent && (!parent || parent->IsDoomed())) throw Cancelled();  // without its parent nobody would return it
  if (!pool && !ignorePool) {
    pool = std::make_shared<Pool>();
    pool->Initialize(*asset, &Object());
    poolDict[key] = pool;
  }
  Ref<SceneObject> object = !ignorePool ? pool->Instantiate(pos, parent, rotation)
                            : pool      ? pool->Copy()
                                        : asset->Copy();
  object->SetName(key);
  if (action) action(object);
  co_return object;
}

SceneObject* PoolManager::Instantiate(const AssetRef& reference, Vec3 pos, SceneObject* parent, Quat rotation) {
  const std::shared_ptr<Pool> pool = Find(reference.Path());
  if (!pool) {
    TellName(reference);
    throw Error("No reference or no asset pool for " + reference.Path() + " created yet.");
  }
  SceneObject* object = pool->Instantiate(pos, parent, rotation);
  object->SetName(reference.Path());
  return object;
}

void PoolManager::DestroyObject(SceneObject* object, bool ignorePool) {
  if (!object) return;
  if (ignorePool) return object->Destroy();
  if (const std::shared_ptr<Pool> pool = Find(object->Name())) pool->DeactivateObject(object);
}

Task<> PoolManager::InitializeAddressable(AssetRef assetReference, bool isEnemy, int paletteId) {
  std::shared_ptr<Pool> pool = Find(assetReference.Path());
  if (!pool) {
    pool = poolDict[assetReference.Path()] = std::make_shared<Pool>();
    pool->creation = Make(pool, assetReference, isEnemy, paletteId);
  }
  if (pool->creation) co_await pool->creation;
}

Task<> PoolManager::Make(std::shared_ptr<Pool> pool, AssetRef reference, bool isEnemy, int paletteId) {
  struct Entry {  // removes the pool again if loading fails or is cancelled
    ~Entry() {
      if (!isMade) pools.Remove(key);
    }
    Map<std::string, std::shared_ptr<Pool>> pools;
    std::string key;
    bool isMade = false;
  } entry{poolDict, reference.Path()};
  co_await pool->InitializeAddressable(reference, &Object(), isEnemy, paletteId);
  entry.isMade = true;
}

Task<> PoolManager::InitializeEnemyPool(std::shared_ptr<const EnemyDataSO> enemyData) {
  if (Has(enemyData->assetReference)) Log::Error("Pool already exists: {}", enemyData->nameStr);
  std::set<std::string> minions;
  while (enemyData) {
    co_await InitializeAddressable(enemyData->assetReference, true, enemyData->GetPaletteId(RunKind::Current().stage));
    // The pool may exist already, but not those of the minions: after a failure, or if another kind has the same look.
    if (!enemyData->minionSo.IsValid() || !minions.insert(enemyData->minionSo.Path()).second) co_return;
    enemyData = co_await CustomResourceManager::LoadAssetAsync<EnemyDataSO>(enemyData->minionSo);
  }
}

void PoolManager::ActivateAll() {
  for (const auto& [key, pool] : poolDict) pool->ActivateAll();
}
void PoolManager::DeactivateAll() {
  for (const auto& [key, pool] : poolDict) pool->DeactivateAll();
}

void PooledParticleDestroyer::Awake() {
  if (auto* particles = Get<ParticleSystem>()) particles->onStopped.Add(this, &PooledParticleDestroyer::OnStopped);
}

void PooledParticleDestroyer::OnStopped() {
  if (*PoolManager::instance) (*PoolManager::instance)->DestroyObject(&Object(), false);
}
