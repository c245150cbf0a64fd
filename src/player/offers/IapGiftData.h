#pragma once
#include <string>

#include "base/save/Savable.h"
#include "engine/data/Date.h"
#include "player/rewards/RemoteRewardData.h"
#include "player/rewards/RewardData.h"

// What designers set of the gift for a purchase.
struct RemoteIapGiftData {
  bool Enabled = false;
  int MinCumAttempt = -1;  // runs before it is seen; -1: as soon as the player knows the shop
  int TimeLimit = 0;       // seconds since it was first seen; 0: it stays
  RemoteRewardData Day1Rewards, Day2Rewards, Day3Rewards;
  std::string Title1Text;
  bool Title1TextIsKey = false;
  void CheckConfig() const;  // throws when a day would bring nothing
  RECORD(RemoteIapGiftData, Enabled, MinCumAttempt, TimeLimit, Day1Rewards, Day2Rewards, Day3Rewards, Title1Text,
         Title1TextIsKey)
};

// The gift for the player's first purchase: something at once, a day later, and a day after that. Days count from 0.
class IapGiftData : public Savable {
 public:
  static constexpr int kDays = 3;

  engine::DateTime FirstPurchaseDate, FirstSeenDate;  // in UTC; the smallest date: not yet
  engine::List<bool> daysClaimed = engine::List<bool>::New(kDays);
  RemoteIapGiftData remoteData;

  void TryInitialize();  // call it after each purchase with money

  // These change nothing.
  bool IsThere() const;   // the player can have it, or could for a purchase
  bool IsLocked() const;  // he has bought nothing yet
  bool IsClaimable(int day) const;
  bool IsClaimed(int day) const { return daysClaimed[day]; }
  bool AnyClaimable() const;
  bool AllClaimed() const;
  int MaxAvailableDay() const;
  int CurrentDayIndex() const;             // the first day whose gift waits, else the last one that has come
  double GetTimeRemaining(int day) const;  // seconds until it comes
  engine::DateTime GetCloseTime() const;   // the smallest date: it has no time limit
  double GetDurationRemaning() const;      // seconds until then
  RewardData GetRewardData(int day) const;

  bool IsAvailable();       // as IsThere, but notes that it was seen; call it as the player comes home
  ItemList Claim(int day);  // gives the day's gift; an absent list: there is none now

  void LoadRemoteData() override;
  RECORD(IapGiftData, FirstPurchaseDate, FirstSeenDate, daysClaimed, (remoteData, NotStored()))

 private:
  void MendDates();
};
