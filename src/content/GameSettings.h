#pragma once
#include <memory>

#include "content/IngameAssetRefs.h"
#include "data/heroes/HeroSettings.h"
#include "data/items/ItemSettings.h"
#include "engine/core/Task.h"

// What designers set for the whole game. Heroes and items have files of their own, which belong to it.
struct GameSettings {
  HeroSettings heroSettings;
  ItemSettings itemSettings;
  IngameAssetRefs ingameAssetRefs;
  engine::List<engine::AssetRef> stageDataRefs;  // a StageData for each stage

  int GetStageCount() const { return stageDataRefs.Count(); }

  static engine::Task<std::shared_ptr<const GameSettings>> Load();
  static std::shared_ptr<const GameSettings> LoadShipped();

  RECORD(GameSettings, ingameAssetRefs, stageDataRefs)
};
