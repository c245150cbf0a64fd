#pragma once
#include "run/flow/RunPause.h"
#include "ui/CustomPopup.h"

// A popup over a run: the run is paused while the popup is open.
class RunPopup : public CustomPopup {
 public:
  void Open() override;
  void Close() override;
  RECORD_OF(RunPopup, CustomPopup)

 private:
  RunPause pause;
};
