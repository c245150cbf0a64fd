#pragma once
#include "base/save/Savable.h"
#include "player/items/ItemKinds.h"
#include "player/rewards/RewardData.h"

class RunSummary;

// The way through the stages: which are open, how far each was played, what the reward road has paid. Stages count from
// 0 here, progress counts waves: 90 complete a stage, and each 30 are a milestone with a reward.
class StageProgressData : public Savable {
 public:
  bool showNewStagePopup = false;  // the menu shows it and clears this
  int lastUnlockedStage = 0;
  int currentReward = -1;  // next milestone of the road over all stages, three a stage
  int currentStageIndex = 0;
  engine::List<int> stageProgress;
  engine::List<int> wallStages;
  bool showEndGameFlow = false;  // the menu lets the rewards fly in and clears this
  ItemList endGameFlowItems;

  bool IsStageUnlocked(int stageId) const { return lastUnlockedStage >= stageId; }
  // Whether the stage is open and the menu has shown it. What opens together with a stage comes then, too.
  bool HasSeenStageOpen(int stageId) const { return IsStageUnlocked(stageId + (showNewStagePopup ? 1 : 0)); }
  int GetLastUnlockedStageIndex() const { return lastUnlockedStage; }
  bool IsLastStage(int stage) const { return stage == lastUnlockedStage; }
  int GetCurrentStageIndex() const;
  static int CurrentStage();  // GetCurrentStageIndex, or 0 before the record is loaded
  bool HasWall(int stageIndex) const;
  bool HasWall() const;
  int GetStageProgress(int stageIndex);
  engine::List<std::shared_ptr<ItemSkill>> GetStageSkills(int stageIndex) const;  // what the stage introduces

  bool TryChangeCurrentStage(int stageIndex);
  void InitStageProgress();
  void UpdateStageProgress(int stageId, int progress);
  void UnlockNextStage();
  void UnlockAllStages();

  bool CanGainBossRewards();
  bool GainBossRewards();
  RewardData GetBossRewards(int stageId, int bossId) const;

  // Once a run: this uses up what was gathered for blueprints and runes. Call it before UpdateStageProgress.
  RewardData GetEndGameRewards(RunSummary& stateData, bool success);
  ItemList GainEndGameRewards(RunSummary& gameStateData, bool success);
  void GainEndGameRewards(const ItemList& rewards);

  void OnEveryLoad() override;

  static inline engine::Static<engine::Event<>> OnStageUnlocked;

  RECORD(StageProgressData, showNewStagePopup, lastUnlockedStage, currentReward, currentStageIndex, stageProgress,
         wallStages, showEndGameFlow, endGameFlowItems)
};
