#pragma once
#include "engine/content/Action.h"
#include "engine/data/Record.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomButton.h"

// What drops down from a button. A press anywhere else closes it; its own buttons, and the one it hangs from, have its
// category.
class DropDownMenu : public engine::Component {
 public:
  engine::Ref<engine::Timelines> menu;  // "open" and "close"
  ButtonCategory category = ButtonCategory::TOPMENU;

  virtual void Open();  // does nothing while a popup is open
  void Close();
  void Toggle() { open ? Close() : Open(); }
  bool IsOpen() const { return open; }

  void OnDisable() override { StopListening(); }
  RECORD(DropDownMenu, menu, category)
  ACTIONS(DropDownMenu, Toggle, Close)

 private:
  void OnClickCustomButton(ButtonCategory clicked);
  void StopListening();
  bool open = false;
};
