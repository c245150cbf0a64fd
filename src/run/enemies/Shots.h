#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/core/SharedText.h"
#include "player/config/IngameAssetRefs.h"

// What enemies and bosses shoot: it flies straight ahead and ends at the hero.
struct EnemyShot {
  double damage = 0;
  float size = 1;
  engine::Vec2 speed{0};  // slowest and fastest: chance decides
  float seconds = 0;      // how long the shot flies; 0: until it hits
  bool bounces = false;   // the shot comes back from the walls of a cage
  engine::SharedText look = "EnemyProjectile";
  engine::AssetRef IngameAssetRefs::* body = &IngameAssetRefs::enemyProjectilePhysicsObjectRef;
  void (*mark)(GameEntity& shot) = nullptr;  // sets the flags that tell whose shot it is
};

namespace Shots {

GameEntity& Shoot(const EnemyShot& shot, engine::Vec3 place, engine::Vec3 way);

// Shots in all directions but for `opening` degrees; chance decides where the first one goes. If `number` isn't whole,
// the last gap is narrower. With `away`, shots begin so far from the centre and fly towards it.
void ShootRing(const EnemyShot& shot, engine::Vec3 centre, float number, float opening = 0, float away = 0);

// How far ahead of the hero to aim, for shots of that speed: to be added to the shooter's `Direction`.
engine::Vec3 Lead(const GameEntity& shooter, float shotSpeed);
engine::Vec3 Jittered(engine::Vec3 way, float most);

}  // namespace Shots
