#pragma once
#include "engine/ui/Timelines.h"
#include "player/offers/OfferData.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/UITimer.h"
#include "ui/items/RewardTile.h"

// A prize of the meter: after how many adverts it comes.
class RewardMeterItem final : public engine::Component {
 public:
  engine::Ref<RewardTile> rewardItem;
  engine::Ref<engine::Text> rewardCount;
  engine::Color reached;  // of the number, once so many were seen

  void Show(const RewardedMeterReward& stop, int count);
  RECORD(RewardMeterItem, rewardItem, rewardCount, reached)
};

// The little cinema: each advert fills a bar, and with some of them comes a prize at once. It is an offer that sells
// nothing, open for some days.
class RewardMeterPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Rect> itemParent;  // all prizes but the last, which is on the screen
  engine::Ref<RewardMeterItem> finalItem;
  engine::Ref<engine::Rect> bar;
  engine::Ref<engine::Image> fill;
  engine::Ref<UITimer> timeText;
  engine::Ref<engine::Text> adCountText, mainText;
  engine::Ref<CustomButton> button;
  engine::AssetRef item = "popups/reward-meter-item";

  static std::shared_ptr<OfferData> Offer();  // null: there is none with prizes

  void Open() override;
  void OnButtonClick();
  RECORD_OF(RewardMeterPopup, CustomPopup, itemParent, finalItem, bar, fill, timeText, adCountText, mainText, button,
            item)
  ACTIONS_OF(RewardMeterPopup, CustomPopup, OnButtonClick)

 private:
  void Refresh();
};
