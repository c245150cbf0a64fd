#include "player/progress/DailyQuestsData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"

SAVABLE(DailyQuestsData);

namespace {

struct Counted {
  CustomEventType event;
  QuestType quest;
};
constexpr Counted kCounted[] = {{CustomEventType::UpgradeAnyItemXTimes, QuestType::UpgradeGear},
                                {CustomEventType::MergeXItems, QuestType::FuseGear},
                                {CustomEventType::OpenXSilverChests, QuestType::OpenChest},
                                {CustomEventType::OpenXMegaChests, QuestType::OpenChest},
                                {CustomEventType::OpenXEnchantedChests, QuestType::OpenChest},
                                {CustomEventType::ReviveXTimesWithToken, QuestType::ReviveWithToken},
                                {CustomEventType::ClaimWatchtowerXTimes, QuestType::IdleEarnings},
                                {CustomEventType::ClaimNightGuardXTimes, QuestType::IdleEarnings}};

}  // namespace

void DailyQuestsData::OnEveryLoad() {
  Savable::OnEveryLoad();
  for (const Counted& each : kCounted) {
    CustomEventTracker::Unsubscribe(each.event, this, &DailyQuestsData::OnEvent);
    CustomEventTracker::Subscribe(each.event, this, &DailyQuestsData::OnEvent);
  }
}

void DailyQuestsData::OnEvent(CustomEventType event, int amount, bool) {
  GainQuestProgress(std::ranges::find(kCounted, event, &Counted::event)->quest, amount);
}

void DailyQuestsData::GainQuestProgress(QuestType type, int amount) {
  DailyQuest* quest = quests.Find(type);
  if (amount < 1 || !quest || quest->isCompleted) return;
  SetDirty();
  quest->currentValue += amount;
  if (quest->currentValue < quest->targetValue) return;
  quest->isCompleted = true;
  completedQuestCount++;
}
