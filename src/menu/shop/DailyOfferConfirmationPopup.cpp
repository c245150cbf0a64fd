#include "menu/shop/DailyOfferConfirmationPopup.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "player/economy/CurrencyData.h"

COMPONENT(DailyOfferConfirmationPopup);

void DailyOfferConfirmationPopup::InitializeAndOpen(const ItemPtr& item, const Sale& sale,
                                                    std::function<void()> whenBought) {
  action = std::move(whenBought);
  hold = Sale::Hold();
  title->Write([item] { return item->GetName(); });
  rewardItem->Show(item, false);
  const auto& wallet = Saved<CurrencyData>();
  const bool isGold = sale.with == PayWith::Gold;
  button->Show({{isGold ? "emoji/coin" : "emoji/gem-stone", isGold ? wallet.gold : wallet.gem,
                 static_cast<double>(sale.price)}});
  Open();
}

void DailyOfferConfirmationPopup::Buy() {
  const auto pay = std::exchange(action, {});
  Close();
  if (pay) pay();
}

void DailyOfferConfirmationPopup::OnClosed() { hold = nullptr; }
