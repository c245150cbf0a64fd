#pragma once
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// Offers, now and then, to take the levels off all gear that isn't worn.
class SalvageAllPopup final : public CustomPopup {
 public:
  static constexpr int kMostShown = 12;

  engine::Ref<engine::Rect> itemContainer;
  engine::Ref<CustomButton> salvageButton;  // what is paid back flies from this button

  // The player comes to his gear: opens when it is time. False when this visit doesn't count.
  static bool Trigger();

  void Open() override;
  void SalvageAll();
  RECORD_OF(SalvageAllPopup, CustomPopup, itemContainer, salvageButton)
  ACTIONS_OF(SalvageAllPopup, CustomPopup, SalvageAll)
};
