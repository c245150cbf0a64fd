#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"

namespace engine {
class Picture;
}

// Completes the hero's portrait with the feet and the weapon that he has in this run.
class HeroPortrait final : public engine::Component {
 public:
  engine::Ref<engine::Rect> portrait;
  engine::Ref<engine::Image> weapon;  // has the same parent as the portrait
  engine::List<engine::Ref<engine::Image>> feet;

  void OnEnable() override;
  RECORD(HeroPortrait, portrait, weapon, feet)

 private:
  void Hold(const engine::Picture* held);
};
