#include "menu/market/BlackMarketCard.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/texts/LanguageManager.h"
#include "engine/ui/Timelines.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/NavMenuController.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

COMPONENT(BlackMarketCard);

namespace {

BlackMarketData& Market() { return Saved<BlackMarketData>(); }

// The store keeps it with the payment.
std::string ToOfferId(const BlackMarketItemData& deal) { return fmt::format("market {} {}", deal.seed, deal.stageId); }

// Gives what the player saw as he paid, even if other deals have come since, or the program was started anew.
ItemList GiveDeal(const IBaseIAPProduct& product, const std::string& offerId) {
  int seed = 0, stageId = 0;
  if (std::sscanf(offerId.c_str(), "market %d %d", &seed, &stageId) != 2) return {};
  return Market().Claim(seed, BlackMarketItemData::ContentOf(product, stageId, seed));
}
SOLD(BlackMarket, &GiveDeal);

// In the menu, whether the market is still open or not.
bool ShowBought(const ItemList& bought) {
  if (!*NavMenuController::instance) return false;
  Popups::Get<RewardsPopup>("popups/rewards")->Open(bought);
  return true;
}

}  // namespace

void BlackMarketCard::Initialize(const BlackMarketDeal& shown) {
  deal = shown;
  content = deal->GetRewardData();
  prizes->Show(content->GetItemsToShow());
  valueGo->SetActive(deal->valueRatio > 0);
  valueText->Show("ui_store_dealDesc", deal->valueRatio);
  cardBg->color = colors[std::clamp(deal->bgType, 0, colors.Count() - 1)];
  ShowPrice();
  isStamped = deal->claimed;
  Need<engine::Timelines>()->Play(isStamped ? "claimed" : "open").Complete();
}

void BlackMarketCard::ShowPrice() {
  const bool isAdvert = deal->purchaseType == PurchaseType::RewardedAd,
             isFree = deal->purchaseType == PurchaseType::Free;
  adButton->Object().SetActive(isAdvert);
  purchaseButton->Object().SetActive(!isAdvert);
  purchaseButton->Need<engine::Image>()->SetPicture(pictures[std::clamp(deal->bgType, 0, pictures.Count() - 1)]);
  auto* shine = purchaseButton->Need<engine::Timelines>();
  if (isFree) {
    purchaseButton->text->SetKey("ui_free");
    shine->Play("shine");
  } else {
    purchaseButton->text->SetText(deal->GetProduct()->GetPriceString());
    shine->Stop();
  }
}

Sale BlackMarketCard::GetSale() const {
  using enum PurchaseType;
  const auto give = [seed = deal->seed, content = *content] { return Market().Claim(seed, content); };
  if (deal->purchaseType == Paid) {
    return {.with = PayWith::Money,
            .product = deal->GetProduct()->GetId(),
            .offerId = ToOfferId(*deal),
            .menu = IapMenu::BLACK_MARKET};
  }
  if (deal->purchaseType == Free) return {.with = PayWith::Nothing, .give = give};
  return {.with = PayWith::Advert, .attempts = RewardedType::BlackMarket, .give = give};
}

void BlackMarketCard::Buy() {
  if (deal->claimed) return ShowToast();
  if (Market().IsAvailable() && !deal->ProductIsNull()) GetSale().Pay(&ShowBought);
}

const char* BlackMarketCard::TimeKey() {
  return Market().GetNextReset() < Market().GetCloseTime() ? "ui_market_refreshIn" : "ui_market_closesIn";
}

void BlackMarketCard::ShowToast() {
  const std::string time = LanguageManager::GetShortRemainingTimeString(std::max(Market().GetSecondsToReset(), 0));
  ToastManager::ShowToast(engine::FillIn(LanguageManager::GetString(TimeKey()), time), ToastType::Warning, false);
}

bool BlackMarketCard::TryStamp() {
  if (!deal || std::exchange(isStamped, deal->claimed) == deal->claimed) return false;
  Need<engine::Timelines>()->Play("take");
  return true;
}
