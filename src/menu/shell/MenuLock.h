#pragma once
#include "engine/core/Ref.h"

class NavMenuController;

// Keeps the menu from taking touches: a field of the screen or movement that needs that. However often it is taken it
// is one lock, and it goes with its owner. Buttons that must work all the same are `isTutorialButton`.
class MenuLock {
 public:
  MenuLock() = default;
  MenuLock(const MenuLock&) = delete;
  MenuLock& operator=(const MenuLock&) = delete;
  ~MenuLock() { GiveBack(); }

  void Take();  // does nothing without a menu
  void GiveBack();

 private:
  engine::Ref<NavMenuController> menu;  // the menu whose touches are locked
};
