#pragma once
#include <string>

#include "app/framework/OrvellPopup.h"
#include "engine/ui/Text.h"

namespace orvell {

// There is a newer version, and this one can't go on.
class UpdatePopup final : public OrvellPopup {
 public:
  engine::Ref<engine::Text> text;
  std::string storeText;  // the store's name, as a key

  void UpdateApp();
  RECORD_OF(UpdatePopup, OrvellPopup, text, storeText)
  ACTIONS_OF(UpdatePopup, OrvellPopup, UpdateApp)

 protected:
  void Init() override;
};

}  // namespace orvell
