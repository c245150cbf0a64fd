#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// How the hero's ultimate charges, is fired and ends; each kind has a file of its own for what it does meanwhile.
// `Count` is the number of its charges: it is `Ready` with at least one, `Maxed` with as many as it can hold.
// `LastActiveTime` is when the next charge, or the present use, began.

class CheckUltiCooldownSystem final : public ecs::System {
 public:
  explicit CheckUltiCooldownSystem(Contexts& contexts);
  void Execute() override;

 private:
  Contexts& contexts;
  ecs::GroupOf<GameEntity> charging;
};

class OnUltiPressedSystem final : public ecs::ReactiveSystem<InputEntity> {
 public:
  explicit OnUltiPressedSystem(Contexts& contexts);
  bool Filter(InputEntity& press) const override { return press.isUltiButtonPressed(); }
  void React(const std::vector<InputEntity*>& presses) override;

 private:
  GameContext& game;
};

// Firing uses up a charge.
class OnUltiActivatedSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit OnUltiActivatedSystem(Contexts& contexts);
  bool Filter(GameEntity& ulti) const override { return ulti.isUlti() && ulti.isActive(); }
  void React(const std::vector<GameEntity*>& fired) override;

 private:
  GameStateContext& state;
};

class CheckUltiDurationSystem final : public ecs::System {
 public:
  explicit CheckUltiDurationSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameStateContext& state;
  ecs::GroupOf<GameEntity> active;
};

// The ultimate's damage grows like the health of the enemies that a hero of his level meets. In the boss rush it is
// also raised once, as the boss comes (waves/BossRush).
class UpdateUltiDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateUltiDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return hero.hasLevel(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  Contexts& contexts;
};
