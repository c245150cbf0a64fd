#include "menu/shell/MenuToggler.h"

COMPONENT(MenuToggler);

void MenuToggler::ToggleSea() {
  seaOn = !seaOn;
  for (const auto& each : seaObjects) each->SetActive(seaOn);
}

void MenuToggler::ToggleRectMask2D() {
  maskOn = !maskOn;
  for (const auto& each : rectMasks) each->SetEnabled(maskOn);
}
