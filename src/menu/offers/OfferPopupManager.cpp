#include "menu/offers/OfferPopupManager.h"

#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Guard.h"
#include "player/offers/OfferTriggers.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"

COMPONENT(OfferPopupManager);

namespace {

void Queue(const OfferTriggers::Turn& turn) {
  CustomPopup* popup = Popups::Get(turn.popup);
  if (turn.sells && !popup->Get<Sells>()) popup->Object().Add<Sells>()->gives = turn.gives;
  (*UIScenePopupManager::instance)->ShowPopup(popup, turn.priority);
}

}  // namespace

engine::Task<> OfferPopupManager::ComeHome() {
  co_await engine::WaitUntil([] { return ServerTimeController::IsOnline() && orvell::OrvellFramework::IsIAPReady(); });
  for (const OfferTriggers::Turn& turn : OfferTriggers::ComeHome()) {
    engine::Guarded("a popup that opens by itself", [&turn] { Queue(turn); });
  }
}
