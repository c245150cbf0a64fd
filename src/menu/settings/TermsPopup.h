#pragma once
#include "engine/ui/Text.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"

// The terms of the game. The loading screen asks for them, the settings only show them.
class TermsPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> messageText;
  engine::Ref<CustomButton> claimButton;

  engine::Task<bool> Ask();  // until it is closed: whether the player has accepted them
  void Open() override;
  void Accept();
  RECORD_OF(TermsPopup, CustomPopup, messageText, claimButton)
  ACTIONS_OF(TermsPopup, CustomPopup, Accept)

 private:
  bool isAccepted = false;
};
