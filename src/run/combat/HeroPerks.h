#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// The longer nothing hits Zada the more he dodges, and the longer nothing hurts him the harder he hits: a stack more
// each few seconds, as his perks allow. `Set` changes what the stacks are worth, too.
namespace ZadaStacks {

constexpr float kNoHitPause = 5, kNoDamagePause = 1;  // seconds until the next one

void Grow(GameContext& game, float now);  // those that are due
void SetNoHit(GameContext& game, int stack, float nextTickTime);
void SetNoDamage(GameContext& game, int stack, float nextTickTime);

}  // namespace ZadaStacks

// With his perk, Zoz hits the harder the less health his last wound has left him.
void FeelWounds(GameContext& game);

// With his perk, Dovu hits harder for the rest of the run with each boss and elite that falls.
class DovuGainDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit DovuGainDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override;
  void React(const std::vector<GameEntity*>& fallen) override;

 private:
  GameContext& game;
};
