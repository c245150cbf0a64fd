#pragma once
#include <functional>

#include "ui/CustomPopup.h"
#include "ui/PriceButton.h"
#include "ui/buying/Sale.h"
#include "ui/items/RewardTile.h"

// Asks whether to buy one of the daily offers. While it is open they stay, even if a new day begins.
class DailyOfferConfirmationPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> title, about;
  engine::Ref<RewardTile> rewardItem;
  engine::Ref<PriceButton> button;

  void InitializeAndOpen(const ItemPtr& item, const Sale& sale, std::function<void()> action);
  void Buy();
  void OnClosed() override;
  RECORD_OF(DailyOfferConfirmationPopup, CustomPopup, title, about, rewardItem, button)
  ACTIONS_OF(DailyOfferConfirmationPopup, CustomPopup, Buy)

 private:
  std::function<void()> action;
  std::shared_ptr<const void> hold;
};
