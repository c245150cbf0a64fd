#pragma once
#include "menu/hall/Hall.h"
#include "menu/heroes/HeroValue.h"
#include "menu/heroes/ShardBar.h"
#include "player/items/ItemKinds.h"
#include "ui/CustomPopup.h"
#include "ui/items/RewardTile.h"

// Who a shard belongs to: a tap on one opens it, anywhere in the menu.
class HeroInfoPopup final : public CustomPopup {
 public:
  engine::Ref<Hall> hall;
  engine::Ref<engine::Text> title, level, ultiDescription;
  engine::Ref<HeroValue> attack, health;
  engine::Ref<RewardTile> ulti;
  engine::Ref<ShardBar> shards;

  using CustomPopup::Open;
  void Open(const HeroShard& shard);
  RECORD_OF(HeroInfoPopup, CustomPopup, hall, title, level, ultiDescription, attack, health, ulti, shards)
};
