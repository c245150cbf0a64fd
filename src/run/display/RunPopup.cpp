#include "run/display/RunPopup.h"

void RunPopup::Open() {
  pause.Take();
  CustomPopup::Open();
}

void RunPopup::Close() {
  CustomPopup::Close();
  pause.GiveBack();
}
