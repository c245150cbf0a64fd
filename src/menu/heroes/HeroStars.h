#pragma once
#include "engine/core/Component.h"
#include "engine/ui/Image.h"

// How many of his five stars a hero has: screens/hero-stars.
class HeroStars final : public engine::Component {
 public:
  engine::List<engine::Ref<engine::Image>> stars;
  engine::AssetRef full, empty;

  void Show(int count);
  RECORD(HeroStars, stars, full, empty)
};
