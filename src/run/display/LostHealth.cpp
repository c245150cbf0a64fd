#include "run/display/LostHealth.h"

#include "engine/core/Time.h"

COMPONENT(LostHealth);

namespace {

constexpr float kStays = 0.4f;
constexpr float kSpeed = 1.2f;  // how fast the strip shrinks: whole bars a second

}  // namespace

// Nothing is lost yet when a run begins or is continued.
void LostHealth::Start() { Get<engine::Image>()->SetFillAmount(bar->FillAmount()); }

void LostHealth::LateUpdate() {
  engine::Image& strip = *Get<engine::Image>();
  const float left = bar->FillAmount(), shown = strip.FillAmount();
  if (shown <= left) {
    stays = 0;
    if (shown < left) strip.SetFillAmount(left);
    return;
  }
  stays += engine::Time::Delta();
  if (stays > kStays) strip.SetFillAmount(engine::MoveToward(shown, left, kSpeed * engine::Time::Delta()));
}
