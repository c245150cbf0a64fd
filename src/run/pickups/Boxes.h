#pragma once
#include "ecs/Contexts.h"
#include "ecs/System.h"
#include "run/state/PowerupKind.h"
#include "run/world/Walls.h"

// Each field of the ground has a box, which appears when the hero comes near. His attacks break it, and it holds a
// pickup.
namespace Boxes {

void Make(GameEntity& box, int x, int y);    // a new box in that field, or one of a continued run
void RefillEmptyFields();                    // of a continued run, whose timers for new boxes are gone
void LetKindsRest(GameStateContext& state);  // sets how long pickups don't come again, by how often each has come

}  // namespace Boxes

class ContainerSpawnSystem final : public ecs::ReactiveSystem<GameEntity> {
 public:
  explicit ContainerSpawnSystem(Contexts& contexts);
  bool Filter(GameEntity& hero) const override { return hero.isPlayer() && hero.hasCoordinate(); }
  void React(const std::vector<GameEntity*>& heroes) override;

 private:
  Wall Arena(float part) const;  // the arena's half sizes, times `part`; open ground has no end
  void Place(int x, int y) const;

  GameContext& game;
  GameStateContext& state;
  bool hasCome;  // false in a continued run until the hero's first field: boxes stand there already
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
