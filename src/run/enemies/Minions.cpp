/*
 * Creates the entity of a minion, which EnemySpawnSystem later places because it carries
 * EnemyData.
 */
#include "run/enemies/Minions.h"

#include "run/state/EnemyData.h"
#include "run/world/Walls.h"

namespace {

constexpr float kWall = 1.25f;  // how far the walls of an arena reach inwards

}  // namespace

GameEntity& Minions::Make(const GameEntity& parent, std::shared_ptr<EnemyData> kind, engine::Vec3 place) {
  GameContext& game = Contexts::sharedInstance().game;
  GameEntity& e = *game.CreateEntity();
  e.isSavable(true);
  // This has to come before the move below, which empties `kind`. A radius of 0.5 gives a margin
  // of 1.75.
  e.AddInitialPosition(WallUtils::MoveInside(game, place, kWall + kind->radius));
  e.AddEnemyData(std::move(kind));
  e.AddDamageMultiplier(parent.damageMultiplier().value);
  e.AddHealthMultiplier(parent.healthMultiplier().value);
  return e;
}
