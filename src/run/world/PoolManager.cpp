#include "run/world/PoolManager.h"

#include "base/content/CustomResourceManager.h"
#include "engine/core/Log.h"
#include "engine/world/Particles.h"
#include "player/progress/StageProgressData.h"
#include "run/enemies/EnemyDataSO.h"

using namespace engine;

COMPONENT(PoolManager);
COMPONENT(PooledParticleDestroyer);

Static<Ref<PoolManager>> PoolManager::instance;

namespace {

// Says in the log which asset it was that had no pool.
Task<> TellName(AssetRef reference) {
  const auto asset = co_await CustomResourceManager::LoadAssetAsync<Template>(reference);
  Log::Error("Name of {} is {}.", reference.Path(), asset->Prototype().Name());
}

}  // namespace

Pool* PoolManager::Find(const std::string& key) const {
  const std::shared_ptr<Pool>* found = poolDict.Find(key);
  return found ? found->get() : nullptr;
}

Task<Ref<SceneObject>> PoolManager::InstantiateAsync(AssetRef reference, Vec3 pos, Ref<SceneObject> parent,
                                                     Quat rotation, bool ignorePool,
                                                     std::function<void(SceneObject*)> action) {
  const std::string& key = reference.Path();
  std::shared_ptr<Template> asset;
  if (!Find(key)) asset = co_await CustomResourceManager::LoadAssetAsync<Template>(reference);
  Ref<SceneObject> object;
  if (ignorePool) {
    object = Find(key) ? Find(key)->Copy() : asset->Copy();
  } else {
    if (!Find(key)) {
      const auto pool = std::make_shared<Pool>();
      pool->Initialize(*asset, &Object());
      poolDict[key] = pool;
    }
    object = Find(key)->Instantiate(pos, parent, rotation);
  }
  object->SetName(key);
  if (action) action(object);
  co_return object;
}

SceneObject* PoolManager::Instantiate(const AssetRef& reference, Vec3 pos, SceneObject* parent, Quat rotation) {
  Pool* pool = Find(reference.Path());
  if (!pool) {
    TellName(reference);
    throw Error("No reference or no asset pool for " + reference.Path() + " created yet.");
  }
  SceneObject* object = pool->Instantiate(pos, parent, rotation);
  object->SetName(reference.Path());
  return object;
}

void PoolManager::DestroyObject(SceneObject* object, bool ignorePool) {
  if (ignorePool) return object->Destroy();
  if (Pool* pool = Find(object->Name())) pool->DeactivateObject(object);
}

Task<> PoolManager::InitializeAddressable(AssetRef assetReference, bool isEnemy, int paletteId) {
  const std::string& key = assetReference.Path();
  if (Find(key)) co_return;
  const auto pool = std::make_shared<Pool>();
  poolDict[key] = pool;
  try {
    co_await pool->InitializeAddressable(assetReference, &Object(), isEnemy, paletteId);
  } catch (...) {
    poolDict.Remove(key);
    throw;
  }
}

Task<> PoolManager::InitializeEnemyPool(std::shared_ptr<EnemyDataSO> enemyData) {
  while (enemyData) {
    if (Find(enemyData->assetReference.Path())) {
      Log::Error("Pool already exists: {}", enemyData->nameStr);
      co_return;
    }
    co_await InitializeAddressable(enemyData->assetReference, true,
                                   enemyData->GetPaletteId(StageProgressData::CurrentStage()));
    if (!enemyData->minionSo.IsValid()) co_return;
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
