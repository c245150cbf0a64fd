#include "menu/stages/StageRewardContainer.h"

#include "base/save/SaveLoadManager.h"
#include "player/config/GameSettings.h"
#include "run/state/EnemyDataSO.h"

COMPONENT(StageRewardContainer);

void StageRewardContainer::UpdateVisuals(int rewardId) {
  const int count = SaveLoadManager::Refs().GetStageCount() * StageData::kMilestones;
  const bool isThere = rewardId >= 0 && rewardId < count;
  loading.Cancel();
  cg->alpha = isThere ? 1 : 0;
  check->SetActive(false);
  if (!isThere) return;
  text->Show("ui_bossx", rewardId % StageData::kMilestones + 1);
  loading = ShowBoss(rewardId);
}

engine::Task<> StageRewardContainer::ShowBoss(int rewardId) {
  const auto stage = co_await SaveLoadManager::Refs().GetStageData(rewardId / StageData::kMilestones);
  const engine::AssetRef ref = stage->BossRef(rewardId % StageData::kMilestones);
  const auto kind = co_await engine::Assets::LoadAsync<EnemyDataSO>(ref);
  boss->Show(kind->assetReference);
  text->Show("ui_boss_" + kind->nameStr);  // named as on his bar
}
