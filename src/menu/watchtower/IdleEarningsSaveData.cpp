#include "menu/watchtower/IdleEarningsSaveData.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "engine/core/Services.h"
#include "engine/data/Numbers.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/MetaConverter.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"

using engine::DateTime;
using engine::Map;
using engine::Random;
using engine::TimeSpan;

SAVABLE(IdleEarningsSaveData);

namespace {

constexpr double kLeast = 5 * 60;  // seconds: a claim is worth that much at least

const RemoteConfigData& Config() { return SaveLoadManager::remoteConfigData(); }
int LastStage() { return Saved<StageProgressData>().GetLastUnlockedStageIndex(); }

double Sum(const Map<int, double>& seconds) {
  double sum = 0;
  for (const auto& [stage, each] : seconds) sum += each;
  return sum;
}

// A value that a save may hold, or 0.
double Sound(double value, double most) { return value > 0 ? std::min(value, most) : 0; }

// Pays so many blueprints and pieces of gear out of a list that was drawn for a day. Who has earned more blueprints
// than it holds gets them in the same shares.
ItemList Pay(const ItemList& drawn, int blueprints, int gear) {
  int held = 0;
  for (const ItemPtr& each : drawn) held += each->type == ItemType::Material ? each->GetAmount() : 0;
  const int rounds = held > 0 ? blueprints / held : 0;
  int rest = held > 0 ? blueprints % held : 0;
  ItemList paid = ItemList::New();
  for (const ItemPtr& each : drawn) {
    if (each->type == ItemType::Gear && gear-- <= 0) continue;
    if (each->type == ItemType::Material) {
      const int share = each->GetAmount(), part = std::min(share, rest);
      each->SetAmount(share * rounds + part);
      rest -= part;
    }
    if (each->GetAmount() > 0) paid.Add(each);
  }
  return paid;
}

}  // namespace

bool IdleEarningsSaveData::IsOpen() {
  return orvell::OrvellFramework::Settings().idleEarningsEnabled &&
         Saved<FeatureUnlockData>().newFeaturePopupIdleEarningsComplete;
}

// ---- Time

double IdleEarningsSaveData::maxHoursInSeconds() { return Config().maxEarningsHour * 3600.0; }

TimeSpan IdleEarningsSaveData::TimePassed(bool total) const {
  const double before = Sum(stageTimeDict),
               present = std::max((ServerTimeController::Now() - lastSaveTime).TotalSeconds(), 0.0);
  const double all = std::min(before + present, maxHoursInSeconds());
  return TimeSpan::FromSeconds(total ? all : std::max(all - before, 0.0));
}

TimeSpan IdleEarningsSaveData::TimeToMax() const {
  return TimeSpan::FromSeconds(maxHoursInSeconds()) - TimePassed(true);
}
TimeSpan IdleEarningsSaveData::TimeToFiveMinutes() const { return TimeSpan::FromSeconds(kLeast) - TimePassed(true); }
bool IdleEarningsSaveData::HighlightCheck() const { return TimeToMax() <= TimeSpan(); }

bool IdleEarningsSaveData::NotificationCheck() const {
  const double pause = std::min(Config().nightGuardMinutes * 60.0, maxHoursInSeconds() / 2);
  return (ServerTimeController::Now() - lastNotificationTime).TotalSeconds() > pause;
}

void IdleEarningsSaveData::ResetNotification() {
  lastNotificationTime = ServerTimeController::Now();
  SetDirty();
}

void IdleEarningsSaveData::SaveStage() {
  if (!ServerTimeController::IsOnline()) return;
  stageTimeDict[lastStage] += TimePassed(false).TotalSeconds();
  lastSaveTime = ServerTimeController::Now();
  lastStage = LastStage();
  SetDirty();
}

void IdleEarningsSaveData::CheckLastStage() {
  if (!IsOpen() || !ServerTimeController::IsOnline()) return;
  const DateTime now = ServerTimeController::Now();
  if (std::max(lastSaveTime, lastNotificationTime) > now) {  // the clock was set back since
    lastSaveTime = std::min(lastSaveTime, now);
    lastNotificationTime = std::min(lastNotificationTime, now);
    SetDirty();
  }
  if (lastStage != LastStage()) SaveStage();
}

// ---- What it brings

