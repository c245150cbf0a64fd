#include "ui/MoreBelow.h"

COMPONENT(MoreBelow);

void MoreBelow::LateUpdate() {
  constexpr float kLeast = 20;  // units: less than half a line
  const float hidden = view->content->Size().y - view->Get<engine::Rect>()->Size().y;
  Get<engine::Image>()->SetEnabled(hidden * view->NormalizedPosition().y > kLeast);
}
