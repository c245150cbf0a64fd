#include "run/screens/RunOverPopup.h"

#include "run/flow/GameController.h"

COMPONENT(RunOverPopup);

void RunOverPopup::Open() {
  pause.Take();
  CustomPopup::Open();
}

// It stays until the loading screen has covered it.
void RunOverPopup::GoHome() { (*GameController::instance)->LoadMainMenu(); }
