#include "menu/offers/OfferPopupManager.h"

#include <utility>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Assets.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "menu/offers/OfferPopup.h"
#include "player/events/LiveOpsService.h"
#include "player/offers/BlackMarketData.h"
#include "player/offers/EndlessRewardData.h"
#include "player/offers/OfferTriggers.h"
#include "player/offers/OffersData.h"
#include "player/offers/SaleDays.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"
#include "ui/UIScenePopupManager.h"

using orvell::OrvellFramework;

COMPONENT(OfferPopupManager);

namespace {

constexpr float kGift = 2;  // seconds after a day's beginning in which the daily gift opens

// Events and deals read the calendar as the program starts, and a phone keeps it open for days. True when other deals
// run than before: then there may be other offers, too.
bool FollowCalendar() {
  if (!ServerTimeController::IsOnline()) return false;
  if (auto* events = engine::Services::Find<LiveOpsService>()) events->FollowClock();
  if (!CalendarEvent::Follow()) return false;
  Savable* const deals[] = {&Saved<OffersData>(), &Saved<BlackMarketData>(), &Saved<EndlessRewardData>(),
                            &Saved<EndlessRewardDataV2>()};
  for (Savable* each : deals) each->LoadRemoteData();
  OrvellFramework::FetchCalendar();  // the one at hand only tells of the next two of each kind
  return true;
}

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
  FollowCalendar();
  PutIcons();
  ComeHome();
  FollowDays();
}

void OfferPopupManager::PutIcons() {
  icons.clear();
  for (const auto& offer : Saved<OffersData>().GetOffers()) {
    if (engine::Assets::Exists(offer->Settings().IconId.Path())) icons.push_back(IconOf(*offer));
  }
}

// Whoever lies at home as a day begins finds what he would find if he came home now. Nothing changes under an open
// popup, such as that of the daily gift, which comes first.
engine::Task<> OfferPopupManager::FollowDays() {
  while (true) {
    co_await engine::WaitUntil([day = SaleDays::Today()] { return SaleDays::Today() != day; });
    co_await engine::WaitSecondsUnscaled(kGift);
    co_await engine::WaitUntil([] { return *CustomPopup::count == 0; });
    if (FollowCalendar()) PutIcons();
    ComeHome();
  }
}

engine::Task<> OfferPopupManager::ComeHome() {
  co_await engine::WaitUntil([] { return ServerTimeController::IsOnline() && OrvellFramework::IsIAPReady(); });
  for (const OfferTriggers::Turn& turn : OfferTriggers::ComeHome()) {
    engine::Guarded("a popup that opens by itself", [&turn] { Queue(turn); });
  }
}
