#include "menu/market/BlackMarketIcon.h"

#include "base/save/SaveLoadManager.h"
#include "menu/shell/HomeIcons.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/OfferTriggers.h"
#include "ui/Popups.h"

COMPONENT(BlackMarketIcon);

namespace {

BlackMarketData& Market() { return Saved<BlackMarketData>(); }

HOME_ICON(
    BlackMarket, .picture = "ui/icon-market", .name = "ui_market_title", .isThere = [] { return Market().IsThere(); },
    .isWaiting = [] { return Market().HasFreeReward(); }, .open = [] { Popups::Open("popups/market"); },
    .end = [] { return Market().GetCloseTime(); });

UNASKED(
    BlackMarket, .popup = "popups/market", .feature = FeatureType::BLACKMARKET,
    .canForce = [](OfferTriggerType type) { return Market().CanForce(type); }, .gives = true);

}  // namespace

void BlackMarketIcon::Update() {
  if (!second.HasPassed()) return;
  Market().Follow();
}
