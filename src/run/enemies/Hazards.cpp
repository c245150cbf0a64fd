/*
 * Creates hazards as projectile entities and switches their look and collider from warning to
 * blow. Put builds what they have in common and DropBomb adds what marks a bomb. Fill and Strike
 * need a hazard that already has its visual, and Strike needs its collider too.
 */
#include "run/enemies/Hazards.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"
#include "player/config/GameSettings.h"
#include "run/enemies/Steps.h"
#include "run/world/Warnings.h"

GameEntity& Hazards::Put(engine::SharedText look, engine::AssetRef IngameAssetRefs::* body, engine::Vec3 place,
                         double damage) {
  GameEntity& e = *Contexts::sharedInstance().game.CreateEntity();
  e.isProjectile(true);
  e.AddDamage(damage);
  e.AddPosition(place);
  e.AddPrefab(look);
  e.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.*body);
  return e;
}

GameEntity& Hazards::DropBomb(engine::Vec3 place, double damage, float size) {
  GameEntity& bomb = Put("OnDeath1EnemyBombs", &IngameAssetRefs::enemyBombsPhysicsObjectRef, place, damage);
  bomb.isPermanent(true);
  bomb.isEnemyBombs(true);
  bomb.AddSize(size);
  Steps::Next(bomb, 0);
  return bomb;
}

void Hazards::Fill(const GameEntity& hazard, engine::Vec3 part) {
  // Each axis stops at 1: a part of (0.5, 1.4, 1) is shown as (0.5, 1, 1).
  Warnings::PartOf(*hazard.visual().gameObject, "fill").SetLocalScale(glm::min(part, engine::Vec3(1)));
}

void Hazards::Strike(GameEntity& hazard) {
  const engine::SceneObject& look = *hazard.visual().gameObject;
  Warnings::PartOf(look, "warning").SetActive(false);
  Warnings::PartOf(look, "blow").SetActive(true);
  hazard.collider().value->SetEnabled(true);
}
