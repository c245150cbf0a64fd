#pragma once
#include "run/flow/RunPause.h"
#include "ui/CustomPopup.h"

// A popup over a run, which stands still as long as this is open.
class RunPopup : public CustomPopup {
 public:
  void Open() override;
  void Close() override;
  RECORD_OF(RunPopup, CustomPopup)

 private:
  RunPause pause;
};
