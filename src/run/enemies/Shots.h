#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SharedText.h"
#include "player/config/IngameAssetRefs.h"

// What enemies and bosses shoot: it flies straight ahead and ends at the hero.
struct EnemyShot {
  double damage = 0;
  float size = 1;
  engine::Vec2 speed{0};  // between these two
  float seconds = 0;      // then it ends by itself; 0: it flies on
  bool bounces = false;   // back from the walls of a cage
  engine::SharedText look = "EnemyProjectile";
  engine::AssetRef IngameAssetRefs::* body = &IngameAssetRefs::enemyProjectilePhysicsObjectRef;
  void (*mark)(GameEntity& shot) = nullptr;  // gives it the flags of whose it is
};

namespace Shots {

GameEntity& Shoot(const EnemyShot& shot, engine::Vec3 place, engine::Vec3 way);

// In all directions but for an opening of so many degrees, the first by chance. A number that isn't whole leaves a
// narrower last gap. Shots that begin away from the centre fly towards it.
void ShootRing(const EnemyShot& shot, engine::Vec3 centre, float number, float opening = 0, float away = 0);

// How far ahead of the hero to aim, for shots of that speed: to be added to the shooter's `Direction`.
engine::Vec3 Lead(const GameEntity& shooter, float shotSpeed);
engine::Vec3 Jittered(engine::Vec3 way, float most);

}  // namespace Shots
