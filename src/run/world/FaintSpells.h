#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Draws the hero's spells the fainter the more objects they have on the screen, and fainter still beside a boss: so its
// pose and warnings on the ground shine through. Enemies' shots are drawn above and stay as they are.
class FaintSpells final : public engine::Component {
 public:
  int few = 50, many = 150;  // objects in sight from which spells get fainter, and at which they are faintest
  int boss = 70;             // a boss in sight counts as so many objects
  float faintest = 0.45f;    // the lowest opacity
  float seconds = 1;         // how long a full change takes

  void OnEnable() override;
  void OnDisable() override;
  void Update() override;
  float Opacity() const { return opacity; }
  RECORD(FaintSpells, few, many, boss, faintest, seconds)

 private:
  float Wanted() const;
  using M = GameMatcher;
  static ecs::GroupOf<GameEntity> Seen(const M::Of& matcher) {
    return Contexts::sharedInstance().game.GetGroup(matcher);
  }
  ecs::GroupOf<GameEntity> sent = Seen(M::AllOf({M::Projectile, M::DpsMeterId, M::View}).NoneOf({M::OutOfSight}));
  ecs::GroupOf<GameEntity> bosses = Seen(M::AllOf({M::Boss, M::View}).NoneOf({M::OutOfSight}));
  float opacity = 1;
};
