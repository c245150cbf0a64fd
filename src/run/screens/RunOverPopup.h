#pragma once
#include "engine/ui/Text.h"
#include "run/screens/RunPause.h"
#include "ui/CustomPopup.h"

// How long he lasted, and the way home.
class RunOverPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> time;

  void Open() override;
  void GoHome();
  RECORD_OF(RunOverPopup, CustomPopup, time)
  ACTIONS_OF(RunOverPopup, CustomPopup, GoHome)

 private:
  RunPause pause;
};