int IdleEarningsSaveData::GetGoldPerHour() const {
  const Random::Scope seeded(currentSeed);
  return MetaConverter::GetIdleEarnings(lastStage).gold / std::max(Config().maxEarningsHour, 1);
}
double IdleEarningsSaveData::GetXpPerHour() const {
  const Random::Scope seeded(currentSeed);
  return static_cast<double>(MetaConverter::GetIdleEarnings(lastStage).experience) /
         std::max(Config().maxEarningsHour, 1);
}

Map<ItemType, double> IdleEarningsSaveData::GetEarned() const {
  Map<int, double> stages = stageTimeDict.Copy();
  stages[lastStage] += TimePassed(false).TotalSeconds() + std::max(TimeToFiveMinutes().TotalSeconds(), 0.0);
  return MetaConverter::GetIdleEarningsFloat(stages, remainingRewards);
}

// The seed alone decides which slots and pieces come, and in what order: until the claim what is shown only grows.
ItemList IdleEarningsSaveData::GetRewards() const {
  const auto earned = GetEarned();
  const auto whole = [&earned](ItemType type) { return engine::ToInt(earned.Get(type)); };
  const Random::Scope seeded(currentSeed);
  RemoteRewardData day = MetaConverter::GetIdleEarnings(lastStage);
  day.gold = whole(ItemType::Gold);
  day.experience = whole(ItemType::Xp);
  day.rune = whole(ItemType::Rune);
  day.blueprint = std::max(day.blueprint, 1);
  day.gearCommon = std::max(day.gearCommon, whole(ItemType::Gear));
  return Pay(day.GetRewardData(lastStage, true).GetItemsToGain(), whole(ItemType::Material), whole(ItemType::Gear));
}

ItemList IdleEarningsSaveData::GetNightGuardRewards() const {
  const Random::Scope seeded(nightGuardSeed);
  const int stage = LastStage();
  return MetaConverter::GetIdleEarnings(stage, Config().nightGuardMinutes).GetRewardData(stage, true).GetItemsToGain();
}

// ---- Claims

void IdleEarningsSaveData::RewardClaimedInitial() {
  lastStage = LastStage();
  lastNotificationTime = lastSaveTime = ServerTimeController::Now().AddSeconds(-maxHoursInSeconds() / 2);
  stageTimeDict = Map<int, double>::New();
  remainingRewards = MetaConverter::GetRemainingIdleRewards(stageTimeDict);
  SetDirty();
}

ItemList IdleEarningsSaveData::RewardClaimed() {
  const auto earned = GetEarned();
  const ItemList rewards = GetRewards();
  for (const auto& [type, amount] : earned) remainingRewards[type] = amount - std::floor(amount);
  SaveStage();
  stageTimeDict = Map<int, double>::New();
  currentSeed = engine::WrapAdd(currentSeed, 1);
  ResetNotification();
  CustomEventTracker::GainProgress(CustomEventType::ClaimWatchtowerXTimes, 1);  // daily quests hear it, too
  return rewards;
}

ItemList IdleEarningsSaveData::NightguardClaimed() {
  const ItemList rewards = GetNightGuardRewards();
  nightGuardSeed = engine::WrapAdd(nightGuardSeed, 1);
  SetDirty();
  CustomEventTracker::GainProgress(CustomEventType::ClaimNightGuardXTimes, 1);
  return rewards;
}

void IdleEarningsSaveData::OnEveryLoad() {
  Savable::OnEveryLoad();
  const int stages = SaveLoadManager::Refs().GetStageCount();
  lastStage = std::clamp(lastStage, 0, std::max(stages - 1, 0));
  const Map<int, double> stored = stageTimeDict;
  stageTimeDict = Map<int, double>::New();
  for (const auto& [stage, seconds] : stored) {
    if (stage >= 0 && stage < stages) stageTimeDict[stage] = Sound(seconds, maxHoursInSeconds());
  }
  const Map<ItemType, double> left = remainingRewards;
  remainingRewards = IdleEarningsSaveData().remainingRewards;
  for (auto& [type, part] : left) {
    if (type == ItemType::Rune || remainingRewards.Has(type)) remainingRewards[type] = Sound(part, 1);
  }
  engine::Services::Set<IIdleEarnings>(std::static_pointer_cast<IdleEarningsSaveData>(shared_from_this()));
}
