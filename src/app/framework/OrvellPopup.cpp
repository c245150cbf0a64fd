#include "app/framework/OrvellPopup.h"

namespace orvell {

void OrvellPopup::Open() {
  Init();
  CustomPopup::Open();
}

void OrvellPopup::Close() {
  if (isOpen) {
    CustomPopup::Close();
  } else {
    Object().Destroy();  // a popup that waits for its turn must not open any more
  }
  OnClose->RaiseSafely("OrvellPopup", this);
}

}  // namespace orvell
