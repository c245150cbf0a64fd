#include "ui/UIScenePopupManager.h"

#include <algorithm>

#include "base/scenes/SceneTransitionManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/DayClock.h"
#include "engine/core/Guard.h"
#include "engine/core/Time.h"
#include "engine/data/Preferences.h"
#include "engine/ui/Button.h"
#include "engine/world/Pointer.h"
#include "ui/NavMenu.h"
#include "ui/ThumbRests.h"
#include "ui/flow/OrvellFlowHandler.h"

using engine::Time;

COMPONENT(UIScenePopupManager);
COMPONENT(Sells);

namespace {

constexpr float kPace = ThumbRests::kLongest;  // seconds between two taps of a thumb that goes on tapping, at most
constexpr double kGlance = 1;                  // seconds in which a player sees what has opened
constexpr const char* kLastSale = "UIScenePopupManager.lastSale";

bool IsHomeFree() {
  NavMenu* menu = *NavMenu::instance;
  return menu && menu->popupsShown && menu->currentPanelIndex == NavMenu::kHomePanel && !menu->swipeStarted &&
         !*SceneTransitionManager::Loading && *CustomPopup::count == 0 && !OrvellFlowHandler::IsFlowing() &&
         !menu->IsInputBlocked();
}

// The present day's name. It begins with the daily gift.
std::string Today() {
  const DayClock days{orvell::OrvellFramework::Settings().dailyLoginResetHour};
  return days.NextReset().ToIso();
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
    _buffer.insert(std::ranges::upper_bound(_buffer, groupPriority, {}, &Waiting::priority),
                   Waiting{popup, groupPriority, turn});
  }
  return turn;
}

bool UIScenePopupManager::IsWaiting(const CustomPopup* popup) const {
  return std::ranges::any_of(_buffer, [popup](const Waiting& each) { return each.popup == popup; });
}

void UIScenePopupManager::Update() {
  FollowThumb();
  DropSeen();
  if (!_buffer.empty() && IsHomeFree()) OpenNext();
}

void UIScenePopupManager::FollowThumb() {
  const bool isTap = std::ranges::any_of(engine::Pointer::Touches(), &engine::Pointer::Touch::isPressed);
  if (isTap) tapTime = Time::UnscaledNow();
  if (!sudden || !sudden->isOpen || !sudden->IsResting()) return void(sudden = nullptr);
  if (!isTap) return;
  if (tapTime < openTime + kGlance) return sudden->Rest(kPace);
  const engine::SceneObject* cross = sudden->close;
  if (!cross || !cross->IsActive()) return sudden->Rest(kPace);  // nothing on it may be bought by that thumb
  shown = most;
  cross->Need<engine::Button>()->Click();
}

// Whoever has opened one of them himself, by its icon, needn't see it twice.
void UIScenePopupManager::DropSeen() {
  std::vector<engine::Completion<bool>> gone;  // told only afterwards: who hears of it may queue another one
  std::erase_if(_buffer, [&gone](const Waiting& each) {
    if (each.popup && !each.popup->isOpen) return false;
    gone.push_back(each.turn);
    return true;
  });
  for (engine::Completion<bool>& turn : gone) turn.Set(false);
}

bool UIScenePopupManager::MayOpen(const CustomPopup& popup) const {
  return shown < most && !(popup.Get<Sells>() && engine::Preferences::GetText(kLastSale) == Today());
}

void UIScenePopupManager::OpenNext() {
  Waiting next = _buffer.front();
  _buffer.erase(_buffer.begin());
  if (MayOpen(*next.popup)) engine::Guarded("a popup of the menu", [&next] { next.popup->Open(); });
  const bool isOpen = next.popup && next.popup->isOpen;  // what it tells of may be over
  if (isOpen) {
    shown++;
    openTime = Time::UnscaledNow();
    // A thumb that was busy before means Play. Who begins to tap now wants what has opened.
    if (openTime < tapTime + kPace) {
      sudden = next.popup;
      sudden->Rest(std::max(ThumbRests::kRest, static_cast<float>(tapTime + kPace - openTime)));
    }
    if (next.popup->Get<Sells>()) engine::Preferences::SetText(kLastSale, Today());
  }
  next.turn.Set(isOpen);
}
