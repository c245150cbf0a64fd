#include <map>

#include "Finger.h"
#include "menu/market/BlackMarketCard.h"
#include "menu/market/BlackMarketPopup.h"
#include "menu/steps/EndlessRewardPopup.h"
#include "partners/BrennetBillingService.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/offers/MarketGame.h"
#include "player/offers/StepsGame.h"
#include "ui/Popups.h"

namespace {

using Amounts = std::map<std::string, int>;  // by the name of a thing

std::string NameOf(const Item& item) {
  if (const auto* key = dynamic_cast<const ItemKey*>(&item)) return "key " + std::to_string(key->subType);
  if (const auto* token = dynamic_cast<const Token*>(&item)) return engine::EnumName(token->subType);
  return engine::EnumName(item.type);
}

// Of all that products hold.
Amounts Owned() {
  auto& wallet = Saved<CurrencyData>();
  const auto& purse = Saved<SecondaryCurrencyData>();
  Amounts all{{"Gem", static_cast<int>(wallet.gem)},
              {"Rune", static_cast<int>(wallet.runes)},
              {"Energy", static_cast<int>(purse.energy)}};
  for (int kind = 0; kind < kKeyKinds; kind++) all["key " + std::to_string(kind)] = wallet.GetKeyCount(kind);
  for (int i = 0; i < static_cast<int>(TokenType::count); i++) {
    all[engine::EnumName(static_cast<TokenType>(i))] = purse.GetToken(static_cast<TokenType>(i));
  }
  for (const auto& each : Saved<GearsData>().blueprints) all["Material"] += each ? each->amount : 0;
  return all;
}

// Cards of products that lie outside the shop's page: what their tiles show is what arrives.
template <class Game>
class Catalogue : public Game {
 protected:
  // Pays that price, also with an advert, and compares what has come with the tiles of its card, which shows another
  // product then.
  void Buy(std::string product, const RewardRow& tiles, const CustomButton& price) {
    Amounts expected = Owned();
    std::string told;
    for (int i = 0; i < tiles.Count(); i++) {
      const Item& shown = *tiles.Tile(i).Shown();
      expected[NameOf(shown)] += shown.GetAmount();
      told += std::to_string(shown.GetAmount()) + " " + NameOf(shown) + "  ";
    }
    Finger::Tap(price);
    this->StepSeconds(5);
    if (Finger::Find("take")) Finger::Tap("take");
    this->StepSeconds(2);
    EXPECT_EQ(Owned(), expected) << product;
    this->RecordProperty(product, told);
    if (CustomPopup* rewards = Popups::Opened("popups/rewards")) rewards->Close();
    this->StepSeconds(3);
  }
};

class MarketCatalogueTest : public Catalogue<MarketGame> {};

TEST_F(MarketCatalogueTest, EachDealGivesItsTiles) {
  Grant();
  Go(SceneEnum::UI);
  StepSeconds(2);
  int deals = 0;
  for (const auto& product : orvell::BrennetBillingService::Shipped()) {
    const std::string& id = product->GetId();
    if (!id.starts_with("market_")) continue;
    const PurchaseType way = id.starts_with("market_free")     ? PurchaseType::Free
                             : id.starts_with("market_advert") ? PurchaseType::RewardedAd
                                                               : PurchaseType::Paid;
    LoadEvent(6, kEvent, [&](Settings& settings) {
      settings.Offers = engine::List<BlackMarketItemData>::New();
      settings.Offers.Add({.products = {id}, .purchaseType = way});
    });
    Market().TryInitialize(0, true);
    auto& popup = *Popups::Get<BlackMarketPopup>("popups/market");
    popup.Open();
    StepSeconds(1.5);
    const auto& card = *popup.scroll->content->Object().Child(0)->Need<BlackMarketCard>();
    Buy(id, *card.prizes, way == PurchaseType::RewardedAd ? *card.adButton : *card.purchaseButton);
    popup.Close();
    StepSeconds(1);
    deals++;
  }
  EXPECT_EQ(deals, 15);
}

class StepsCatalogueTest : public Catalogue<StepsGame> {};

TEST_F(StepsCatalogueTest, EachCardGivesItsTiles) {
  Grant();
  for (const bool isV2 : {false, true}) {
    LoadEvent(6, 20, {}, isV2 ? "step-offer-2" : "step-offer-1");
    Go(SceneEnum::UI);
    StepSeconds(3);
    auto& popup = *Popups::Get<EndlessRewardPopup>(isV2 ? "popups/steps-mine" : "popups/steps-trail");
    if (!popup.isOpen) popup.Open();
    StepSeconds(1.5);
    const auto& data = EndlessRewardData::Of(isV2);
    const int cards = data.remoteData.Offers.Count();
    for (int taken = 0; taken < cards; taken++) {
      const EndlessRewardCard& card = *popup.endlessRewardCards[0];
      const bool isAdvert = card.Shown().purchaseType == PurchaseType::RewardedAd;
      Buy(card.Shown().productId, *card.rewards, isAdvert ? *card.rewardedButton : *card.button);
      ASSERT_EQ(data.currentReward, taken + 1);
    }
    popup.Close();
  }
}

}  // namespace
