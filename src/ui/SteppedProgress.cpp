#include "ui/SteppedProgress.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/data/Numbers.h"

COMPONENT(SteppedProgress);
COMPONENT(CustomFill);

void SteppedProgress::SetFillAmount(float value) {
  fillAmount = engine::LimitPart(value);
  float remaining = 0;
  for (const auto& fill : fills) remaining += fill->GetRect().Size().x * fillAmount;
  for (const auto& fill : fills) {
    const float width = fill->GetRect().Size().x;
    fill->SetFillAmount(width > 0 ? remaining / width : 0);
    remaining = std::max(remaining - width, 0.0f);
  }
}

void CustomFill::ManualUpdate(float fillAmount) {
  Get<engine::Rect>()->SetWidth(fullWidth * engine::LimitPart(fillAmount));
}

void CustomFill::LateUpdate() {
  if (manualUpdate || !image || image->FillAmount() == lastFillAmount) return;
  lastFillAmount = image->FillAmount();
  ManualUpdate(lastFillAmount);
}
