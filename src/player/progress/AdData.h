#pragma once
#include <functional>
#include <string>

#include "base/save/Savable.h"
#include "engine/core/Owner.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Record.h"

ENUM(RewardedType, Revive, SmallChest, MegaChest, Energy, Gold, Reroll, Nightguard, NightguardGem, DailyOffer, GoldFree,
     EnergyGem, EndlessReward, RouletteFree, RouletteRewarded, RouletteGem, ReviveBossRush, SmallHeroChest, RewardMeter,
     Snitch, AdQuest, TowerOfFortune, BlackMarket, Mail, count);
ENUM(InterstitialType, MetaLevelUp, EndgameContinue, LuckyChest, GameplayLevelUp, count);

// The service that shows adverts. Without it there are none.
class AdPresenter {
 public:
  virtual ~AdPresenter() = default;
  // Whether there is one. At its end one of the calls comes: he has earned his reward, or closed it before. When none
  // has appeared for three seconds `onFailure` comes, and the player goes on; one that he sees later still brings
  // `onSuccess`, whatever he does by then. None comes once their owner is gone: an advert may outlive the screen that
  // asked for it.
  bool TryShowRewarded(RewardedType type, const engine::OwnerRef& owner, std::function<void()> onSuccess,
                       std::function<void()> onFailure = nullptr);
  virtual void ShowInterstitial(const std::string& placement) = 0;
  virtual void ShowAttemptToast(int secondsToNext) = 0;  // negative: not known without the server's time

 private:
  virtual bool ShowRewarded(RewardedType type, std::function<void()> onSuccess, std::function<void()> onFailure) = 0;
};

// How often a rewarded advert, or what is counted like one, may still be had. Attempts come back one by one.
struct RewardedAdData {
  RewardedType type = RewardedType::Revive;
  int cooldown = 0, maxAttempts = 0, currentAttempts = 0;
  engine::DateTime lastAttemptGainTime;  // in UTC
  bool maxed = false;
  bool fullNotification = false;  // became full and nobody has looked

  void Initialize(RewardedType kind, int cd, int max, bool firstTime);
  bool IsAvailable();
  bool TryShowAd(const engine::OwnerRef& owner, std::function<void()> onSuccess,
                 std::function<void()> onFailure = nullptr);
  bool TryFree(bool showToast);
  bool CanSpend();
  void SpendAttempt();
  void GainAttempt(int amount);
  void GainMaxAttempts() { GainAttempt(maxAttempts); }
  void SetMaxed(bool value);
  void CheckAttemptTimer();
  std::string GetString() const;
  std::string GetWaitString() const;  // time until the next advert; empty if there is one or the time isn't known
  void ShowAttemptToast() const;
  bool GetFullNotification();
  void ResetFullNotification();
  int SecondsToNext() const;  // -1 without the server's time
  RECORD(RewardedAdData, type, cooldown, maxAttempts, currentAttempts, lastAttemptGainTime, maxed, fullNotification)
};

// A moment of the game at which an advert may come by itself.
struct InterstitialData {
  InterstitialType Type = InterstitialType::MetaLevelUp;
  int Frequency = 0;               // seconds between two
  engine::DateTime LastShownTime;  // in UTC
  bool Enabled = false;

  void Initialize(InterstitialType type, bool enabled, int frequency);
  bool IsReady();  // whether one may come now; then it counts as shown
  void TryShowInterstitial();
  RECORD(InterstitialData, Type, Frequency, LastShownTime, Enabled)
};

class AdData : public Savable {
 public:
  int adCount = 0;  // how many adverts were ever requested
  engine::List<RewardedAdData> rewardedAdData;
  engine::List<InterstitialData> interstitialData;

  RewardedAdData& GetRewardedAdData(RewardedType type) { return rewardedAdData[static_cast<int>(type)]; }
  InterstitialData& GetInterstitialData(InterstitialType type) { return interstitialData[static_cast<int>(type)]; }

  void OnEveryLoad() override;

  RECORD(AdData, adCount, rewardedAdData, interstitialData)
};
