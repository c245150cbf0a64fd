#include "player/progress/DailyQuestsData.h"

#include "base/save/SaveLoadManager.h"

SAVABLE(DailyQuestsData);

void DailyQuestsData::GainQuestProgress(QuestType type, int amount) {
  DailyQuest* quest = quests.Find(type);
  if (amount < 1 || !quest || quest->isCompleted) return;
  SetDirty();
  quest->currentValue += amount;
  if (quest->currentValue < quest->targetValue) return;
  quest->isCompleted = true;
  completedQuestCount++;
}
