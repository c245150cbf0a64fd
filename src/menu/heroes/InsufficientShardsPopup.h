#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "player/heroes/Hero.h"
#include "ui/CustomPopup.h"

// A hero's next star needs more shards: how many, and where there are some.
class InsufficientShardsPopup final : public CustomPopup {
 public:
  engine::Ref<engine::Text> title, description;
  engine::Ref<engine::Image> shard;
  engine::Ref<engine::SceneObject> shop, daily;  // ways to more

  using CustomPopup::Open;
  void Open(const Hero& hero);
  void GoToShop();
  void GoToDaily();
  RECORD_OF(InsufficientShardsPopup, CustomPopup, title, description, shard, shop, daily)
  ACTIONS_OF(InsufficientShardsPopup, CustomPopup, GoToShop, GoToDaily)
};
