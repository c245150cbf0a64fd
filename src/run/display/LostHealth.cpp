#include "run/display/LostHealth.h"

#include "engine/core/Time.h"

COMPONENT(LostHealth);

namespace {

constexpr float kStays = 0.4f;
constexpr float kSpeed = 1.2f;  // bars a second

}  // namespace

// A hero whose run goes on has lost nothing just now.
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
