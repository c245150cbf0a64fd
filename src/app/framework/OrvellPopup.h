#pragma once
#include "ui/CustomPopup.h"

namespace orvell {

// Base of the framework's own few popups. Each is shown once.
class OrvellPopup : public CustomPopup {
 public:
  static inline engine::Static<engine::Event<OrvellPopup*>> OnClose;

  void Open() override;
  void Close() override;
  void OnClosed() override { Object().Destroy(); }
  RECORD_OF(OrvellPopup, CustomPopup)

 protected:
  virtual void Init() = 0;  // fills in texts and pictures
};

}  // namespace orvell
