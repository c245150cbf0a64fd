#include "run/screens/RunPopup.h"

void RunPopup::Open() {
  pause.Take();
  CustomPopup::Open();
}

void RunPopup::Close() {
  CustomPopup::Close();
  pause.GiveBack();
}
