#pragma once
#include "engine/ui/Text.h"
#include "ui/CustomPopup.h"

// Asks whether an interrupted run goes on, before anything else in the menu can be touched. One that has ended the
// program each time can only be given up.
class ContinuePopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> title, progress, question;  // `progress`: how far the run has got
  engine::Ref<engine::SceneObject> goOn;                // the button to go on with the run

  void Open() override;
  void Continue();
  void Decline();  // the run counts as lost, and is paid
  RECORD_OF(ContinuePopup, CustomPopup, title, progress, question, goOn)
  ACTIONS_OF(ContinuePopup, CustomPopup, Continue, Decline)
};
