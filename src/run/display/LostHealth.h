#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// The pale strip behind a health bar: what the last blows took stays for a moment, then runs after the bar.
class LostHealth final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Ref<engine::Image> bar;

  void Start() override;
  void LateUpdate() override;
  RECORD(LostHealth, bar)

 private:
  float stays = 0;  // seconds for which it has stood still
};
