#pragma once
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/data/Record.h"

// A kind of enemy as designers define it.
struct EnemyDataSO {
  std::string nameStr;
  engine::AssetRef assetReference;                                             // its template
  engine::Map<int, int> stagePaletteOverrides = engine::Map<int, int>::New();  // both numbers count from 1
  engine::AssetRef minionSo;                                                   // another such asset

  int GetPaletteId(int stageId) const { return stagePaletteOverrides.Get(stageId + 1, 1) - 1; }

  RECORD(EnemyDataSO, nameStr, assetReference, stagePaletteOverrides, minionSo)
};
