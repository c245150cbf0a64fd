#pragma once
#include "content/IngameAssetRefs.h"

// What designers set for the whole game.
struct GameSettings {
  IngameAssetRefs ingameAssetRefs;
  RECORD(GameSettings, ingameAssetRefs)
};
