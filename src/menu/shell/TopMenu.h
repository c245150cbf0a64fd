#pragma once
#include "menu/shell/DropDownMenu.h"

// What drops down from the wallet's menu button. Its own buttons are of the category TOPMENU.
class TopMenu final : public DropDownMenu {
 public:
  void Open() override;
  void OpenPopup(const std::string& path);  // called by its buttons
  RECORD_OF(TopMenu, DropDownMenu)
  ACTIONS_OF(TopMenu, DropDownMenu, OpenPopup)
};

// On a button of the top menu that a new player doesn't have yet.
class LaterEntry : public engine::Component {
 public:
  static bool AreOpen();  // all these entries open with the second stage
  virtual bool IsThere() const { return AreOpen(); }
};
