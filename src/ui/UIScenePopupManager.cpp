#include "ui/UIScenePopupManager.h"

#include <algorithm>
#include <utility>

#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "engine/core/Guard.h"
#include "engine/core/Time.h"
#include "engine/ui/Button.h"
#include "engine/world/Pointer.h"
#include "player/offers/SaleDays.h"
#include "ui/NavMenu.h"
#include "ui/flow/OrvellFlowHandler.h"

using engine::Time;
using orvell::OrvellFramework;

COMPONENT(UIScenePopupManager);
COMPONENT(Sells);
COMPONENT(GoesOn);
COMPONENT(HasPrice);

namespace {

constexpr double kGlance = 1;       // seconds in which a player sees what has opened
constexpr float kReaction = 0.75f;  // seconds after which a tap means what is there, and not what was there before

bool IsHomeFree() {
  NavMenu* menu = *NavMenu::instance;
  return menu && menu->popupsShown && menu->currentPanelIndex == NavMenu::kHomePanel && !menu->swipeStarted &&
         !*SceneTransitionManager::Loading && *CustomPopup::count == 0 && !OrvellFlowHandler::IsFlowing() &&
         !menu->IsInputBlocked();
}

bool IsHeld(const engine::Pointer::Touch& touch) { return !touch.isReleased; }

// The price lies where Play was. Only the cross answers before the thumb has paused. Whoever has closed it and opens it
// again, by its icon, needn't wait.
void RestGoods(CustomPopup& popup) {
  for (engine::SceneObject* each : popup.cg->Object().Children()) {
    if (each == popup.close) continue;
    auto* group = each->Get<engine::Group>();
    (group ? group : each->Add<engine::Group>())
        ->RestUntil(
            [popup = engine::Ref<CustomPopup>(&popup), thumb = ThumbRests(ThumbRests::kEver, kReaction)]() mutable {
              return thumb() || !popup || !popup->isOpen;
            });
  }
}

}  // namespace

void UIScenePopupManager::Awake() {
  instance = this;
  SceneTransitionManager::SceneReady->Add(this, &CustomPopup::ResetCount);
}

engine::Task<bool> UIScenePopupManager::ShowPopup(CustomPopup* popup, int groupPriority, bool isAdditive) {
  engine::Completion<bool> turn;
  if (isAdditive && !*SceneTransitionManager::Loading) popup->Open();
  DropSeen();
  if (isAdditive || popup->isOpen || IsWaiting(popup)) {
    turn.Set(isAdditive && popup->isOpen);
  } else {
    buffer.insert(std::ranges::upper_bound(buffer, groupPriority, {}, &Waiting::priority),
                  Waiting{popup, groupPriority, turn});
  }
  return turn;
}

bool UIScenePopupManager::IsWaiting(const CustomPopup* popup) const {
  return std::ranges::any_of(buffer, [popup](const Waiting& each) { return each.popup == popup; });
}

void UIScenePopupManager::Update() {
  FollowThumb();
  FollowLatest();
  DropSeen();
  if (!IsHomeFree() || openLists > 0) busyTime = Time::UnscaledNow();
  const bool mayPlay =
      Time::UnscaledNow() < busyTime + kReaction || std::ranges::any_of(engine::Pointer::Touches(), &IsHeld);
  if (!buffer.empty() && !mayPlay) OpenNext();
}

void UIScenePopupManager::FollowThumb() {
  if (std::ranges::none_of(engine::Pointer::Touches(), &engine::Pointer::Touch::isPressed)) return;
  tapTime = Time::UnscaledNow();
  if (!latest || !latest->isOpen || !latest->IsResting() || IsCrossTapped(*latest)) return;
  if (tapTime < openTime + kGlance) return latest->Get<Sells>() ? latest->AwaitThumb() : void();  // he means Play
  const engine::SceneObject* cross = latest->close;
  if (!cross || !cross->IsActive()) return;
  cross->Need<engine::Button>()->Click();
  latest = nullptr;  // nobody has seen it: another offer may come on the same day
}

void UIScenePopupManager::FollowLatest() {
  if (!latest || (latest->isOpen && latest->IsResting())) return;
  if (latest->Get<Sells>()) SaleDays::Count();
  latest = nullptr;
}

// Whoever has opened one of them himself, by its icon, needn't see it twice.
void UIScenePopupManager::DropSeen() {
  std::vector<engine::Completion<bool>> gone;  // told only afterwards: who hears of it may queue another one
  std::erase_if(buffer, [&gone](const Waiting& each) {
    if (each.popup && !each.popup->isOpen) return false;
    gone.push_back(each.turn);
    return true;
  });
  for (engine::Completion<bool>& turn : gone) turn.Set(false);
}

bool UIScenePopupManager::IsCrossTapped(const CustomPopup& popup) {
  const engine::SceneObject* cross = popup.close;
  return cross && cross->IsActive() &&
         std::ranges::any_of(engine::Pointer::Touches(), [cross](const engine::Pointer::Touch& each) {
           return each.isPressed && cross->Need<engine::Rect>()->SeenArea().Contains(each.start);
         });
}

// A thumb that was busy before one of these came means Play. Who begins to tap now wants what has opened.
ThumbRests UIScenePopupManager::RestOn(const CustomPopup& popup) {
  const UIScenePopupManager* queue = *instance;
  const bool isUnasked = queue && queue->latest == &popup;
  if (isUnasked && queue->openTime < queue->tapTime + ThumbRests::kLongest)
    return ThumbRests::AfterTaps(queue->tapTime);
  if (popup.Get<HasPrice>()) return ThumbRests(ThumbRests::kEver);
  return ThumbRests(popup.comesByItself ? ThumbRests::kLongest : ThumbRests::kRest);
}

engine::Task<> UIScenePopupManager::CountShowing(engine::Owner<CustomPopup> popup, std::function<void(bool)> count,
                                                 std::function<void()> lead) {
  const bool isForced = IsForcing(popup);
  co_await engine::WaitUntil([popup] { return !popup->isOpen || !popup->IsResting(); });
  if (!popup->isOpen) co_return;
  count(isForced);
  if (!isForced || !lead) co_return;
  co_await engine::WaitUntil([popup] { return !popup->isOpen; });
  lead();
}

bool UIScenePopupManager::HasTurn() const { return turnTaken != SaleDays::Today(); }
void UIScenePopupManager::TakeTurn() { turnTaken = SaleDays::Today(); }

bool UIScenePopupManager::MayOpen(const CustomPopup& popup) const {
  if (popup.Get<GoesOn>()) return true;
  if (!HasTurn()) return false;
  const Sells* sale = popup.Get<Sells>();
  return !sale || (SaleDays::IsFree() && (sale->gives || OrvellFramework::CanPurchase()));
}

void UIScenePopupManager::OpenNext() {
  Waiting next = buffer.front();
  buffer.erase(buffer.begin());
  latest = next.popup;
  openTime = Time::UnscaledNow();
  forced = next.popup;
  if (MayOpen(*next.popup)) engine::Guarded("a popup of the menu", [&next] { next.popup->Open(); });
  forced = nullptr;
  const bool isOpen = next.popup && next.popup->isOpen;  // what it tells of may be over
  isOpen ? TakeTurn() : void(latest = nullptr);
  if (isOpen && next.popup->Get<Sells>()) RestGoods(*next.popup);
  next.turn.Set(isOpen);
}
