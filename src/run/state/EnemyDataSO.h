#pragma once
#include <memory>

#include "run/state/EnemyData.h"

// A kind of enemy as designers define it.
struct EnemyDataSO : EnemyValues {
  int stage = 0, boss = 0;                                                     // for designers
  engine::AssetRef assetReference;                                             // its template
  engine::Map<int, int> stagePaletteOverrides = engine::Map<int, int>::New();  // both numbers count from 1
  engine::AssetRef minionSo;                                                   // another such asset
  float worth = 1;  // how many times as much one costs a skilled player as its baseDamage says: ./bench worth

  std::shared_ptr<EnemyData> GetData() const;  // always the same one
  int GetPaletteId(int stageId) const { return stagePaletteOverrides.Get(stageId + 1, 1) - 1; }

 private:
  mutable std::shared_ptr<EnemyData> enemyData;

  RECORD_OF(EnemyDataSO, EnemyValues, stage, boss, assetReference, stagePaletteOverrides, minionSo, worth)
};
