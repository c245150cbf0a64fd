#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Picture.h"

// In a dense crowd it gets darker around the hero, so that he is found at a glance. His spells, gems and numbers stay
// bright.
class CrowdLight final : public engine::Component {
 public:
  using Needs = engine::Picture;
  int dense = 120, thin = 80;       // enemies in sight: from the one on it dims, below the other it lights up again
  int densest = 300;                // with so many enemies it is as dark as it gets
  float dark = 0.62f, dim = 0.45f;  // how much light a dense crowd takes: the most, and the least
  float seconds = 1;                // that a whole change takes

  void OnEnable() override;
  void Update() override;
  RECORD(CrowdLight, dense, thin, densest, dark, dim, seconds)

 private:
  float Wanted();
  ecs::GroupOf<GameEntity> inSight = Contexts::sharedInstance().game.GetGroup(
      GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position}).NoneOf({GameMatcher::OutOfSight}));
  bool isDense = false;
};
