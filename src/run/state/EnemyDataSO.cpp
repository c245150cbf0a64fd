#include "run/state/EnemyDataSO.h"

#include "engine/content/Assets.h"

ASSET(EnemyDataSO);

std::shared_ptr<EnemyData> EnemyDataSO::GetData() const {
  if (enemyData) return enemyData;
  enemyData = std::make_shared<EnemyData>();  // kept before the minion's data, which may lead back here
  static_cast<EnemyValues&>(*enemyData) = *this;
  enemyData->skills = skills.Copy();
  enemyData->guid = assetReference.Path();
  if (minionSo.IsValid()) enemyData->minionData = engine::Assets::Load<EnemyDataSO>(minionSo)->GetData();
  return enemyData;
}
