#pragma once
#include <memory>

#include "run/state/EnemyData.h"

// A kind of enemy as designers define it.
struct EnemyDataSO : EnemyValues {
  int stage = 0, boss = 0;          // where the enemy appears: a note for designers
  engine::AssetRef assetReference;  // the template of the enemy's scene object
  engine::Map<int, int> stagePaletteOverrides = engine::Map<int, int>::New();  // stage to palette; both count from 1
  engine::AssetRef minionSo;  // the kind that the enemy calls or leaves
  float worth = 1;  // how many times as much this enemy costs a skilled player as its baseDamage says: ./bench worth

  std::shared_ptr<EnemyData> GetData() const;  // the same data each time
  int GetPaletteId(int stageId) const { return stagePaletteOverrides.Get(stageId + 1, 1) - 1; }

 private:
  mutable std::shared_ptr<EnemyData> enemyData;

  RECORD_OF(EnemyDataSO, EnemyValues, stage, boss, assetReference, stagePaletteOverrides, minionSo, worth)
};
