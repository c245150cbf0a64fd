#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Touch.h"

// On what comes where a thumb steers. Below its object a press that wanders is no tap, as in a list: the player still
// means his hero, not the button that has just risen under his thumb. An ordinary tap slips less than that.
class SteadyTaps final : public engine::Component, public engine::DragHandler {
 public:
  static constexpr float kSlip = 45;  // pixels: 2.7 mm on a phone, more than twice of what a list allows
  bool TakesDrag(engine::Vec2 way) const override { return glm::length(way) > kSlip; }
  void OnDrag(const engine::TouchEvent&, engine::Vec2) override {}
  RECORD(SteadyTaps)
};
