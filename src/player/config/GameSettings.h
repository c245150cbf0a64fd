#pragma once
#include <memory>

#include "engine/core/Task.h"
#include "player/config/IngameAssetRefs.h"
#include "player/heroes/HeroSettings.h"
#include "player/items/ItemSettings.h"
#include "player/progress/TalentsData.h"

// What designers set for the whole game. Heroes and items have files of their own, which belong to it.
struct GameSettings {
  HeroSettings heroSettings;
  ItemSettings itemSettings;
  IngameAssetRefs ingameAssetRefs;
  engine::List<engine::AssetRef> stageDataRefs;  // a StageData for each stage
  engine::List<MajorTalent> majorTalents;        // in the order of their groups

  int GetStageCount() const { return stageDataRefs.Count(); }

  static engine::Task<std::shared_ptr<const GameSettings>> Load();
  static std::shared_ptr<const GameSettings> LoadShipped();

  RECORD(GameSettings, ingameAssetRefs, stageDataRefs, majorTalents)
};
