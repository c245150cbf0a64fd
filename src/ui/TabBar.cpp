#include "ui/TabBar.h"

#include <algorithm>
#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Timelines.h"
#include "ui/NewsBadge.h"

COMPONENT(TabBar);

namespace {

constexpr float kLightSeconds = 0.7f;

}  // namespace

void TabBar::Awake() {
  for (int i = 0; i < tabs.Count(); i++) {
    tabs[i]->clicked.Add(this, [this, i] { Tap(i); });
  }
  Move(current, "open", true);
  Show(current, true);
}

void TabBar::Tap(int tab) {
  if (tabs[tab]->IsDisabled()) {
    tabs[tab]->Need<engine::Timelines>()->Play("locked");
  } else {
    OnChosen(tab);
  }
}

void TabBar::Show(int tab, bool atOnce) {
  if (tab != current) {
    Move(current, "close", atOnce);
    Move(tab, "open", atOnce);
    current = tab;
  }
  const engine::Tween way = engine::Tweens::To(
                                this, [this] { return lit; }, [this](float place) { lit = place; }, tab, kLightSeconds)
                                .Eased(engine::Ease::OutExpo)
                                .Unscaled();
  if (atOnce) way.Complete();
}

void TabBar::Move(int tab, const char* movement, bool atOnce) {
  const engine::Tween way = tabs[tab]->Need<engine::Timelines>()->Play(movement);
  if (atOnce) way.Complete();
}

void TabBar::MoveLight(float by) {
  engine::Tweens::Kill(this);
  lit = static_cast<float>(current) + by;
}

// Between the middles of two tabs, which may be growing.
void TabBar::LateUpdate() {
  const int most = tabs.Count() - 1;
  const float place = std::clamp(lit, 0.0f, static_cast<float>(most));
  const int left = static_cast<int>(place), right = std::min(left + 1, most);
  const auto middle = [this](int tab) {
    const engine::Rect::Box box = tabs[tab]->Get<engine::Rect>()->BoxIn(*Get<engine::Rect>());
    return (box.low.x + box.high.x) / 2;
  };
  const float x = std::lerp(middle(left), middle(right), place - static_cast<float>(left));
  light->SetAnchoredPosition({x, light->AnchoredPosition().y});
  // As wide as an open tab, also while one gives its width to the next.
  float narrowest = Get<engine::Rect>()->Size().x;
  for (const auto& tab : tabs) narrowest = std::min(narrowest, tab->Get<engine::Rect>()->Size().x);
  light->SetWidth(Get<engine::Rect>()->Size().x - narrowest * static_cast<float>(most));
}

void TabBar::ShowNews(int tab, bool hasNews, int turn) {
  auto* badge = tabs[tab]->Object().FindDescendant("notifGo")->Need<NewsBadge>();
  badge->turn = turn;
  badge->Object().SetActive(hasNews);
}

void TabBar::Lock(int tab, bool isLocked, int level) {
  isLocked ? tabs[tab]->Disable() : tabs[tab]->Enable();
  engine::SceneObject& lock = *tabs[tab]->Object().FindDescendant("lock");
  if (level > 0) lock.FindDescendant("opens")->Get<engine::Text>()->Show("ui_level", level);
  if (isLocked || !lock.IsActive()) return lock.SetActive(isLocked);
  lock.Need<engine::Timelines>()->Play("spring");
}
