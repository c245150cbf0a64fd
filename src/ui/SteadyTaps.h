#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Touch.h"

// On what comes where a thumb steers. Below its object a press that wanders is no tap, as in a list: the player still
// means his hero, not the button that has just risen under his thumb.
class SteadyTaps final : public engine::Component, public engine::DragHandler {
 public:
  bool TakesDrag(engine::Vec2) const override { return true; }
  void OnDrag(const engine::TouchEvent&, engine::Vec2) override {}
  RECORD(SteadyTaps)
};
