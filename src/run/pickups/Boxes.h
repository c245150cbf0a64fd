#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/state/PowerupKind.h"
#include "run/world/Walls.h"

// Boxes stand about, one in each field of the ground that the hero has come near. What he casts breaks them, and each
// holds something.
namespace Boxes {

void Make(GameEntity& box, int x, int y);    // in that field; a new one, or one of a continued run
void RefillEmptyFields();                    // of a continued run: what would have done it is gone
void LetKindsRest(GameStateContext& state);  // for some waves, by how often each has come in this run

}  // namespace Boxes

class ContainerSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ContainerSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return hero.isPlayer() && hero.hasCoordinate(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  Wall Arena(float part) const;  // of its half sizes; open ground has no end
  void Place(int x, int y) const;

  GameContext& game;
  GameStateContext& state;
  bool hasCome;  // a hero who goes on with a run stands where he was: he comes near nothing new
};

class ContainerDestroySystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ContainerDestroySystem(Contexts& contexts);
  bool Filter(GameEntity& box) const override { return box.isContainer() && box.gettingDestroyed(); }
  void React(const std::vector<GameEntity*>& boxes) override;

 private:
  void Open(const GameEntity& box) const;
  PowerupKind Draw() const;
  void Remember(PowerupKind drawn) const;

  GameContext& game;
  GameStateContext& state;
};
