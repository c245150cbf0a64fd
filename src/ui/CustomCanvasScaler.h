#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Canvas.h"

// Scales a canvas by its width on tall screens and by its height on broad ones, so that nothing is cut off.
class CustomCanvasScaler final : public engine::Component {
 public:
  using Needs = engine::Canvas;
  void UpdateCanvasScaler();
  void Awake() override { UpdateCanvasScaler(); }
  void Update() override { UpdateCanvasScaler(); }  // windows change their shape
  RECORD(CustomCanvasScaler)
};
