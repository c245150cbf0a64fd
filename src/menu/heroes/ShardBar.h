#pragma once
#include "player/heroes/Hero.h"
#include "ui/KitBar.h"

// How many shards a hero has for his next star: a kit/bar with, if one likes, a shard beside it.
class ShardBar final : public engine::Component {
 public:
  engine::Ref<KitBar> bar;
  engine::Ref<engine::Image> shard;

  void Show(const Hero& hero);  // a hero with all stars only shows his shards
  RECORD(ShardBar, bar, (shard, Optional()))
};
