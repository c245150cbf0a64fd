#pragma once
#include "base/time/EverySecond.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardRow.h"

// The watchtower: what it has gathered, how fast it does, and until when. All of it moves on each second.
class IdleEarningsPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> view, treasure;  // the tower by day or night, and the heap below it
  engine::Ref<RewardRow> uiRewards;
  engine::Ref<engine::Text> goldPerHourText, xpPerHourText;
  engine::Ref<engine::Text> timePassedText, maxEarningText;
  engine::Ref<engine::Image> timeFill;
  engine::Ref<engine::SceneObject> nightGuardNotif;
  engine::Ref<CustomButton> claimButton;

  void Open() override;
  void Claim();
  void OpenNightGuard();
  void Update() override;
  RECORD_OF(IdleEarningsPopup, CustomPopup, view, treasure, uiRewards, goldPerHourText, xpPerHourText, timePassedText,
            maxEarningText, timeFill, nightGuardNotif, claimButton)
  ACTIONS_OF(IdleEarningsPopup, CustomPopup, Claim, OpenNightGuard)

 private:
  void UpdateUI();
  void UpdateRewards();
  void ShowTime();
  void ShowScene(bool atOnce);
  void DropCoin();

  std::string shown;  // the rewards on the tiles
  int heap = 0;       // the size of the one that is seen
  bool isNight = false;
  EverySecond second;
};
