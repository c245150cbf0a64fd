#include "player/heroes/HeroSettings.h"

#include "base/content/CustomResourceManager.h"
#include "engine/content/Assets.h"

ASSET(HeroSettings);
ASSET(HeroData);
ASSET(UltiData);

engine::Task<std::shared_ptr<const HeroData>> HeroSettings::GetHeroData(HeroType type) const {
  const engine::AssetRef* reference = availableHeroDataRefs.Find(type);
  if (!reference) co_return std::make_shared<HeroData>(startingHeroData);
  co_return co_await CustomResourceManager::LoadAssetAsync<HeroData>(*reference);
}
