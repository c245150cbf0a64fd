#include "menu/offers/OfferPopupManager.h"

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Assets.h"
#include "engine/core/Guard.h"
#include "menu/offers/OfferPopup.h"
#include "player/offers/OfferTriggers.h"
#include "player/offers/OffersData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"
#include "ui/UIScenePopupManager.h"

using orvell::OrvellFramework;

COMPONENT(OfferPopupManager);

namespace {

std::shared_ptr<OfferData> Find(const std::string& group) { return Saved<OffersData>().GetOfferDataFromGroupId(group); }

CustomPopup* PopupOf(const engine::AssetRef& path, const std::string& group) {
  CustomPopup* popup = Popups::Get(path);
  if (auto* sale = popup->Get<OfferPopup>()) sale->group = group;
  return popup;
}

void Queue(const OfferTriggers::Turn& turn) {
  CustomPopup* popup = PopupOf(turn.popup, turn.offer);
  if (turn.sells && !popup->Get<Sells>()) popup->Object().Add<Sells>()->gives = turn.gives;
  (*UIScenePopupManager::instance)->ShowPopup(popup, turn.priority);
}

void Open(const std::string& group) {
  if (!OrvellFramework::HasInternetReachability()) return ToastManager::Show("ui_no_connection");
  PopupOf(Find(group)->Settings().PrefabId, group)->Open();
}

std::shared_ptr<HomeIcon> IconOf(const OfferData& offer) {
  const OfferSettings& settings = offer.Settings();
  const std::string group = settings.OfferGroup;
  HomeIcon icon{.place = HomeIconPlace::Offers,
                .picture = settings.IconId,
                .name = settings.TitleIsKey ? settings.Title : "ui_limited",
                .isThere = [group] { return Find(group) && Find(group)->IsOnShow(); },
                .open = [group] { Open(group); },
                .look = "screens/offer-icon"};
  if (offer.HasEnd()) icon.end = [group] { return Find(group)->GetCloseTime(); };
  return HomeIcons::Put(std::move(icon));
}

}  // namespace

void OfferPopupManager::Start() {
  for (const auto& offer : Saved<OffersData>().GetOffers()) {
    if (engine::Assets::Exists(offer->Settings().IconId.Path())) icons.push_back(IconOf(*offer));
  }
  ComeHome();
}

engine::Task<> OfferPopupManager::ComeHome() {
  co_await engine::WaitUntil([] { return ServerTimeController::IsOnline() && OrvellFramework::IsIAPReady(); });
  for (const OfferTriggers::Turn& turn : OfferTriggers::ComeHome()) {
    engine::Guarded("a popup that opens by itself", [&turn] { Queue(turn); });
  }
}
