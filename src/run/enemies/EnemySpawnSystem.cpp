/*
 * Turns entities that carry EnemyData into enemies in the world and lets them grow.
 * EnemySpawnSystem chooses a place and a speed and hands both to Placement::Place, which sets the
 * rest and may raise the SpawnScaling flag. Once that flag and a Visual are both there,
 * SpawnEnemyScaling shrinks the visual to nothing and starts the tween that brings it to full
 * size.
 */
#include "run/enemies/EnemySpawnSystem.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "run/enemies/Placement.h"
#include "run/state/EnemyData.h"
#include "run/world/Walls.h"

using engine::Random;
using engine::Tweens;
using engine::Vec3;
using M = GameMatcher;

EnemySpawnSystem::EnemySpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::EnemyData.NoneOf({M::Delayed, M::SpawnPool}))),
      game(contexts.game),
      state(contexts.gameState) {}

void EnemySpawnSystem::React(const std::vector<GameEntity*>& entities) {
  for (GameEntity* enemy : entities) {  // if one kind is faulty, the other enemies still appear
    engine::Guarded(*this, "Place", [&] { Placement::Place(*enemy, ChoosePlace(*enemy), SpeedOf(*enemy)); });
  }
}

Vec3 EnemySpawnSystem::ChoosePlace(const GameEntity& enemy) const {
  const auto& radius = state.spawnRadius();
  const float distance = Random::Range(radius.min, radius.max);
  // A saved place wins over one that the creator asked for. The distance drawn above counts only
  // if the enemy has neither.
  if (enemy.hasLoadPosition()) return enemy.loadPosition().value;
  if (enemy.hasInitialPosition()) return enemy.initialPosition().value;
  const float x = Random::Range(-1.0f, 1.0f), y = Random::Range(-1.0f, 1.0f);
  const Vec3 place = game.playerEntity()->position().value + engine::Normalized(Vec3(x, y, 0)) * distance;
  return game.isWallSpawn() ? Wall::ReflectVectorInsideWall(game, place, distance) : place;
}

float EnemySpawnSystem::SpeedOf(const GameEntity& enemy) const {
  if (enemy.isGuardian()) return 0;  // a guardian stands until it chases the hero
  float speed = Placement::OwnSpeed(enemy);
  // The setting is a percentage, so 100 leaves the speed as it is.
  if (enemy.isHorde()) speed *= orvell::OrvellFramework::Settings().hordeSpeedMultiplier / 100;
  return speed;
}

// ---- Growing

SpawnEnemyScaling::SpawnEnemyScaling(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::SpawnScaling, M::Visual}))) {}

void SpawnEnemyScaling::React(const std::vector<GameEntity*>& entities) {
  for (GameEntity* enemy : entities) {
    engine::SceneObject& visual = *enemy->visual().gameObject;
    visual.SetLocalScale(Vec3(0));
    enemy->ReplaceScaleTween(Tweens::Scale(&visual, 1, 1)
                                 .Eased(engine::Ease::OutBack)
                                 .OnComplete({}, [grown = ecs::EntityRef<GameEntity>(enemy)] {
                                   // The entity may be gone before the tween ends, so the callback
                                   // holds an EntityRef and tests it first.
                                   if (!grown) return;
                                   if (grown->hasScaleTween()) grown->RemoveScaleTween();
                                   // Count and StartTime together mark a running cast. Without
                                   // them the flag is cleared, which also frees the minions of a
                                   // RANGE4: they are created with it set.
                                   const bool casts = grown->hasCount() && grown->hasStartTime();
                                   if (!casts) grown->isCasting(false);  // an enemy in mid-cast must stand still
                                 }));
    // Filter demands this flag, so clearing it keeps the growth from starting over.
    enemy->isSpawnScaling(false);
  }
}
