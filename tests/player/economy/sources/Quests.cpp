#include "base/save/SaveLoadManager.h"
#include "player/economy/Sources.h"
#include "player/progress/DailyQuestsData.h"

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

}  // namespace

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
          .gems = 0.7,
          .opening = {.feature = FeatureType::ACHIEVEMENTS},
          .reason = ContextCategory::WeeklyQuest,
          .take = [](const Visit& visit) {
            constexpr int kRuns = 20;  // in a week, for all its chests
            if (visit.runsPerDay * 7 < kRuns) return Gift();
            return Source::Every(7, {.gem = 5, .goldKey = 1, .heroSmallKey = 2})(visit);
          }};
}

Source Achievements() {
  return {.name = "achievements",
          .gold = 0.05,
          .gems = 1,
          .opening = {.feature = FeatureType::ACHIEVEMENTS},
          .reason = ContextCategory::Achievement,
          .take = Source::Every(10, {.gem = 10, .silverKey = 2})};
}

}  // namespace sources
