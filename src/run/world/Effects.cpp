#include "run/world/Effects.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "player/config/GameSettings.h"
#include "run/world/PoolManager.h"

namespace Effects {

void Show(const engine::AssetRef& look, engine::Vec3 place) {
  if (look.IsValid()) (*PoolManager::instance)->Instantiate(look, place, nullptr, {1, 0, 0, 0})->SetActive(true);
}

void ShowNamed(const std::string& name, engine::Vec3 place) {
  const engine::AssetRef* look = SaveLoadManager::Refs().ingameAssetRefs.visualRefs.Find(name);
  if (look) Show(*look, place);
}

}  // namespace Effects
