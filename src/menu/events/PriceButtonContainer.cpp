#include "menu/events/PriceButtonContainer.h"

#include <algorithm>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Log.h"
#include "engine/ui/Group.h"
#include "menu/events/RewardPanel.h"
#include "player/economy/CurrencyData.h"

COMPONENT(PriceButtonContainer);

namespace {

// What prices can be paid with.
struct Purse {
  ItemType type;
  const char* picture;
  float CurrencyData::* have;
  bool (CurrencyData::*pay)(ContextCategory category, int amount);
};
constexpr Purse kPurses[] = {{ItemType::Gold, "emoji/coin", &CurrencyData::gold, &CurrencyData::TrySpendGold},
                             {ItemType::Gem, "emoji/gem-stone", &CurrencyData::gem, &CurrencyData::TrySpendGem}};

const Purse* PurseFor(const Item& price) {
  const auto* purse = std::ranges::find(kPurses, price.type, &Purse::type);
  return purse == std::end(kPurses) ? nullptr : purse;
}

}  // namespace

void PriceButtonContainer::Awake() {
  for (auto* event : {&*CurrencyData::OnGoldGained, &*CurrencyData::OnGoldSpent, &*CurrencyData::OnGemGained,
                      &*CurrencyData::OnGemSpent}) {
    event->Add(this, [this](int) { ShowPrice(); });
  }
}

void PriceButtonContainer::Initialize(const RemoteRewardData& cost, Bought bought, GemSpend gemSpend) {
  const ItemList items = RewardPanel::GetItemsToShow(cost);
  price = items.IsEmpty() ? nullptr : items[0];
  onBought = std::move(bought), onGemSpend = std::move(gemSpend);
  isPaid = false;
  ToggleButtons(true);
  if (price && !PurseFor(*price)) engine::Log::Error("Nobody can pay a price in {}", price->GetTypeName(true));
  priceButtonGo->Object().SetActive(price != nullptr);
  freeButtonGo->SetActive(!price);
  ShowPrice();
}

void PriceButtonContainer::ShowPrice() {
  if (!price) return;
  const Purse* purse = PurseFor(*price);
  if (!purse) {
    priceButtonGo->Tell(price->GetName());
    return priceButtonGo->Need<CustomButton>()->Disable();
  }
  priceButtonGo->Show({{purse->picture, Saved<CurrencyData>().*purse->have, static_cast<double>(price->GetAmount())}});
}

void PriceButtonContainer::Buy() {
  if (isPaid) return;
  isPaid = !price || Pay();
  const Bought tell = onBought;  // it may close all of this
  tell(isPaid, price ? price->type : ItemType::Gem);
}

bool PriceButtonContainer::Pay() {
  const Purse* purse = PurseFor(*price);
  const bool hasPaid =
      purse && (Saved<CurrencyData>().*purse->pay)(ContextCategory::EventTowerOfFortune, price->GetAmount());
  if (price->type == ItemType::Gem && onGemSpend) onGemSpend(price->GetAmount());
  return hasPaid;
}

void PriceButtonContainer::ToggleButtons(bool state) { Need<engine::Group>()->catchesTouches = state; }
