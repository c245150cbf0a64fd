#pragma once
#include "engine/core/Component.h"
#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "engine/ui/Image.h"

// A bar of several pieces that fill one after the other.
class SteppedProgress final : public engine::Component {
 public:
  engine::List<engine::Ref<engine::Image>> fills;

  float FillAmount() const { return fillAmount; }
  void SetFillAmount(float value);  // 0 to 1
  RECORD(SteppedProgress, fills)

 private:
  float fillAmount = 0;
};

// A bar that changes its width, so that its ends stay round. It follows the filling of `image`, which may be hidden.
class CustomFill final : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::Ref<engine::Image> image;
  float fullWidth = 100;
  bool manualUpdate = false;  // only ManualUpdate moves it

  void ManualUpdate(float fillAmount);
  void LateUpdate() override;
  RECORD(CustomFill, (image, Optional()), fullWidth, manualUpdate)

 private:
  float lastFillAmount = -1;
};
