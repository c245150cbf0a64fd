#include "player/progress/QuestData.h"

#include <algorithm>
#include <limits>
#include <optional>

#include "base/save/SaveLoadManager.h"
#include "base/texts/CalcUtils.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "engine/data/Preferences.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

using enum CustomEventType;

namespace {

constexpr int kMost = std::numeric_limits<int>::max();

int Limited(int64_t value) { return static_cast<int>(std::min<int64_t>(value, kMost)); }

// Of what the game knows anyway: a quest that comes later finds it done.
std::optional<int> PresentState(CustomEventType type) {
  switch (type) {
    case ReachStageX:
      return Saved<StageProgressData>().GetLastUnlockedStageIndex() + 1;
    case ReachLevelX:
      return Saved<ConvertedPlayerData>().level;
    case ReachPermanentUpgradeX:
      return Saved<TalentsData>().GetLastUnlockedTalentGroup();
    case JoinDiscord:
      return engine::Preferences::GetInt(SavePrefix::discordJoined, 0);
    default:
      return std::nullopt;
  }
}

}  // namespace

// ---- Counting

void QuestData::Initialize(const RemoteQuestData& data, Savable& record, bool subscribe,
                           std::function<void()> onProgressCb) {
  SubscribeUnsubscribe(true);  // it may have counted something else
  remoteData = data;
  owner = record.weak_from_this();
  this->onProgressCb = std::move(onProgressCb);
  if (subscribe) {
    const int state = PresentState(data.type).value_or(currentProgress);
    const bool isBeyond = IsFinalStep() && IsCompleted() && state > currentProgress;  // it has counted to its end
    if (!isBeyond && std::exchange(currentProgress, state) != state) SetDirty();
  }
  TryIncrementStep();
  if (subscribe) SubscribeUnsubscribe(false);
}

void QuestData::SubscribeUnsubscribe(bool forceUnsubscribe) {
  const bool counts = !forceUnsubscribe && !(IsFinalStep() && IsCompleted());
  if (std::exchange(isSubscribed, counts) == counts) return;
  if (counts) {
    CustomEventTracker::Subscribe(remoteData.type, this, &QuestData::OnEvent);
  } else {
    CustomEventTracker::Unsubscribe(remoteData.type, this, &QuestData::OnEvent);
  }
}

void QuestData::GoOnWith(const RemoteQuestData& data) {
  const int done = currentStep + rewardCollected;
  const float part = rewardCollected ? 0 : GetStepFill();
  remoteData = data;
  rewardCollected = done >= GetStepCount();
  currentStep = rewardCollected ? GetStepCount() - 1 : done;
  currentProgress =
      rewardCollected ? GetCurrentTarget() : TargetBefore() + engine::ToInt(part * static_cast<float>(GetStepTarget()));
  SetDirty();
}

void QuestData::Retire() {
  SubscribeUnsubscribe(true);
  owner.reset();
}

void QuestData::OnEvent(CustomEventType, int value, bool setValue) { Reach(ProgressAfter(value, setValue)); }

void QuestData::Reach(int total) {
  const std::shared_ptr<Savable> record = owner.lock();
  if (!record) return;  // another one has taken its place, with quests of its own
  if (total <= currentProgress) return;
  currentProgress = total;
  record->SetDirty();
  if (const auto tell = onProgressCb) tell();  // a copy: it may initialize this quest anew
}

// A total may always run ahead.
int QuestData::ProgressAfter(int value, bool setValue) const {
  const int target = GetCurrentTarget();
  if (remoteData.IsAgainstTime()) return value <= target ? target : 0;
  return setValue ? value : std::min(runsAhead ? kMost : target, Limited(int64_t{currentProgress} + value));
}

void QuestData::SetDirty() const {
  if (const std::shared_ptr<Savable> record = owner.lock()) record->SetDirty();
}

// ---- Steps

// One that is no longer configured has a step that nobody can end.
const RemoteQuestStepData& QuestData::GetStepData(int step) const {
  static const RemoteQuestStepData endless{.targetProgress = kMost, .rewards = {}};
  if (remoteData.steps.IsEmpty()) return endless;
  return remoteData.steps[std::clamp(step, 0, std::max(GetStepCount() - 1, 0))];
}

