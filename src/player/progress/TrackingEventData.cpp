#include "player/progress/TrackingEventData.h"

#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Numbers.h"
#include "player/config/GameSettings.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/RunSummary.h"
#include "player/progress/StageProgressData.h"

using engine::EnumName;
using engine::Json;
using engine::List;

SAVABLE(TrackingEventData);

namespace {

int& CountOf(List<int>& counts, int index, int size) {
  if (!counts) counts = List<int>::New();
  while (counts.Count() < size) counts.Add(0);
  return counts[index];
}
int Read(List<int>& counts, int index, int size) {
  CountOf(counts, 0, std::max(size, 1));
  return index >= 0 && index < counts.Count() ? counts[index] : 0;
}
int StageCount() { return SaveLoadManager::Refs().GetStageCount(); }

// What is counted changes nothing in the game, also when it fails.
void Send(const std::string& name, Json::Object parameters) {
  auto* receiver = engine::Services::Find<EventReceiver>();
  if (receiver) engine::Guarded("EventReceiver", [&] { receiver->TrackEvent(name, Json(std::move(parameters))); });
}

int& Increase(int& count) { return count = engine::LimitedSum(count, 1); }

void SendRewards(const std::string& category, int rewardId, const ItemList& items) {
  Send("reward_collected",
       {{"category", category}, {"reward_id", rewardId}, {"reward_currency_type", Item::GetEventString(items)}});
}

}  // namespace

int TrackingEventData::GetStageAttempts(int stageIndex) { return Read(stageAttempts, stageIndex, StageCount()); }
void TrackingEventData::IncreaseStageAttempts(int stageIndex) {
  Increase(CountOf(stageAttempts, stageIndex, StageCount()));
  SetDirty();
}
int TrackingEventData::GetReplayStageAttempts(int stageIndex) {
  return Read(replayedStageAttempts, stageIndex, StageCount());
}
void TrackingEventData::IncreaseReplayStageAttempts(int stageIndex) {
  Increase(CountOf(replayedStageAttempts, stageIndex, StageCount()));
  SetDirty();
}
int TrackingEventData::GetBossRushAttempts(int index) { return CountOf(bossRushAttempts, index, 2); }
void TrackingEventData::IncreaseBossRushAttempts(int index) {
  Increase(CountOf(bossRushAttempts, index, 2));
  SetDirty();
}

int TrackingEventData::GetCumulativeAttemptsAfterStage(int stageId) const {
  int sum = 0;
  for (int i = stageId; i < stageAttempts.Count(); i++) sum = engine::LimitedSum(sum, stageAttempts[i]);
  return sum;
}

int TrackingEventData::GetRewardId(ContextCategory category) {
  if (!categoryDict) categoryDict = engine::Map<ContextCategory, int>::New();
  SetDirty();
  return Increase(categoryDict[category]);
}

void TrackingEventData::SetAttemptInfo(const RunSummary& run) {
  if (run.IsDailyMode() || !Saved<StageProgressData>().IsLastStage(run.stageId)) return;
  GetAttemptInfos(run.stageId);  // makes the list
  attemptInfos[run.stageId].Add({run.survivalTime, run.waveCount + 1,
                                 ServerTimeController::GetServerTimeSync().ServerDateUTC.ToUnixSeconds(),
                                 run.eventCollectablesCollected.Copy()});
  SetDirty();
}

List<AttemptInfo> TrackingEventData::GetAttemptInfos(int stage) {
  if (!attemptInfos) attemptInfos = engine::Map<int, List<AttemptInfo>>::New();
  List<AttemptInfo>& infos = attemptInfos[stage];
  if (!infos) infos = List<AttemptInfo>::New();
  return infos.Copy();
}

void TrackingEventData::RewardCollected(ContextCategory category, const Items& rewardItems) {
  SendRewards(EnumName(category), Saved<TrackingEventData>().GetRewardId(category), rewardItems);
}

void TrackingEventData::SendStageUnlockEvent(int lastUnlockedStage) {
  std::string names;
  const auto skills = Saved<StageProgressData>().GetStageSkills(lastUnlockedStage);
  for (const auto& skill : skills) names += (names.empty() ? "" : "|") + EnumName(skill->skillType);
  if (skills.Count() == 1) names += "|Null";
  Send("stage_unlocked", {{"unlocked_skills", names.empty() ? "null" : names}});
}

void TrackingEventData::SendRewardRoadCollectedEvent(int stageIndex, int bossNo, const Items& rewardItems,
                                                     ContextCategory category) {
  const int rewardId = Saved<TrackingEventData>().GetRewardId(category);
  Send(
      "reward_road_collected",
      {{"reward_road_stage_index", stageIndex + 1},
       {"reward_road_stage_id", LanguageManager::GetEnglishString("ui_stage_stageTitle_" + std::to_string(stageIndex))},
       {"reward_road_boss_no", bossNo + 1},
       {"reward_road_rewards", rewardId}});
  SendRewards(EnumName(category), rewardId, rewardItems);
}

void TrackingEventData::SendCharacterLevelUpEvent(const Items& rewardItems) {
  const int rewardId = Saved<TrackingEventData>().GetRewardId(ContextCategory::LevelUp);
  Send("character_level_up", {{"reached_level", SaveLoadManager::playerData()->level}, {"reward_id", rewardId}});
  SendRewards("LevelUp", rewardId, rewardItems);
}

void TrackingEventData::NewFeatureEvent(const std::string& featureName) {
  Send("new_feature", {{"details", featureName}});
}

void TrackingEventData::SendCurrencyChangeEvent(ContextCategory category, const std::string& spendType,
                                                const std::string& currencyType, double deltaCurrency) {
  if (category == ContextCategory::Null) return;
  Send("currency_change", {{"category", EnumName(category)},
                           {"change_type", spendType},
                           {"currency_type", currencyType},
                           {"delta_currency", deltaCurrency}});
}

void TrackingEventData::SendChestOpenEvent(const std::string& spendType, const Items& rewardItems,
                                           ContextCategory category) {
  const int rewardId = Saved<TrackingEventData>().GetRewardId(category);
  Send("chest_open", {{"chest_type", EnumName(category)}, {"chest_spend_type", spendType}, {"reward_id", rewardId}});
  SendRewards(EnumName(category), rewardId, rewardItems);
}

void TrackingEventData::OnEveryLoad() {
  Savable::OnEveryLoad();
  Increase(sessionCount);
  SetDirty();
}
