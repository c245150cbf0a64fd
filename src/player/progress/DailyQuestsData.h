#pragma once
#include "base/save/Savable.h"
#include "engine/data/Record.h"
#include "player/progress/CustomEventTracker.h"

// What quests count. The values in lower case divide the list and are never counted.
ENUM(QuestType, PlayAStage, SmallChestRewarded, constant, ReviveWithToken, ClaimBossReward, IdleEarnings, feature,
     KillEnemies, Revive, CheckStatistics, BreakBoxes, CollectBuff, CollectMagnet, CollectHealth, CompleteWaves,
     CompleteEvent, OpenSlot, gameplay, UpgradeGear, FuseGear, SalvageItem, PermanentUpgrade, upgrade, DailyItem,
     VisitShop, OpenChest, ClaimMessageReward, RenewEnergy, RestoreHP, unused);

struct DailyQuest {
  QuestType type = QuestType::PlayAStage;
  bool isCompleted = false;
  int targetValue = 0, currentValue = 0;
  RECORD(DailyQuest, type, isCompleted, targetValue, currentValue)
};

// The quests of the day. Some hear `CustomEventTracker`, the others are told directly.
class DailyQuestsData : public Savable {
 public:
  engine::Map<QuestType, DailyQuest> quests = engine::Map<QuestType, DailyQuest>::New();
  int completedQuestCount = 0;

  // Counts for today's quest of that type, if there is one; amounts below 1 count nothing.
  void GainQuestProgress(QuestType type, int amount);

  void OnEveryLoad() override;

  RECORD(DailyQuestsData, quests, completedQuestCount)

 private:
  void OnEvent(CustomEventType event, int amount, bool isTotal);
};
