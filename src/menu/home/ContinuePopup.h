#pragma once
#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// Asks whether an interrupted run goes on, before anything else in the menu can be touched.
class ContinuePopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> progress;  // where it stands

  void Open() override;
  void Continue();
  void Decline();  // it counts as lost, and is paid
  RECORD_OF(ContinuePopup, CustomPopup, progress)
  ACTIONS_OF(ContinuePopup, CustomPopup, Continue, Decline)
};
