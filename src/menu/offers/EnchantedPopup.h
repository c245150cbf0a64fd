#pragma once
#include "engine/ui/Image.h"
#include "ui/CustomPopup.h"

// Tells once of the shop's chest with enchanted gear, and leads there. It belongs to the offer "EnchantedPopup", which
// sells nothing itself.
class EnchantedPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Image> bg;
  engine::AssetRef yellowBg, redBg;

  void Open() override;
  void GetNow();
  RECORD_OF(EnchantedPopup, CustomPopup, bg, yellowBg, redBg)
  ACTIONS_OF(EnchantedPopup, CustomPopup, GetNow)
};