// Also when no target can be any further.
bool QuestData::IsFinalStep() const {
  return currentStep >= GetStepCount() - 1 && (remoteData.infiniteIncrement < 1 || GetCurrentTarget() == kMost);
}

// Also when an update has taken away the step that the player had come to: what is left, he has had.
bool QuestData::IsRewardCollected() const {
  return rewardCollected || (currentStep >= GetStepCount() && remoteData.infiniteIncrement < 1);
}

int QuestData::GetCurrentTarget(int step) const {
  const int64_t behindLast = std::max(step - GetStepCount() + 1, 0);
  return Limited(GetStepData(step).targetProgress + behindLast * std::max(remoteData.infiniteIncrement, 0));
}

int QuestData::GetProgressClamped() const { return std::min(currentProgress, GetCurrentTarget()); }

// What mirrors the game's state may have sunk below the step before.
int QuestData::GetStepProgress() const { return std::max(GetProgressClamped() - TargetBefore(), 0); }

float QuestData::Fill(int progress, int target) const {
  return IsCompleted() ? 1 : static_cast<float>(progress) / static_cast<float>(std::max(target, 1));
}

void QuestData::TryIncrementStep() {
  if (!rewardCollected || !IsCompleted() || IsFinalStep()) return;
  rewardCollected = false;
  currentStep++;
  SetDirty();
}

void QuestData::FillCurrentTarget() {
  currentProgress = GetCurrentTarget();
  SetDirty();
}

// ---- Rewards

bool QuestData::TryCompleteWithoutReward() {
  if (!HasReward()) return false;
  rewardCollected = true;
  SetDirty();
  TryIncrementStep();
  return true;
}

// It is marked before anything is given: whatever that leads to, it is given once.
ItemList QuestData::CollectReward(ContextCategory context) {
  if (!HasReward()) return nullptr;
  const ItemList reward = GetRewardsToGain();
  rewardCollected = true;
  SetDirty();
  ConvertedPlayerData::CollectRewards(context, reward, true);
  TryIncrementStep();
  return reward;
}

ItemList QuestData::GetRewardsToShow() const { return GetStepData().rewards.GetRewardData().GetItemsToShow(); }
ItemList QuestData::GetRewardsToGain() const { return GetStepData().rewards.GetRewardData().GetItemsToGain(); }

bool HasReward(const Quests& quests) {
  return std::ranges::any_of(quests, [](const auto& quest) { return quest->HasReward(); });
}

// ---- Texts

// Three digits, rounded down: what is short of the target mustn't read like it.
std::string QuestData::CountText(int value, int target) {
  constexpr int kLong = 10'000;
  if (target < kLong) return CalcUtils::FormatWhole(value);
  int unit = 1;
  while (value / unit >= 1000) unit *= 10;
  return CalcUtils::FormatNumber(value / unit * unit, false, false, false, true);
}

std::string QuestData::TextOf(const char* key) const {
  return LanguageManager::GetString(key + engine::EnumName(remoteData.type));
}

// "Level up gear 1 times" has a text of its own.
std::string QuestData::GetTitle() const {
  const std::string once = GetCurrentTarget() == 1 ? TextOf("quest_titleOnce_") : "";
  return once.empty() ? engine::FillIn(TextOf("quest_title_"), TargetText()) : once;
}

std::string QuestData::TargetText() const {
  const int target = GetCurrentTarget();
  switch (remoteData.type) {
    case EarnXTierItem:
      return LanguageManager::GetString("ui_inventory_itemRarity_" + engine::EnumName(static_cast<ItemRarity>(target)));
    case ReachPermanentUpgradeX:
      return std::to_string(target + 1);  // as the tower names that floor
    default:
      return CountText(target, target);
  }
}

std::string QuestData::GetInfoText() const { return TextOf("quest_info_"); }
std::string QuestData::GetBonusBankMainText() const { return TextOf("quest_bonusBankMain_"); }
std::string QuestData::GetBonusBankProgressText() const { return TextOf("quest_bonusBankProgress_"); }
