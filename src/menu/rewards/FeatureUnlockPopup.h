#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/rewards/Celebration.h"

struct Feature;

// A part of the menu opens: the lock before its picture bursts. Afterwards the picture flies to where it is found.
class FeatureUnlockPopup final : public Celebration {
 public:
  engine::Ref<engine::Image> featureImage;
  engine::Ref<engine::Text> featureNameTmp, about;

  void Appear(const Feature& feature);
  void OnPress(const engine::TouchEvent& event) override { OnClick(event); }  // a press is enough
  RECORD_OF(FeatureUnlockPopup, Celebration, featureImage, featureNameTmp, about)
};
