#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// With his perks, Zada dodges more the longer nothing hits him, and hits harder the longer nothing hurts him: every few
// seconds he gets another stack. `SetNoHit` and `SetNoDamage` also change his statistics.
namespace ZadaStacks {

constexpr float kNoHitPause = 5, kNoDamagePause = 1;  // seconds until the next stack

void Grow(GameContext& game, float now);  // adds the stacks that are due
void SetNoHit(GameContext& game, int stack, float nextTickTime);
void SetNoDamage(GameContext& game, int stack, float nextTickTime);

}  // namespace ZadaStacks

// With his perk, Zoz hits harder the less health he had after his last wound.
void FeelWounds(GameContext& game);

// With his perk, Dovu hits harder for the rest of the run with each boss and elite that dies.
class DovuGainDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit DovuGainDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& fallen) override;

 private:
  GameContext& game;
};

// With the perk of this ring, each dodge makes all spells ready at once.
class DodgeReadiesSystem final : public ecs::System {
 public:
  explicit DodgeReadiesSystem(Contexts& contexts);
  void Cleanup() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> dodged, skills;
};
