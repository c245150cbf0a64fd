#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// How the hero's ultimate charges, is fired and ends; what it does meanwhile stands in a file for each kind. `Count`
// are its charges: `Ready` tells that there is one, `Maxed` that there is room for no more. `LastActiveTime` is the
// clock of both the next charge and the present use.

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

// Takes the charge.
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

// It grows with the enemies that a hero of his level meets. In the boss rush it is also raised once, with the boss
// (waves/BossRush).
class UpdateUltiDamageSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit UpdateUltiDamageSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return hero.hasLevel(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  Contexts& contexts;
};
