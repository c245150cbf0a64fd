#include "menu/shell/HomeCall.h"

#include <algorithm>
#include <vector>

#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "menu/shell/NavMenuController.h"
#include "ui/CustomPopup.h"

COMPONENT(HomeCall);

namespace {

constexpr float kFade = 0.25f;  // seconds

engine::Static<std::vector<const HomeCall*>> all;

bool IsHomeSeen() {
  const NavMenuController* menu = *NavMenuController::instance;
  return menu && menu->currentPanelIndex == NavMenu::kHomePanel && *CustomPopup::count == 0;
}

}  // namespace

void HomeCall::OnEnable() {
  all->push_back(this);
  Get<engine::Group>()->alpha = 0;
}
void HomeCall::OnDisable() { std::erase(*all, this); }

void HomeCall::LateUpdate() {
  const auto isBefore = [this](const HomeCall* each) { return each->turn < turn && !each->IsOver(); };
  const bool isSeen = !IsOver() && std::ranges::none_of(*all, isBefore);
  const float step = engine::Time::UnscaledDelta() / kFade;
  float& alpha = Get<engine::Group>()->alpha;
  alpha = std::clamp(alpha + (isSeen ? step : -step), 0.0f, 1.0f);
  if (isSeen && IsHomeSeen()) seen += engine::Time::UnscaledDelta();
}
