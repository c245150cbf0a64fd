#include "ui/ProgressBar.h"

#include <algorithm>

#include "engine/data/Numbers.h"

namespace orvell {

COMPONENT(ProgressBar);

namespace {

constexpr float kStep = 0.02f;  // the most that the bar grows in a frame, however slow

}  // namespace

void ProgressBar::UpdateProgress(float percentage, float begin, float end) {
  target = engine::LimitPart(begin + (end - begin) * engine::LimitPart(percentage));
}

void ProgressBar::Reset() {
  target = 0;
  Show(0);
}

void ProgressBar::Update() {
  const float amount = filler->FillAmount(), step = fillSpeed * kStep;
  if (amount != target) Show(amount + std::clamp(target - amount, -step, step));
}

void ProgressBar::Show(float amount) {
  filler->SetFillAmount(amount);
  if (front) front->SetAnchors({amount, 0.5f}, {amount, 0.5f});
}

}  // namespace orvell
