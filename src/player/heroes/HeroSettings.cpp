#include "player/heroes/HeroSettings.h"

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "player/config/GameSettings.h"

ASSET(HeroSettings);
ASSET(HeroData);
ASSET(UltiData);

namespace {

engine::Task<std::shared_ptr<const HeroData>> Load(engine::AssetRef reference) {
  co_return co_await CustomResourceManager::LoadAssetAsync<HeroData>(reference);
}

}  // namespace

engine::Task<std::shared_ptr<const HeroData>> HeroSettings::GetHeroData(HeroType type) const {
  if (const engine::AssetRef* reference = availableHeroDataRefs.Find(type)) return Load(*reference);
  engine::Completion<std::shared_ptr<const HeroData>> shipped;
  shipped.Set(std::make_shared<HeroData>(startingHeroData));
  return shipped;
}

const RarityData& CustomResourceManager::LoadRarityData(HeroRarity rarity) {
  return SaveLoadManager::Refs().heroSettings.rarityDatas[static_cast<int>(rarity)];
}
