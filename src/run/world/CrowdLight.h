#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/world/Picture.h"

// Darkens the ground and the enemies around the hero in a dense crowd, so that he is found at a glance. His spells,
// gems and numbers stay bright.
class CrowdLight final : public engine::Component {
 public:
  using Needs = engine::Picture;
  int dense = 300, thin = 220;      // enemies around the hero, a third of them on the screen: darkens from `dense` on,
                                    // lights up again below `thin`
  int densest = 600;                // at which it is darkest
  float dark = 0.62f, dim = 0.45f;  // how much light is taken at most, and at least
  float seconds = 1;                // how long it takes to become darkest

  void OnEnable() override;
  void Update() override;
  RECORD(CrowdLight, dense, thin, densest, dark, dim, seconds)

 private:
  float Wanted();
  ecs::GroupOf<GameEntity> inSight = Contexts::sharedInstance().game.GetGroup(
      GameMatcher::AllOf({GameMatcher::Enemy, GameMatcher::Position}).NoneOf({GameMatcher::OutOfSight}));
  bool isDense = false;
};
