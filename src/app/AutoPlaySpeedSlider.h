#pragma once
#include "engine/core/Component.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Text.h"

// Lets developers watch a run that plays itself, slowly or fast. While it is there nothing else changes the speed:
// pauses stop nothing.
class AutoPlaySpeedSlider final : public engine::Component {
 public:
  float speed = 1;
  engine::Ref<engine::Slider> slider;
  engine::Ref<engine::Text> text;

  static void Toggle();  // shows it over all scenes, or takes it away
  void OnValueChanged(float val);

  void Awake() override;
  void Update() override;
  void OnDestroy() override;
  RECORD(AutoPlaySpeedSlider, speed, slider, text)
};
