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
#include "ui/flow/OrvellFlowHandler.h"

using engine::Time;

COMPONENT(UIScenePopupManager);
COMPONENT(Sells);

namespace {

constexpr float kPace = 0.7f;  // seconds between two taps of a thumb that goes on tapping
constexpr double kGlance = 1;  // seconds in which a player sees what has opened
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
  shown = most;
  sudden->Rest(0);
  const engine::SceneObject* cross = sudden->close;
  if (cross && cross->IsActive()) cross->Need<engine::Button>()->Click();
}

// Whoever has opened one of them himself, by its icon, needn't see it twice.
void UIScenePopupManager::DropSeen() {
  for (size_t i = _buffer.size(); i-- > 0;) {
    if (_buffer[i].popup && !_buffer[i].popup->isOpen) continue;
    engine::Completion<bool> turn = _buffer[i].turn;
    _buffer.erase(_buffer.begin() + static_cast<ptrdiff_t>(i));
    turn.Set(false);
  }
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
    sudden = next.popup;
    openTime = Time::UnscaledNow();
    if (openTime < tapTime + kPace) sudden->Rest(static_cast<float>(tapTime + kPace - openTime));
    if (sudden->Get<Sells>()) engine::Preferences::SetText(kLastSale, Today());
  }
  next.turn.Set(isOpen);
}
