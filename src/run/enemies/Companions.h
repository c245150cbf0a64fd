#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"

// Auras and orbs: entities that go with an enemy for as long as it lives, linked to it by its `Id`.

// Base classes: what appears with an enemy, how it follows the enemy, and what goes with the enemy's end.
class CompanionSystem : public ecs::ReactiveSystem<GameEntity> {
 public:
  bool Filter(GameEntity& enemy) const override { return enemy.hasPosition(); }
  void React(const std::vector<GameEntity*>& enemies) final;

 protected:
  CompanionSystem(Contexts& contexts, ecs::Component<GameEntity> owner);
  virtual void Make(GameEntity& enemy) = 0;
};

class AuraFollowSystem : public ecs::System {
 public:
  void Execute() final;

 protected:
  AuraFollowSystem(Contexts& contexts, ecs::Component<GameEntity> aura);

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> auras;
};

class CompanionEndSystem : public ecs::ReactiveSystem<GameEntity> {
 public:
  bool Filter(GameEntity& enemy) const override { return enemy.gettingDestroyed(); }

 protected:
  CompanionEndSystem(Contexts& contexts, ecs::Component<GameEntity> owner);
};

// ---- MELEE2: enemies near this one are as fast as it is

class Melee2System final : public CompanionSystem {
 public:
  explicit Melee2System(Contexts& contexts);

 private:
  void Make(GameEntity& enemy) override;
};

class Melee2AuraSystem final : public AuraFollowSystem {
 public:
  explicit Melee2AuraSystem(Contexts& contexts);
};

class Melee2DestroyedSystem final : public CompanionEndSystem {  // when one MELEE2 dies, the auras of all go
 public:
  explicit Melee2DestroyedSystem(Contexts& contexts);
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  ecs::GroupOf<GameEntity> auras;
};

// ---- MELEE3: being near this enemy hurts

class Melee3System final : public CompanionSystem {
 public:
  explicit Melee3System(Contexts& contexts);

 private:
  void Make(GameEntity& enemy) override;
};

class Melee3AuraSystem final : public AuraFollowSystem {
 public:
  explicit Melee3AuraSystem(Contexts& contexts);
};

class Melee3DestroyedSystem final : public CompanionEndSystem {
 public:
  explicit Melee3DestroyedSystem(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override { return enemy.gettingDestroyed() && enemy.hasLinkedEntity(); }
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  GameContext& game;
};

// ---- MELEE4: orbs circle this enemy

class Melee4System final : public CompanionSystem {
 public:
  explicit Melee4System(Contexts& contexts);
  bool Filter(GameEntity& enemy) const override {
    return enemy.hasProjectileCount() && enemy.hasEnemyProjectileSpeed() && enemy.hasPosition();
  }

 private:
  void Make(GameEntity& enemy) override;
};

class Melee4OrbsSystem final : public ecs::System {
 public:
  explicit Melee4OrbsSystem(Contexts& contexts);
  void Execute() override;

 private:
  GameContext& game;
  ecs::GroupOf<GameEntity> orbs;
};

class Melee4DestroyedSystem final : public CompanionEndSystem {  // when one MELEE4 dies, the orbs of all go
 public:
  explicit Melee4DestroyedSystem(Contexts& contexts);
  void React(const std::vector<GameEntity*>& enemies) override;

 private:
  ecs::GroupOf<GameEntity> orbs;
};
