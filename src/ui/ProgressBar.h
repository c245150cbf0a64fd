#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

namespace orvell {

// Fills up step by step to how far something has come. Each who works toward it has a slice of the bar.
class ProgressBar final : public engine::Component {
 public:
  engine::Ref<engine::Image> filler;
  engine::Ref<engine::Rect> front;  // moves with the end of the filling
  float fillSpeed = 1;              // how much of the bar fills in 50 frames

  void UpdateProgress(float percentage, float begin, float end);  // 0 to 1 each
  void Reset();

  void Awake() override { Reset(); }
  void Update() override;
  RECORD(ProgressBar, filler, (front, Optional()), fillSpeed)

 private:
  void Show(float amount);
  float target = 0;
};

}  // namespace orvell
