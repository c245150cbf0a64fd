#include "menu/shell/TopMenu.h"

#include "ui/Popups.h"

COMPONENT(TopMenu);

void TopMenu::OpenPopup(const std::string& path) { Popups::Open(path); }
