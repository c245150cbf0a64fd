#pragma once
#include "base/save/Savable.h"
#include "engine/data/Date.h"
#include "player/items/Item.h"
#include "player/progress/StageNeighbours.h"

// What the watchtower has gathered while nobody played, and what its night guard brings at once. Each hour pays by the
// stage that the player had reached then.
class IdleEarningsSaveData : public Savable, public IIdleEarnings {
 public:
  int currentSeed = 1, nightGuardSeed = 10000;  // of the pieces that the next claim and the next guard bring
  engine::DateTime lastNotificationTime;        // when the player last looked; both dates are in UTC
  engine::DateTime lastSaveTime;                // since then the tower gathers on `lastStage`
  engine::Map<int, double> stageTimeDict = engine::Map<int, double>::New();  // seconds on earlier stages, by index
  // Parts of pieces that the last claim couldn't pay.
  engine::Map<ItemType, double> remainingRewards{
      {ItemType::Gold, 0.0}, {ItemType::Material, 0.0}, {ItemType::Xp, 0.0}, {ItemType::Gear, 0.0}};
  int lastStage = 0;

  static bool IsOpen();  // the player has unlocked it

  static double maxHoursInSeconds();              // the tower holds no more than so long
  engine::TimeSpan TimePassed(bool total) const;  // that pays; not the total: on the present stage alone
  engine::TimeSpan TimeToMax() const;             // until the tower is full
  engine::TimeSpan TimeToFiveMinutes() const;     // until it can be claimed; negative from then on
  bool HighlightCheck() const;                    // the tower is full
  bool NotificationCheck() const;                 // the player hasn't looked for long
  void ResetNotification();                       // he looks

  void SaveStage() override;
  void CheckLastStage() override;

  int GetGoldPerHour() const;
  double GetXpPerHour() const;
  ItemList GetRewards() const;            // what a claim would give now
  ItemList GetNightGuardRewards() const;  // what the guard would bring now

  void RewardClaimedInitial();  // a new tower is half full
  // Both return what is to be given now.
  ItemList RewardClaimed();  // the tower is empty from then on
  ItemList NightguardClaimed();

  void OnEveryLoad() override;

  RECORD(IdleEarningsSaveData, currentSeed, nightGuardSeed, lastNotificationTime, lastSaveTime, stageTimeDict,
         remainingRewards, lastStage)

 private:
  engine::Map<ItemType, double> GetEarned() const;
};
