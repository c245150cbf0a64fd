#include "run/screens/ReviveOffer.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "player/items/ItemKinds.h"
#include "player/offers/OffersData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/rewards/IBaseIAPProduct.h"
#include "player/rewards/RewardData.h"
#include "ui/buying/IapManager.h"

using orvell::OrvellFramework;

COMPONENT(ReviveOffer);

namespace {

std::shared_ptr<OfferData> Offer() { return Saved<OffersData>().GetOfferDataFromGroupId(OfferData::kRevive); }

ItemList Give(const IBaseIAPProduct& product, const std::string& offerId) {
  if (offerId != OfferData::kRevive) return {};
  const RewardData held = IapManager::ContentOf(product);
  ConvertedPlayerData::CollectRewards(ContextCategory::ReviveOffer, held.GetItemsToGain(), true);
  if (const auto offer = Offer()) offer->OnBought();
  return held.GetItemsToShow();
}
SOLD(ReviveOffer, &Give);

void Write(engine::Text& text, const std::string& words, bool isKey) {
  text.Object().SetActive(!words.empty());
  isKey ? text.SetKey(words) : text.SetText(words);
}

// What is of no use here flies nowhere.
bool IsForRuns(const Item& item) {
  const auto* token = dynamic_cast<const Token*>(&item);
  return item.type == ItemType::Gem || (token && token->subType != TokenType::NIGHTGUARD);
}

}  // namespace

void ReviveOffer::Init() {
  const auto offer = Offer();
  const auto product = offer ? OrvellFramework::GetProduct(offer->Settings().IapID) : nullptr;
  const bool isThere = product && offer->CanBeShown(OfferTriggerType::None);
  Object().SetActive(isThere);
  if (!isThere) return;
  const OfferSettings& settings = offer->Settings();
  rewards->Show(IapManager::ContentOf(*product).GetItemsToShow());
  buyButton->text->SetText(product->GetPriceString());
  Write(*titleText, settings.Title, settings.TitleIsKey);
  Write(*subtitleText, settings.SubTitle, settings.SubTitleIsKey);
  ShowDeal(settings.DiscountPercentage, settings.ExtraValuePercentage);
  Need<engine::Group>()->catchesTouches = true;
  Need<engine::Timelines>()->Play("open");
  offer->OnShown();
}

void ReviveOffer::ShowDeal(int discount, int extra) {
  dealGo->SetActive(discount > 0 || extra > 0);
  discount > 0 ? dealText->Show("ui_offer_deal", discount) : dealText->Show("ui_offer_value", extra);
}

// Told first: the store may refuse at once.
void ReviveOffer::OnClick() {
  OnReviveOfferClicked.RaiseSafely("the pack of the revive screen");
  IapManager::OnPurchaseClicked(
      Offer()->Settings().IapID, IapMenu::REVIVE_OFFER,
      [strip = engine::Ref<ReviveOffer>(this)](const ItemList&) { return strip && strip->OnBought(); },
      [strip = engine::Ref<ReviveOffer>(this)] {
        if (strip) strip->OnReviveFailed.RaiseSafely("the pack of the revive screen");
      },
      OfferData::kRevive);
}

bool ReviveOffer::OnBought() {
  for (int i = 0; i < rewards->Count(); i++) {
    if (IsForRuns(*rewards->Tile(i).Shown())) rewards->Tile(i).Flow();
  }
  Need<engine::Group>()->Rest();  // what can't be seen must not sell another one
  Need<engine::Timelines>()->Play("close");
  OnReviveBought.RaiseSafely("the pack of the revive screen");
  return true;
}
