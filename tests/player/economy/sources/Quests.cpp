#include "base/save/SaveLoadManager.h"
#include "menu/quests/AchievementsData.h"
#include "menu/quests/WeeklyQuestsData.h"
#include "player/economy/Sources.h"
#include "player/progress/DailyQuestsData.h"
#include "player/progress/FeatureUnlockData.h"

namespace sources {
namespace {

// What his battles and errands have brought: the record gives it itself. The damage that he has done takes a look.
Gift ClaimDay(const Visit&) {
  auto& data = Saved<DailyQuestsData>();
  data.GainQuestProgress(QuestType::CheckStatistics, 1);
  for (const auto& [type, quest] : data.GetQuests()) data.Claim(type);
  data.OpenChest(nullptr);
  return {};
}

Gift ClaimWeek(const Visit&) {
  auto& week = Saved<WeeklyQuestsData>();
  Saved<FeatureUnlockData>().newFeaturePopupAchievementsComplete = true;
  TakeAll(week.GetQuests(), ContextCategory::WeeklyQuest);
  while (week.ClaimNextChest()) {
  }
  week.TryInitialize();
  return {};
}

Gift ClaimAchievements(const Visit&) {
  auto& achievements = Saved<AchievementsData>();
  achievements.Open();
  TakeAll(achievements.GetQuests(), ContextCategory::Achievement);
  return {};
}

}  // namespace

// Also further steps that are done already.
void TakeAll(const Quests& quests, ContextCategory reason) {
  for (const auto& each : quests) {
    while (each->CollectReward(reason)) {
    }
  }
}

Source DailyQuests() {
  return {.name = "daily quests",
          .gold = 0.4,
          .gems = 6,
          .opening = {.feature = FeatureType::DAILYQUEST},
          .reason = ContextCategory::DailyQuest,
          .take = &ClaimDay,
          .isBuilt = true};
}

Source WeeklyQuests() {
  return {.name = "weekly quests",
          .gold = 0.3,
          .opening = {.feature = FeatureType::ACHIEVEMENTS},
          .reason = ContextCategory::WeeklyQuest,
          .take = &ClaimWeek,
          .isBuilt = true};
}

Source Achievements() {
  return {.name = "achievements",
          .gold = 0.05,
          .gems = 1,
          .opening = {.feature = FeatureType::ACHIEVEMENTS},
          .reason = ContextCategory::Achievement,
          .take = &ClaimAchievements,
          .isBuilt = true};
}

}  // namespace sources
