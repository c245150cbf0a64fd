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
    Object().Destroy();  // it was still to come
  }
  OnClose->RaiseSafely("OrvellPopup", this);
}

}  // namespace orvell
