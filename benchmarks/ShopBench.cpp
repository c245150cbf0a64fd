/*
 * Measures the menu in two states: home with its offers and icons, and the shop, both while it
 * opens and at rest. BeAtBusyHome fills the saved data first and loads the UI scene afterwards, so
 * the scene starts with that data in place. OpeningShop leaves the shop open, which the bench of
 * the resting shop builds on. Both throw if something they expect is absent, as a menu with less
 * in it would give too good a figure.
 */
#include "AtHome.h"
#include "base/save/SaveLoadManager.h"
#include "base/scenes/SceneTransitionManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/ui/Canvas.h"
#include "menu/shell/HomeIcons.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/StorePanel.h"
#include "partners/brennet/Kept.h"
#include "player/events/CalendarEvent.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/OffersData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/PiggyBankData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// Opens the shop a second time. Milliseconds of the worst frame until it stands still.
double OpeningShop() {
  NavMenuController& menu = AtHome::BeginWithShop();
  AtHome::Wait(60);
  double worst = 0;
  // The shop, home, and the shop again: each pass overwrites the worst, so only the last opening
  // is told. What has to be loaded just once is paid for in the first pass.
  for (const int panel : {0, NavMenu::kHomePanel, 0}) {
    worst = AtHome::WorstOf(120, [&menu, panel] {
      if (!menu.ChangePanel(panel)) throw Error("there is no shop");
    });
  }
  // A shop with a hidden section would open faster, so the figure counts only if all of them are
  // active.
  for (const StoreCategory* each : (*StorePanel::instance)->categories) {
    if (!each->Object().IsActiveInTree()) throw Error("the shop has no " + each->Object().Name());
  }
  return worst;
}

// Home on a day on which all is there that sells or gives beside the shop.
void BeAtBusyHome() {
  AtHome::Begin();
  brennet::Kept::Write("store.json", Json::Parse(R"({ "granted": ["*"] })"));
  Saved<TrackingEventData>().stageAttempts = {300};
  AtHome::LogInToEvents();
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupIdleEarningsComplete =
      features.newFeaturePopupDailyModeComplete = true;
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  CalendarEvent::Initialize();
  Saved<OffersData>().OnEveryLoad();
  Saved<BlackMarketData>().OnEveryLoad();
  for (const bool isV2 : {false, true}) EndlessRewardData::Of(isV2).OnEveryLoad();
  Saved<PiggyBankData>().isShown = true;
  for (const auto& offer : Saved<OffersData>().GetOffers()) offer->OnShown(false);
  SceneTransitionManager::LoadNewScene(SceneEnum::UI);
  // Popups may come one after another, so waiting and closing are repeated ten times rather than
  // done once. One left open would be measured along with home.
  for (int i = 0; i < 10; i++) {
    AtHome::Wait(60);
    for (CustomPopup* each : Popups::Layer().Object().GetAllInChildren<CustomPopup>()) each->Close();
  }
  using enum HomeIconPlace;
  for (const HomeIconPlace each :
       {DailyGift, Watchtower, BossRush, PiggyBank, AdvertMeter, PurchaseGift, BlackMarket, Offers}) {
    if (!HomeIcons::ObjectOf(each)) throw Error("home lacks icon " + std::to_string(static_cast<int>(each)));
  }
}

const Bench busy("menu-busy", "ms, a frame of home at rest with market, gift and all offers", 1, [] {
  BeAtBusyHome();
  return 1000 * TimeOf(&AtHome::Frame);
});
const Bench shopOpens("menu-shop-opens", "ms, the worst frame while the shop opens with all its sections", 5,
                      &OpeningShop);
// The time of the opening is dropped here. The call is needed for the open shop it leaves behind.
const Bench shop("menu-shop", "ms, a frame of it at rest", 1, [] {
  OpeningShop();
  return 1000 * TimeOf(&AtHome::Frame);
});

}  // namespace
