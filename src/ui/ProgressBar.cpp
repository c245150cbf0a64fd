#include "ui/ProgressBar.h"

#include <algorithm>

namespace orvell {

COMPONENT(ProgressBar);

namespace {

constexpr float kStep = 0.02f;  // a frame, however long it took

float Limited(float value) { return value > 0 ? std::min(value, 1.0f) : 0; }  // what isn't a number is 0

}  // namespace

void ProgressBar::UpdateProgress(float percentage, float begin, float end) {
  target = Limited(begin + (end - begin) * Limited(percentage));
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
