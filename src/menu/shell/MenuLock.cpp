#include "menu/shell/MenuLock.h"

#include <utility>

#include "menu/shell/NavMenuController.h"

void MenuLock::Take() {
  if (menu || !*NavMenuController::instance) return;
  menu = *NavMenuController::instance;
  menu->LockInput();
}

void MenuLock::GiveBack() {
  if (NavMenuController* held = std::exchange(menu, {})) held->UnlockInput();
}
