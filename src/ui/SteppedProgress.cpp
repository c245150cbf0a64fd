#include "ui/SteppedProgress.h"

#include <algorithm>

#include "engine/core/SceneObject.h"

COMPONENT(SteppedProgress);
COMPONENT(CustomFill);

void SteppedProgress::SetFillAmount(float value) {
  _fillAmount = value > 0 ? std::min(value, 1.0f) : 0;
  float remaining = 0;
  for (const auto& fill : fills) remaining += fill->GetRect().Size().x * _fillAmount;
  for (const auto& fill : fills) {
    const float width = fill->GetRect().Size().x;
    fill->SetFillAmount(width > 0 ? remaining / width : 0);
    remaining = std::max(remaining - width, 0.0f);
  }
}

void CustomFill::ManualUpdate(float fillAmount) {
  Get<engine::Rect>()->SetWidth(fullWidth * (fillAmount > 0 ? std::min(fillAmount, 1.0f) : 0));
}

void CustomFill::LateUpdate() {
  if (manualUpdate || !image || image->FillAmount() == lastFillAmount) return;
  lastFillAmount = image->FillAmount();
  ManualUpdate(lastFillAmount);
}
