#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "menu/shell/Features.h"
#include "menu/shell/GoNow.h"
#include "menu/shop/DailyOfferConfirmationPopup.h"
#include "menu/shop/DailyOffersData.h"
#include "menu/shop/StorePanel.h"
#include "player/items/ItemKinds.h"
#include "ui/Popups.h"
#include "ui/Rows.h"
#include "ui/buying/Ware.h"

namespace {

DailyOffersData& Daily() { return Saved<DailyOffersData>(); }
bool IsEnabled() { return orvell::OrvellFramework::Settings().dailyOffersEnabled && Daily().remoteData; }
bool IsOpen() { return IsEnabled() && Saved<FeatureUnlockData>().newFeaturePopupDailyOffersComplete; }

// Shards are among them: heroes come first.
FEATURE(
    DailyOffers, .isDue = &FeatureUnlockData::showNewFeatureDailyOffers,
    .isOpen = &FeatureUnlockData::newFeaturePopupDailyOffersComplete,
    .condition =
        [] {
          return IsEnabled() && Saved<FeatureUnlockData>().IsHeroFeatureUnlocked() &&
                 FeatureUnlockData::FeatureUnlockCondition(FeatureType::DAILYOFFER);
        },
    .title = "ui_store_daily", .about = "ui_store_daily_about", .picture = "emoji/wrapped-gift",
    .event = "daily_offers", .opened = [] { StorePanel::justUnlocked = StoreSection::DailyOffers; });

QUEST_PLACE(
    DailyOffers, .kinds = {BuyXDailyOfferItems, CollectXFreeGemsFromStore}, .panel = 0,
    .open = [] { (*StorePanel::instance)->GoToCategory(StoreSection::DailyOffers); }, .isThere = &IsOpen,
    .feature = FeatureType::DAILYOFFER);

Sale SaleOf(const DailyOfferPtr& offer) {
  const bool isGift = offer->priceType == ConvertablePriceType::Rewarded, isFirst = offer->collectAmount == 0;
  return {.with = isGift                                           ? isFirst ? PayWith::Nothing : PayWith::Advert
                  : offer->priceType == ConvertablePriceType::Gold ? PayWith::Gold
                                                                   : PayWith::Gems,
          .price = isGift ? 0 : offer->GetPrice(),
          .attempts = isGift && !isFirst ? RewardedType::DailyOffer : RewardedType::count,
          .category = ContextCategory::DailyOffer,
          .give = [offer] { return offer->Collect(); }};
}

void ShowOffer(Ware& ware, const DailyOfferPtr& offer) {
  const ItemPtr item = offer->GetItem();
  ware.Show(item);
  if (dynamic_cast<const Currency*>(item.get()) && item->GetAmount() == 1) ware.amountText->SetText("1");
  offer->discount > 0 ? ware.Tag("ui_offer_deal", offer->discount) : ware.HideTag();
  if (offer->IsCollected()) return ware.SellOut();
  if (offer->priceType == ConvertablePriceType::Rewarded) return ware.Sell(SaleOf(offer));
  ware.Sell(SaleOf(offer), [card = &ware, item](const Sale& sale) {
    if (sale.Cost().IsShort()) return card->Pay(sale);  // leads to where there is more
    Popups::Get<DailyOfferConfirmationPopup>("popups/daily-offer")
        ->InitializeAndOpen(item, sale, [card = engine::Ref<Ware>(card), sale] {
          if (card) card->Pay(sale);
        });
  });
}

}  // namespace

// The shop's daily offers: a gift and some bargains, others each day.
class DailyOfferCategory final : public StoreCategory {
 public:
  bool HasItems() const override { return IsOpen() && !Daily().offers.IsEmpty(); }
  void Fill() override {
    auto offers = Daily().GetOffers().Copy();
    offers.RemoveWhere([](const DailyOfferPtr& each) { return !each->IsSound(); });
    Rows::Fill<Ware>(block, "kit/ware", offers.Count(), [&](Ware& ware, int index) { ShowOffer(ware, offers[index]); });
  }
  // New ones turn over where the old ones were.
  bool Follow() override {
    if (!IsOpen() || !Daily().TryInitialize()) return false;
    Rows::Fill<Ware>(block, "kit/ware", 0, [](Ware&, int) {});
    return true;
  }
  StoreNews GetNews() const override {
    if (Daily().IsOver() || Daily().FreeAvailable()) return StoreNews::Free;
    return Daily().AdAvailable() ? StoreNews::Advert : StoreNews::None;
  }
  std::optional<engine::TimeSpan> UntilNew() const override { return Daily().GetTimePassed(); }
  RECORD_OF(DailyOfferCategory, StoreCategory)
};
COMPONENT(DailyOfferCategory);
