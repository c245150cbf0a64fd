#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// The more the hero's spells send out the fainter all of it is drawn, and more so beside a boss: his pose and warnings
// on the ground shine through. Enemies' shots are drawn above and stay as they are.
class FaintSpells final : public engine::Component {
 public:
  int few = 50, many = 150;  // objects in sight: from the one on they are fainter, from the other on no more
  int boss = 70;             // as many as if there were so many more
  float faintest = 0.45f;    // opacity
  float seconds = 1;         // that a whole change takes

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
