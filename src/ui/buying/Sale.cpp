#include "ui/buying/Sale.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "ui/ToastManager.h"
#include "ui/buying/MiniShopPopup.h"

namespace {

engine::Static<std::weak_ptr<const void>> held;

bool IsSmallShop(IapMenu menu) { return menu >= IapMenu::MINISHOP_TOF_JOIN; }

}  // namespace

std::shared_ptr<const void> Sale::Hold() {
  std::shared_ptr<const void> hold = held->lock();
  if (!hold) held = hold = std::make_shared<char>();
  return hold;
}
bool Sale::IsHeld() { return !held->expired(); }

bool Sale::IsSame(const Sale& other) const {
  return with == other.with && price == other.price && product == other.product;
}

Price Sale::Cost() const {
  const auto& wallet = Saved<CurrencyData>();
  const bool isGold = with == PayWith::Gold;
  return {isGold ? "emoji/coin" : "emoji/gem-stone", isGold ? wallet.gold : wallet.gem, static_cast<double>(price)};
}

void Sale::ShowCost(PriceButton& at) const {
  const auto show = [&at, sale = Sale{.with = with, .price = price}](int) { at.Show({sale.Cost()}); };
  for (auto* event : {&*CurrencyData::OnGoldGained, &*CurrencyData::OnGoldSpent, &*CurrencyData::OnGemGained,
                      &*CurrencyData::OnGemSpent}) {
    event->RemoveAll(&at);  // the price before
    event->Add(&at, show);
  }
  show(0);
}

void Sale::Pay(Show show) const {
  if (with == PayWith::Money) return Buy(std::move(show));
  if (with == PayWith::Advert) {
    return Watch(attempts, [sale = *this, show = std::move(show)] { sale.Deliver(show); });
  }
  RewardedAdData* counted = attempts == RewardedType::count ? nullptr : &Saved<AdData>().GetRewardedAdData(attempts);
  if (counted && !counted->CanSpend()) return;
  if (!TrySpend()) return LeadToMore(with == PayWith::Gold ? ItemType::Gold : ItemType::Gem, menu);
  if (counted) counted->SpendAttempt();
  Deliver(show);
}

bool Sale::TrySpend() const {
  if (with == PayWith::Nothing) return true;
  auto& wallet = Saved<CurrencyData>();
  return with == PayWith::Gold ? wallet.TrySpendGold(category, price) : wallet.TrySpendGem(category, price);
}

void Sale::Watch(RewardedType attempts, std::function<void()> earned) {
  AdData& adverts = Saved<AdData>();  // its reward is given wherever the player is then
  const auto hold = std::make_shared<std::shared_ptr<const void>>(Hold());  // not for an advert that may never appear
  adverts.GetRewardedAdData(attempts).TryShowAd(
      &adverts, [earned = std::move(earned), hold] { earned(); }, [hold] { hold->reset(); });
}

void Sale::GiveForAdvert(RewardedType attempts, std::function<ItemList()> give, Show show) {
  Watch(attempts, [give = std::move(give), show = std::move(show)] { Present(give(), show); });
}

void Sale::GiveInstead(const ItemList& items) {
  ConvertedPlayerData::CollectRewards(ContextCategory::RewardedAd, items, true);
  IapManager::unseen->AddAll(items);
}

void Sale::Buy(Show show) const {
  const auto bought = [hold = Hold(), show = std::move(show)](const ItemList& items) {
    const bool isSeen = show && show(items);
    OnSold->RaiseSafely("a sale");
    return isSeen;
  };
  IapManager::OnPurchaseClicked(product, menu, bought, nullptr, offerId);
}

void Sale::Deliver(const Show& show) const {
  const ItemList items = give();
  if (with != PayWith::Nothing) SfxManager::PlayMetaSfx(MetaType::Buy);
  Present(items, show);
  OnSold->RaiseSafely("a sale");
}

void Sale::Present(const ItemList& given, const Show& show) {
  if (!show || !show(given)) IapManager::unseen->AddAll(given);
}

void Sale::LeadToMore(ItemType lacking, IapMenu from) {
  const bool isGold = lacking == ItemType::Gold;
  if (from == IapMenu::SHOP) return LeadToShop(lacking);
  if (IsSmallShop(from)) return ToastManager::Show(isGold ? "ui_toast_gold" : "ui_toast_Gems");
  isGold ? MiniShopPopup::OpenGold(from) : MiniShopPopup::Open(from);
}
