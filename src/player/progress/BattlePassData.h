#pragma once
#include <array>
#include <memory>
#include <optional>
#include <string>

#include "base/save/Savable.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "player/progress/QuestData.h"
#include "player/progress/RemoteBattlePassData.h"

struct BattlePassEventInfo;

// What a player has done of one season.
struct BattlePassSeason {
  engine::List<std::array<bool, 2>> _rewardClaims;  // by tier: the free reward, that of the Magic Pass
  std::shared_ptr<QuestData> _questData, _bankQuestData;
  bool _isPremium = false;
  std::string _eventKey;  // the calendar's id of it; empty: the season is yet to be found
  bool _startShown = false;
  int _lastSeenStep = 1;
  float _taskPart = 1;    // of its task's targets, which `_questData` counts by
  int _paidBankGems = 0;  // when its end was celebrated already, by a clock that was ahead
  RECORD(BattlePassSeason, _rewardClaims, _questData, _bankQuestData, _isPremium, _eventKey, _startShown, _lastSeenStep,
         _taskPart, _paidBankGems)
};

// The pass: battles open the tiers of a season, and each tier holds a reward for everybody and one for who has bought
// the Magic Pass. Tiers count from 0 here; players and analytics count from 1.
//
// Whoever shows it waits for IsLoaded(), and calls HandleEventInfos() at each arrival at home. From then on:
//   IsInitialized()       there is a season, and its battles count
//   !IsEventFinished()    it runs: the button stands at home
//   !IsStartPopupShown()  its beginning is due:  StartPopupShown()
//   IsEventFinished()     its end is due:  ClaimEndRewards(), and the next season is there
// Who never saw a season never hears of its end.
class BattlePassData : public Savable, public BattlePassSeason {
 public:
  // ---- The season
  static void AddEventInfo(std::shared_ptr<const BattlePassEventInfo> info);  // the calendar tells of a season
  void HandleEventInfos();  // finds the season that runs now, and lets its battles count once the pass is open
  bool IsLoaded() const;    // the calendar was asked
  bool IsAvailable() const;
  bool IsInitialized() const { return initialized; }
  bool HasEventInfo() const { return GetEventInfo() != nullptr; }
  bool IsEventFinished() const;
  double GetRemainingTime() const;                         // in seconds; negative when it is over
  engine::DateTime GetEndTime() const { return endTime; }  // in UTC
  bool IsStartPopupShown() const { return _startShown; }
  void StartPopupShown();
  std::string GetId() const;  // the asset of its look
  int GetGroupPriority() const { return remoteData ? remoteData->groupPriority : 0; }
  int GetSeasonNumber() const { return remoteData ? remoteData->seasonNum : 0; }

  // In the player's language of now.
  std::string GetTitle() const;
  std::string GetSeasonNumberText() const;
  std::string GetQuestInfoText() const;  // what opens tiers
  std::string GetQuestBonusBankMainText() const;
  std::string GetQuestBonusBankProgressText() const;

  // ---- Tiers
  int GetStepCount() const { return remoteData ? remoteData->questData.steps.Count() : 0; }
  // The tier that the player works at; the last one when all are open. With `true`: how many are open.
  int GetCurrentStep(bool incrementIfFinished) const;
  bool IsFinished() const;         // all tiers are open
  int GetCurrentProgress() const;  // within the present tier
  int GetCurrentTarget() const;
  bool IsLocked(int tier) const { return tier >= GetCurrentStep(true); }
  // As the player saw it last: those that opened since have yet to be shown.
  bool IsLockedLastSeen(int tier) const { return tier >= _lastSeenStep; }
  int GetLastSeenStep() const { return _lastSeenStep; }
  bool HasStepsToAnimate() const { return _lastSeenStep != GetCurrentStep(true); }
  void UpdateLastSeenStep();

  // Some rewards are drawn: whoever asks gets the same ones, up to the claim.
  RewardData GetReward(int tier, bool isPremium) const;
  bool IsClaimed(int tier, bool isPremium) const;
  bool IsClaimable(int tier, bool isPremium) const;
  int GetClaimableRewardCount() const;
  ItemList GetAllUnclaimedRewards() const;      // of all tiers, locked ones too
  ItemList TryClaim(int tier, bool isPremium);  // gives it, and returns what it was; absent when it isn't due

  // Opening the present tier at once, for gems.
  bool CanSkipTier() const;  // false as well when the season is over or nothing is left to open
  bool HasSkipTierPopup() const { return !remoteData || !remoteData->skipTierNoPopup; }  // asks before
  int GetStepCost(int tier) const;
  int GetStepCost() const { return GetStepCost(GetCurrentStep(false)); }  // of the present tier
  bool TrySkipStep();  // pays and opens it; false and nothing else when the gems are short or there is none

  // ---- The Magic Pass
  bool IsPremium() const { return _isPremium; }
  std::string GetPremiumProductId() const { return remoteData ? remoteData->premiumPriceProduct : ""; }
  RewardData GetPremiumClaimRewardData() const;  // a gift that comes with it
  RewardData GetShowcaseRewardData() const;
  // It was paid for. Returns the gift to be shown; empty when the pass is kept for the next season, or until the
  // calendar has told which season runs.
  ItemList AddPaidPass();
  ItemList TakeLateGift();  // the gift of a pass that was kept so, once it has been given; then nothing
  static inline engine::Static<engine::Event<>> OnPremiumBought;

  // ---- The bank: with the Magic Pass it fills with gems once all tiers are open. The season's end pays it.
  bool IsBankAvailable() const { return _isPremium && IsFinished(); }
  bool IsBankFinished() const;
  int GetCurrentBankStep() const;
  int GetBankCurrentProgress() const;
  int GetBankCurrentTarget() const;
  int GetBankTotalGem() const;

  // Pays all that was earned, and ends the season. Nothing happens while it runs.
  ItemList ClaimEndRewards();

  void OnEveryLoad() override;

 private:
  static constexpr int kEndedSeasons = 3;

  std::shared_ptr<const BattlePassEventInfo> GetEventInfo() const;
  void SetLiveOps(const BattlePassEventInfo& info);
  bool RestoreEnded();
  void RemoveEventInfo(const std::string& key);
  bool IsSet() const { return endTime != engine::DateTime(); }
  void Follow();
  bool HasTakenPart() const;
  bool IsNobodysLoss() const;
  void Drop();
  void Initialize();
  void FollowStage();
  void FitToTiers();
  void OnProgress();
  void OnBossReached(CustomEventType, int, bool);
  void TryIncrementStep(bool isSkip, bool isInitial);
  void SkipStep(bool isInitial);
  void UpdateBankQuest();
  void TryIncrementBankStep();
  ItemList EnablePremium();
  RewardData Draw(const RemoteRewardData& reward, int place) const;

  engine::List<BattlePassSeason> _endedSeasons = engine::List<BattlePassSeason>::New();  // the latest come last
  int _paidPasses = 0;  // paid for, and not used for a season yet

  bool _isGiftLate = false;

  std::optional<RemoteBattlePassData> remoteData;
  engine::DateTime startTime, endTime;
  bool initialized = false, isBankOpen = false;

  RECORD_OF(BattlePassData, BattlePassSeason, _endedSeasons, _paidPasses, _isGiftLate, (remoteData, NotStored()),
            (startTime, NotStored()), (endTime, NotStored()), (initialized, NotStored()), (isBankOpen, NotStored()))
};
