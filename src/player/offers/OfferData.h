#pragma once
#include <memory>
#include <string>

#include "player/events/DealWindow.h"
#include "player/events/ForceRule.h"
#include "player/rewards/RemoteRewardData.h"

ENUM(OfferConditionType, None, TotalAttempts, StageUnlocked);

// A stop of the meter of adverts: what it gives, and after how many adverts.
struct RewardedMeterReward {
  int adCount = 0;
  RemoteRewardData reward;
  RECORD(RewardedMeterReward, adCount, reward)
};

// What an offer is, as the settings tell it.
struct OfferSettings : DealTimes, ForceSettings {
  std::string OfferID;     // of this version of it, for analytics
  std::string OfferGroup;  // what it is for: each group has one offer at a time
  std::string Title, SubTitle;
  bool TitleIsKey = false, SubTitleIsKey = false;
  OfferConditionType ConditionType = OfferConditionType::None;
  int ConditionValue = 0;                                // runs in all, or the number of the stage that is reached
  std::string IapID;                                     // the store's product; none: it isn't sold
  int DiscountPercentage = 0, ExtraValuePercentage = 0;  // what its badge promises
  int CooldownSecondsBought = 0;                         // rest after it was bought; negative: it never comes back
  engine::List<RewardedMeterReward> RewardedMeterRewards;
  RECORD(OfferSettings, DurationSeconds, CooldownSeconds, GracePeriod, TriggerType, TriggerValue, ForceFrequencySeconds,
         ForceLimit, RefreshForceLimitOnAppRestart, OfferID, OfferGroup, Title, TitleIsKey, SubTitle, SubTitleIsKey,
         ConditionType, ConditionValue, IapID, DiscountPercentage, ExtraValuePercentage, CooldownSecondsBought,
         RewardedMeterRewards)
};

// An offer with what has become of it: how often it was seen, until when it can be had, and how long it rests. It
// begins with its first showing.
class OfferData final : public DealWindow, public ForceRule {
 public:
  static constexpr const char *kRevive = "Revive", *kRewardMeter = "RewardMeter";

  // Whether it may be shown at that moment, which it counts: ask once for each opening, never for a badge or the log.
  // None: the player is where the offer stands.
  bool CanBeShown(OfferTriggerType type);
  void OnShown(bool isForced = true);  // its screen opens; by a tap of the player's: not forced
  void OnBought();

  bool NeverShownBefore() const { return shownCount == 0; }
  int GetStage() const { return stage; }       // the last open one as it was first shown: its rewards keep to that
  double GetRemainingDurationSeconds() const;  // 0: it has ended, or doesn't end
  const OfferSettings& Settings() const { return settings; }
  void Follow(const OfferSettings& configured);  // as the settings are loaded

  bool IsConfigured() const override { return isConfigured; }
  void Forget() { isConfigured = false; }  // the settings can't be read: what is stored stays

  RECORD(OfferData, settings, shownCount, stage, (_lastSeenTime, Key("firstShownTime")), lastShownTime,
         currentTriggerValue, currentForceCount, cachedCooldown, cdIsBought,
         (_cooldownStartTime, Key("cooldownStartTime")), (isOnCooldown, Key("onCooldown")), (isConfigured, NotStored()))

 private:
  bool IsConditionMet() const;
  void Take(const OfferSettings& configured);
  void OnChanged() override;
  int GetCooldown() const override { return cachedCooldown; }
  void BeginRest(bool isBought) override;
  void BeginAnew() override { shownCount = currentTriggerValue = currentForceCount = 0; }

  OfferSettings settings;
  int shownCount = 0;  // in its present round
  int stage = 0;
  int cachedCooldown = 0;  // seconds of its present rest
  bool cdIsBought = false;
  bool isConfigured = false;
};
