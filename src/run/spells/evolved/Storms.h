#pragma once
#include "ecs/System.h"
#include "run/spells/CastingSystem.h"

// Evolved spells that are breath, storm or lightning.

namespace Forms {

CastingSystem::Form Thunderstorm();

}  // namespace Forms

using ThunderstormSystem = Casting<&Forms::Thunderstorm>;

// Lightning strikes whom a whirlwind of the storm has touched, once a cast.
class ThunderstormReactiveSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ThunderstormReactiveSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override { return !enemy.isLightningStrikeImmunity(); }
  void React(const std::vector<GameEntity*>& touched) override;

 private:
  ecs::GroupOf<GameEntity> storms;
};
