#include "base/save/SaveLoadManager.h"
#include "menu/quests/NewbieQuestData.h"
#include "player/economy/Sources.h"
#include "player/progress/FeatureUnlockData.h"

namespace sources {
namespace {

// He takes whatever the days up to now have ready.
Gift ClaimDay(const Visit&) {
  auto& week = Saved<NewbieQuestData>();
  Saved<FeatureUnlockData>().newFeaturePopupNewbieComplete = true;
  week.Initialize();
  if (week.IsSeen()) TakeAll(week.GetOpenQuests(), ContextCategory::NewbieQuest);
  while (week.ClaimNextChest()) {
  }
  return {};
}

}  // namespace

Source FirstWeek() {
  return {.name = "first week",
          .gold = 0.6,
          .gems = 5,
          .days = 7,
          .opening = {.feature = FeatureType::NEWBIE},
          .reason = ContextCategory::NewbieQuest,
          .take = &ClaimDay,
          .isBuilt = true};
}

}  // namespace sources
