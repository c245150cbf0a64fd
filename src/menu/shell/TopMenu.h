#pragma once
#include "engine/content/Action.h"
#include "engine/data/Record.h"
#include "engine/ui/Timelines.h"
#include "ui/CustomButton.h"

// What drops down from the wallet's menu button. A press anywhere else closes it. Its own buttons are of the category
// TOPMENU.
class TopMenu final : public engine::Component {
 public:
  engine::Ref<engine::Timelines> menu;  // "open" and "close"

  void Open();  // not over a popup
  void Close();
  void Toggle() { open ? Close() : Open(); }
  void OpenPopup(const std::string& path);  // for its buttons
  bool IsOpen() const { return open; }

  void OnDisable() override;
  RECORD(TopMenu, menu)
  ACTIONS(TopMenu, Toggle, Close, OpenPopup)

 private:
  void OnClickCustomButton(ButtonCategory category);
  void StopListening();
  bool open = false;
};
