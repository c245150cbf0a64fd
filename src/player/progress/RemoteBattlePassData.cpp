#include "player/progress/RemoteBattlePassData.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>
#include <utility>

#include "base/texts/LanguageManager.h"
#include "engine/content/Assets.h"
#include "engine/data/Numbers.h"
#include "engine/data/ToJson.h"
#include "player/events/BattlePassEventConfig.h"
#include "player/events/EventRecords.h"

ASSET(RemoteBattlePassData);  // parts of one, which seasons share
EVENT_RECORD(RemoteBattlePassData, BattlePassEventConfig::kTemplate);

namespace {

void Check(bool isRight, const char* fault) {
  if (!isRight) throw engine::Error(fault);
}

using Rewards = engine::List<RemoteRewardData>;

// Names what is wrong with a tier of a track.
void CheckTier(bool isRight, const char* track, int tier, const char* fault) {
  if (!isRight) throw engine::Error(fmt::format("{}: tier {} {}", track, tier + 1, fault));
}

// The one thing that a tier holds.
struct Content {
  std::string kind;  // as configuration names it
  int64_t amount = 0;
  int count = 0;  // more than one: its tile shows only the first
};

int64_t AmountIn(const engine::Json& value) {
  if (value.IsWhole()) return value.AsWhole();
  if (!value.IsList()) return 0;
  int64_t sum = 0;
  for (const engine::Json& each : value.AsList()) {
    const engine::Json* rarity = each.Find("rarity");  // of a piece of gear
    const engine::Json* amount = rarity ? rarity : each.Find("amount");
    sum += amount ? amount->AsWhole() : each.AsWhole();
  }
  return sum;
}

Content ContentOf(const RemoteRewardData& reward) {
  static const engine::Json none = engine::ToJson(RemoteRewardData());
  const engine::Json set = engine::ToJson(reward);
  Content content;
  for (const auto& [key, value] : set.AsObject()) {
    const engine::Json* unset = none.Find(key);
    if (value == (unset ? *unset : engine::Json())) continue;
    content.count++;
    content.kind = key;
    content.amount = AmountIn(value);
  }
  return content;
}

// A track's tiles follow each other without a repetition, and each kind only grows.
void CheckTrack(const Rewards& rewards, const char* track) {
  const std::set<std::string> never{"gold",     "experience",           "newbieXp",
                                    "weeklyXp", "eventCollectableList", "towerOfFortuneTickets"};
  std::map<std::string, int64_t> amounts;
  std::string before;
  for (int tier = 0; tier < rewards.Count(); tier++) {
    const auto [kind, amount, count] = ContentOf(rewards[tier]);
    CheckTier(count == 1, track, tier, "needs one thing: its tile shows no more");
    CheckTier(!never.contains(kind), track, tier, "holds what no season gives");
    CheckTier(kind != std::exchange(before, kind), track, tier, "holds the same kind as the one before it");
    CheckTier(amount >= std::exchange(amounts[kind], amount), track, tier,
              "holds less of its kind than an earlier one");
  }
}

// The showcase promises nothing that the tiers don't hold together.
void CheckShowcase(const RemoteRewardData& showcase, const Rewards& rewards) {
  RemoteRewardData all;
  for (const RemoteRewardData& each : rewards) all.Merge(each);
  const engine::Json held = engine::ToJson(all), promised = engine::ToJson(showcase);
  for (const auto& [kind, value] : promised.AsObject())
    Check(AmountIn(value) <= AmountIn(*held.Find(kind)), "showCaseReward: it promises more than the tiers hold");
}

}  // namespace

float RemoteBattlePassData::TaskOn(int stage) const {
  return taskOnStage.IsEmpty() ? 1 : taskOnStage[std::clamp(stage, 0, taskOnStage.Count() - 1)];
}

RemoteQuestData RemoteBattlePassData::TaskTimes(float part) const {
  RemoteQuestData task = questData;
  task.steps = questData.steps.Copy();
  int before = 0;
  for (RemoteQuestStepData& each : task.steps) {
    const double target = static_cast<double>(each.targetProgress) * static_cast<double>(part);
    before = each.targetProgress = std::max(engine::ToInt(std::round(target)), before + 1);
  }
  return task;
}

void RemoteBattlePassData::CheckConfig() const {
  questData.CheckConfig();
  bankQuestData.CheckConfig();
  int before = 0;
  for (const RemoteQuestStepData& each : questData.steps) {
    Check(each.targetProgress > before, "questData: each tier must take more than the one before it");
    before = each.targetProgress;
  }
  Check(std::ranges::all_of(taskOnStage, [](float part) { return part > 0 && part < 10; }),
        "taskOnStage: parts of the targets, above 0");
  const int tiers = questData.steps.Count();
  Check(questData.infiniteIncrement < 1 && bankQuestData.infiniteIncrement < 1, "its quests need an end");
  Check(freeRewards.Count() == tiers, "freeRewards: one for each tier");
  Check(premiumRewards.Count() == tiers, "premiumRewards: one for each tier");
  Check(!stepGemCosts.IsEmpty(), "stepGemCosts: there are none");
  Check(!premiumPriceProduct.empty(), "premiumPriceProduct: nobody could buy the Magic Pass");
}

void RemoteBattlePassData::CheckContent() const {
  if (!engine::Assets::Exists(LookOf(id))) throw engine::Error("id: there is no '" + LookOf(id) + "'");
  if (titleIsKey && LanguageManager::GetEnglishString(title).empty())
    throw engine::Error("there is no text '" + title + "'");
  constexpr CustomEventType kTasks[] = {CustomEventType::DefeatXEnemies, CustomEventType::DefeatXElites,
                                        CustomEventType::DefeatXBosses, CustomEventType::ReachBossXTimes};
  Check(std::ranges::find(kTasks, questData.type) != std::end(kTasks),
        "questData: it must come one at a time, and only to who plays");
  CheckTrack(freeRewards, "freeRewards");
  CheckTrack(premiumRewards, "premiumRewards");
  for (int tier = 0; tier < freeRewards.Count(); tier++) {
    const int price = stepGemCosts[std::min(tier, stepGemCosts.Count() - 1)];
    CheckTier(freeRewards[tier].gem + premiumRewards[tier].gem < price, "stepGemCosts", tier, "pays for its own skip");
  }
  CheckShowcase(showCaseReward, premiumRewards);
}
