#include "player/config/GameSettings.h"

#include "base/content/CustomResourceManager.h"
#include "engine/content/Assets.h"

using engine::Assets;

ASSET(GameSettings);

namespace {

constexpr const char *kGame = "settings/game", *kHeroes = "heroes/HeroSettings", *kItems = "items/ItemSettings";

}  // namespace

engine::Task<std::shared_ptr<const GameSettings>> GameSettings::Load() {
  co_await Assets::LoadAsync<GameSettings>(kGame);
  co_await Assets::LoadAsync<HeroSettings>(kHeroes);
  co_await Assets::LoadAsync<ItemSettings>(kItems);
  co_return LoadShipped();
}

std::shared_ptr<const GameSettings> GameSettings::LoadShipped() {
  auto settings = std::make_shared<GameSettings>(*Assets::Load<GameSettings>(kGame));
  settings->heroSettings = *Assets::Load<HeroSettings>(kHeroes);
  settings->itemSettings = *Assets::Load<ItemSettings>(kItems);
  return settings;
}

engine::Task<std::shared_ptr<const StageData>> GameSettings::GetStageData(int stage) const {
  return CustomResourceManager::LoadAssetAsync<StageData>(stageDataRefs[stage]);
}
engine::Task<std::shared_ptr<const StageData>> GameSettings::GetTutorialStageData() const {
  return CustomResourceManager::LoadAssetAsync<StageData>(tutorialStageDataRef);
}
