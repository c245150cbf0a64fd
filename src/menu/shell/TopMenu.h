#pragma once
#include "menu/shell/DropDownMenu.h"

// What drops down from the wallet's menu button. Its own buttons are of the category TOPMENU.
class TopMenu final : public DropDownMenu {
 public:
  void OpenPopup(const std::string& path);  // for its buttons
  RECORD_OF(TopMenu, DropDownMenu)
  ACTIONS_OF(TopMenu, DropDownMenu, OpenPopup)
};
