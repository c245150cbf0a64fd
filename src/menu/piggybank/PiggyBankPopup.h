#pragma once
#include "engine/ui/Timelines.h"
#include "player/items/Item.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/PiggyBankBar.h"
#include "ui/UITimer.h"

// The piggy bank: what runs have put aside, and one purchase that gives all of it.
class PiggyBankPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Timelines> piggy;
  engine::Ref<PiggyBankBar> bar;
  engine::Ref<UITimer> timerText;
  engine::Ref<engine::SceneObject> valueObject, discountObject;  // badges
  engine::Ref<engine::Text> valueText, discountText;
  engine::Ref<engine::Text> titleText, statusText;
  engine::Ref<CustomButton> buttonImage;
  engine::Ref<engine::Text> currentGemText, priceText;

  void Open() override;
  void Close() override;
  void OnClaimPressed();
  void OnInfoPressed();
  RECORD_OF(PiggyBankPopup, CustomPopup, piggy, bar, timerText, valueObject, discountObject, valueText, discountText,
            titleText, statusText, buttonImage, currentGemText, priceText)
  ACTIONS_OF(PiggyBankPopup, CustomPopup, OnClaimPressed, OnInfoPressed)

 private:
  void Initialize();
  void ShowTime();
  void ShowBadges(int gems);
  void UpdateState(double gems);
  void OnBought(const ItemList& gems);

  std::string look;  // of the piggy
  double shownGems = 0;
  engine::Tween payout;
};
