#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Timelines.h"

// Moves an event's button at home: "plain", "news" while something waits inside, "gain" as what a run has brought
// arrives.
class EventButton final : public engine::Component {
 public:
  using Needs = engine::Timelines;
  engine::Ref<engine::SceneObject> notifGo;  // its badge, which home switches

  void Gain() { gain = Need<engine::Timelines>()->Play("gain"); }
  void Update() override;
  RECORD(EventButton, notifGo)

 private:
  engine::Tween gain;
};
