#include "ui/UIScenePopupManager.h"

#include <algorithm>

#include "base/scenes/SceneTransitionManager.h"
#include "engine/core/During.h"
#include "engine/core/Guard.h"
#include "ui/NavMenu.h"

using engine::Task;
using engine::WaitUntil;

COMPONENT(UIScenePopupManager);

namespace {

bool IsHome() { return *NavMenu::instance && (*NavMenu::instance)->currentPanelIndex == NavMenu::kHomePanel; }

}  // namespace

void UIScenePopupManager::OnEnable() {
  SceneTransitionManager::SceneReady->Add(this, &UIScenePopupManager::Initialize);
}
void UIScenePopupManager::OnDisable() {
  SceneTransitionManager::SceneReady->Remove(this, &UIScenePopupManager::Initialize);
}

Task<> UIScenePopupManager::Initialize() {
  CustomPopup::ResetCount();
  co_await WaitUntil(
      [] { return *NavMenu::instance && (*NavMenu::instance)->popupsShown && !*SceneTransitionManager::Loading; });
  ready = true;
  TryShowPopups(false);
}

void UIScenePopupManager::ShowPopup(CustomPopup* popup, int groupPriority, bool isAdditive) {
  std::vector<engine::Ref<CustomPopup>>& group = _buffer[groupPriority];
  if (std::find(group.begin(), group.end(), popup) == group.end()) group.emplace_back(popup);
  TryShowPopups(isAdditive);
}

Task<> UIScenePopupManager::TryShowPopups(bool isAdditive) {
  if (!isAdditive) co_await WaitUntil([this] { return ready; });
  if (*SceneTransitionManager::Loading) co_return;
  const engine::During showing(ready, false);  // popups that are added meanwhile wait for their turn
  while (!_buffer.empty() && IsHome()) co_await OpenInTurn(std::exchange(_buffer, {}), isAdditive);
}

Task<> UIScenePopupManager::OpenInTurn(Groups groups, bool isAdditive) {
  for (const auto& [priority, popups] : groups) {
    for (const engine::Ref<CustomPopup>& popup : popups) {
      if (!isAdditive) co_await WaitUntil([] { return *CustomPopup::count == 0; });
      if (!IsHome()) co_return;
      if (popup) engine::Guarded("a popup of the menu", [&popup] { popup->Open(); });
    }
  }
}
