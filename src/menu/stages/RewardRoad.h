#pragma once
#include "menu/stages/StageRewardContainer.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardRow.h"

// The rewards for bosses, in the order of the stages: the player claims one after the other.
class RewardRoad final : public CustomPopup {
 public:
  engine::Ref<engine::Text> text;  // tells what to do for the next reward
  engine::Ref<CustomButton> claimButton;
  engine::Ref<RewardRow> rewardItems;
  engine::Ref<engine::Rect> containerHolder;  // six stops; the third is the next reward

  void Open() override;
  void Close() override;
  void Claim();
  RECORD_OF(RewardRoad, CustomPopup, text, claimButton, rewardItems, containerHolder)
  ACTIONS_OF(RewardRoad, CustomPopup, Claim)

 private:
  void InitializeContainers();
  void UpdateRewards();
  void UpdateButton();
  void MoveBossContainers();
  void EndMove();
  engine::Task<> GoHome();

  std::vector<engine::Ref<StageRewardContainer>> bossContainers;
  engine::Sequence moveContainerSequence;
  bool locked = false;  // the stops are moving
  engine::Task<> leaving;
};
