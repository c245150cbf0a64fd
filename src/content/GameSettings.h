#pragma once
#include "content/IngameAssetRefs.h"
#include "data/heroes/HeroSettings.h"
#include "data/items/ItemSettings.h"

// What designers set for the whole game.
struct GameSettings {
  HeroSettings heroSettings;
  ItemSettings itemSettings;
  IngameAssetRefs ingameAssetRefs;
  RECORD(GameSettings, heroSettings, itemSettings, ingameAssetRefs)
};
