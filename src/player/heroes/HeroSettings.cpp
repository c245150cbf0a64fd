#include "player/heroes/HeroSettings.h"

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "engine/content/Assets.h"
#include "player/config/GameSettings.h"

ASSET(HeroSettings);
ASSET(HeroData);
ASSET(UltiData);

engine::Task<std::shared_ptr<const HeroData>> HeroSettings::GetHeroData(HeroType type) const {
  const engine::AssetRef* reference = availableHeroDataRefs.Find(type);
  if (!reference) co_return std::make_shared<HeroData>(startingHeroData);
  co_return co_await CustomResourceManager::LoadAssetAsync<HeroData>(*reference);
}

const RarityData& CustomResourceManager::LoadRarityData(HeroRarity rarity) {
  return SaveLoadManager::Refs().heroSettings.rarityDatas[static_cast<int>(rarity)];
}
