#pragma once
#include <functional>

#include "engine/ui/InputField.h"
#include "menu/races/EventPopup.h"

// Lets the player choose the name that stands on every board, once.
class ChangeNamePopup final : public EventPopup {
 public:
  engine::Ref<engine::InputField> inputField;
  std::function<void()> onClosed;

  void Open() override;
  void SubmitButtonClicked();  // without a name nothing changes
  void OnClosed() override;
  RECORD_OF(ChangeNamePopup, EventPopup, inputField)
  ACTIONS_OF(ChangeNamePopup, EventPopup, SubmitButtonClicked)
};
