#include "menu/shop/DailyOfferConfirmationPopup.h"

#include <utility>

COMPONENT(DailyOfferConfirmationPopup);

void DailyOfferConfirmationPopup::InitializeAndOpen(const ItemPtr& item, const Sale& sale,
                                                    std::function<void()> whenBought) {
  action = std::move(whenBought);
  hold = Sale::Hold();
  title->Write([item] { return item->GetName(); });
  about->Write([item] { return item->GetDescription(); });
  rewardItem->Show(item, false);
  button->Show({sale.Cost()});
  Open();
}

void DailyOfferConfirmationPopup::Buy() {
  const auto pay = std::exchange(action, {});
  Close();
  if (pay) pay();
}

void DailyOfferConfirmationPopup::OnClosed() { hold = nullptr; }
