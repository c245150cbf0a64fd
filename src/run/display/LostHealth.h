#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// The pale strip behind a health bar: it shows for a moment what the last hits took, then shrinks to the bar.
class LostHealth final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Ref<engine::Image> bar;

  void Start() override;
  void LateUpdate() override;
  RECORD(LostHealth, bar)

 private:
  float stays = 0;  // seconds for which the strip has stood still
};
