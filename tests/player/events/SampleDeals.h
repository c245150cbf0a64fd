#pragma once
#include <algorithm>
#include <utility>

#include "base/time/ServerTimeController.h"
#include "engine/data/ToJson.h"
#include "player/events/DealWindow.h"
#include "player/events/ForceRule.h"

// Four small deals, each built on DealWindow and ForceRule as a kind of the game's own is: what it stores, and what it
// adds.

inline constexpr int kHour = 3600, kDay = 24 * kHour;

struct SampleConfig : DealTimes, ForceSettings {};

// Opens for each event, and again after each rest as long as enough of the event is left.
class SampleMarket : public DealWindow, public ForceRule {
 public:
  bool isConfigured = false;
  int changes = 0;

  void Load(engine::DateTime start, engine::DateTime end, const SampleConfig& config) {
    SetEvent(
        {.startDateSec = static_cast<int>(start.ToUnixSeconds()), .endDateSec = static_cast<int>(end.ToUnixSeconds())},
        config);
    SetRule(config);
    isConfigured = true;
  }
  bool IsConfigured() const override { return isConfigured; }
  bool IsAvailable() const { return IsOpen() && GetRemainingTime() >= 0; }
  bool CanForce(OfferTriggerType type) {
    FollowClock();
    return type == TriggerType && IsAvailable() && CountTrigger();
  }
  RECORD(SampleMarket, _lastSeenTime, _cooldownStartTime, isOnCooldown, currentTriggerValue, lastShownTime,
         currentForceCount)

 private:
  void OnChanged() override { changes++; }
};

// A market whose chain of cards begins anew with each opening.
class SampleSteps : public SampleMarket {
 public:
  int currentReward = 0;
  RECORD_OF(SampleSteps, SampleMarket, currentReward)

 private:
  void BeginAnew() override { currentReward = 0; }
};

// Opens when it is first shown, and rests once its time is over or the player has bought it: for as long as it said
// then. In a season it is gone with the season's end, and rests until then.
class SampleOffer : public DealWindow, public ForceRule {
 public:
  int CooldownSecondsBought = 0, shownCount = 0, cachedCooldown = 0;
  bool cdIsBought = false, isSeasonal = false;

  void SetSeasonal(engine::DateTime end) {
    isSeasonal = true;
    _endTime = end;
  }
  bool SeasonalCanShow() const {
    return shownCount > 0 ? !isSeasonal || GetRemainingTime() > 0 : CheckGracePeriod(ServerTimeController::Now());
  }
  bool IsConfigured() const override { return true; }
  bool CanBeShown(OfferTriggerType type) {
    FollowClock();
    const bool isMine = type == TriggerType || type == OfferTriggerType::None || TriggerType == OfferTriggerType::None;
    return isMine && SeasonalCanShow() && !IsResting() && CountTrigger();
  }
  void OnShown(bool isForced) {
    if (shownCount++ == 0) StartDuration();
    currentTriggerValue = 0;
    CountShowing(isForced);
  }
  void OnBought() { StartCooldown(); }
  RECORD(SampleOffer, TriggerType, TriggerValue, ForceFrequencySeconds, ForceLimit, DurationSeconds, CooldownSeconds,
         CooldownSecondsBought, (_lastSeenTime, Key("firstShownTime")), (_cooldownStartTime, Key("cooldownStartTime")),
         (isOnCooldown, Key("onCooldown")), shownCount, cdIsBought, cachedCooldown, lastShownTime, currentTriggerValue,
         currentForceCount)

 private:
  void OnChanged() override {}
  int GetCooldown() const override { return isSeasonal ? -1 : cachedCooldown; }
  void BeginRest(bool isBought) override {
    cdIsBought = isBought;
    cachedCooldown = isBought ? CooldownSecondsBought : CooldownSeconds;
  }
  void BeginAnew() override { shownCount = currentTriggerValue = currentForceCount = 0; }
};

// Opens as soon as it holds enough, and counts its forced showings for each state.
class SampleBank : public DealWindow, public ForceRule {
 public:
  static constexpr int MilestoneGemLimit = 50, FinalGemLimit = 100, MilestoneForceLimit = 1, FullForceLimit = 2;
  int currentGemCount = 0;
  bool durationStarted = false;

  bool IsConfigured() const override { return true; }
  void AddGems(int amount) {
    if (currentGemCount >= FinalGemLimit) return;
    currentGemCount = std::min(currentGemCount + amount, FinalGemLimit);
    if (currentGemCount == FinalGemLimit) currentForceCount = 0;
    if (currentGemCount >= MilestoneGemLimit && !std::exchange(durationStarted, true)) StartDuration();
  }
  void CheckCooldown() {
    FollowClock();
    // Without a time limit it rests unseen: after each rest it may open by itself as often once more.
    if (DurationSeconds == 0 && durationStarted && !isOnCooldown) StartCooldown();
  }
  bool CanBeForced() {
    CheckCooldown();
    if ((DurationSeconds > 0 && IsResting()) || currentGemCount < MilestoneGemLimit) return false;
    return MayForce(currentGemCount >= FinalGemLimit ? FullForceLimit : MilestoneForceLimit);
  }
  void OnBought() {
    currentGemCount = 0;
    StartCooldown();
  }
  RECORD(SampleBank, currentGemCount, durationStarted, (_lastSeenTime, Key("firstShownTime")),
         (_cooldownStartTime, Key("cooldownStartTime")), isOnCooldown, lastShownTime, currentForceCount)

 private:
  void OnChanged() override {}
  void BeginAnew() override {
    durationStarted = false;
    currentForceCount = 0;
  }
};
