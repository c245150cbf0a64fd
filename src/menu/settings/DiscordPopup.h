#pragma once
#include "engine/ui/Text.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardTile.h"

// Invites the player to where others meet. He is rewarded for his first visit.
class DiscordPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Image> buttonImage;
  engine::Ref<engine::Text> label;
  engine::Ref<RewardTile> uiRewardItem;
  engine::AssetRef greenButton, blueButton;  // after the first visit and before it

  void Open() override;
  void OpenDiscord();
  RECORD_OF(DiscordPopup, CustomPopup, buttonImage, label, uiRewardItem, greenButton, blueButton)
  ACTIONS_OF(DiscordPopup, CustomPopup, OpenDiscord)

 private:
  void InitializeVisuals();
  void GiveRewards();
};
