/*
 * Turns the entities of a run into plain records and builds new entities from them when the run
 * goes on. There are three kinds of records: places and pickups, enemies, and swarm events. Places
 * and pickups share one record whose parameter lists mean something else for each type, so the two
 * switches must agree on every index. Saves of older versions are still read: a value added later
 * belongs at the end of its list, and loading must cope when it isn't there. References to assets
 * and enemy kinds are stored, while the rest of an entity is made anew by the same helpers that
 * build places and pickups.
 */
#include "run/state/EntitySaveData.h"

#include "ecs/Contexts.h"
#include "player/config/IngameAssetRefs.h"
#include "run/bosses/BossSpawnSystem.h"
#include "run/encounters/Places.h"
#include "run/pickups/Boxes.h"
#include "run/pickups/Chests.h"
#include "run/pickups/Collectables.h"
#include "run/pickups/Gems.h"
#include "run/pickups/Pickups.h"

using engine::Vec3;

namespace {

// Skips a chest that is being destroyed, so that one already taken doesn't come back with the
// save. Null if there is none.
GameEntity* FindGuardianChest(GameContext& game) {
  for (GameEntity* chest : game.GetGroup(GameMatcher::Chest).All()) {
    if (chest->isGuardianEncounter() && !chest->gettingDestroyed()) return chest;
  }
  return nullptr;
}

bool IsBossEncounterUnderWay(GameContext& game) {
  for (const GameEntity* each : game.GetGroup(GameMatcher::BossEncounter).All()) {
    if (each->hasEnemyData() || each->hasEndTime()) return true;
  }
  return false;
}

// A pickup that flies to the hero, or soon will: after the last boss he has no time to fetch any.
bool ComesByItself(const GameEntity& pickup) { return pickup.gettingPulled() || pickup.isDelayed(); }

// The remains of a MELEE1 are stored as the enemy that rises from them, whose kind also names the remains. Older
// versions stored the kind of the remains themselves, which names none.
bool AreRemains(const EnemyEntitySaveData& save) {
  // A negative time stands for none. A MELEE1 minion without a stored time, or whose kind names no
  // remains, is therefore loaded as an ordinary enemy.
  return save.isMinion && save.lastActiveTime >= 0 && save.enemyData->type == EnemyType::MELEE1 &&
         save.enemyData->minionData;
}

}  // namespace

void EntitySaveData::SaveEntity(EntityType kind, const GameEntity& entity, GameContext& game) {
  type = kind;
  // An entity without a position must at least have a last one, as that is read unchecked.
  const Vec3 place = entity.hasPosition() ? entity.position().value : entity.lastPosition().value;
  xPos = place.x;
  yPos = place.y;
  zPos = place.z;
  switch (kind) {
    case EntityType::Map:
      break;
    case EntityType::Key:
      intParams = {entity.key().type};
      break;
    case EntityType::Chest:
      boolParams = {entity.isMin2SkillChest()};
      break;
    case EntityType::Shrine:
      boolParams = {entity.gettingTracked() && !entity.isStopTracking()};
      intParams = {static_cast<int>(entity.blessingType().value)};
      break;
    case EntityType::GuardianSpawner: {
      const GameEntity* chest = FindGuardianChest(game);
      const GameEntity* spawner = game.guardianSpawnerEntity();
      const bool isSpawning = spawner && spawner->hasCount();
      // The chest is stored with its ring. In order: the ring is active, a chest exists, the chest
      // is active, it is a chest of at least two skills. LoadEntity looks at the last two only if
      // the second is true.
      boolParams = {entity.isActive(), chest != nullptr, chest && chest->isActive(),
                    chest && chest->isMin2SkillChest()};
      intParams = {isSpawning ? spawner->count().value : 0};
      // Without both multipliers the list stays empty, and LoadEntity then adds no guardians, even
      // to an active ring.
      if (isSpawning && spawner->hasDamageMultiplier() && spawner->hasHealthMultiplier()) {
        doubleParams = {spawner->damageMultiplier().value, spawner->healthMultiplier().value};
      }
      break;
    }
    case EntityType::Pentagram:
      boolParams = {IsBossEncounterUnderWay(game)};
      break;
    case EntityType::XP:
    case EntityType::PULLEDXP:
      stringParams = {entity.prefab().name.Get()};
      floatParams = {entity.xpAmount().value};
      break;
    case EntityType::CONTAINER:
      floatParams = {entity.distanceToPlayerSqr().value};
      intParams = {entity.coordinate().x, entity.coordinate().y};
      break;
    case EntityType::POWERUP:
      // A delayed pickup is stored like a flying one. Loading sets GettingPulled for both, so the
      // delay itself isn't kept.
      boolParams = {ComesByItself(entity)};
      stringParams = {entity.prefab().name.Get()};
      intParams = {entity.powerupType().value, entity.hasGold() ? entity.gold().value : 0};
      break;
    case EntityType::CAGE:
      floatParams = {entity.size().value};
      break;
    case EntityType::EVENTCOLLECTABLE:
      boolParams = {ComesByItself(entity)};
      stringParams = {entity.eventCollectable().collectableID};
      assetRefGuid = entity.addressablePrefab().value.Path();
      break;
  }
}

void EntitySaveData::LoadEntity(GameContext& game, const IngameAssetRefs& refs) const {
  GameEntity& entity = *game.CreateEntity();
  entity.AddPosition(position());
  switch (type) {
    case EntityType::Map:
      Places::MakeMap(entity);
      break;
    case EntityType::Key:
      entity.AddKey(intParams[0]);
      // The prefab's name comes from the key's type: type 2 gives "Key2".
      entity.AddPrefab("Key" + std::to_string(intParams[0]));
      entity.AddPhysicsPrefab(refs.keyPhysicsObjectRef);
      break;
    case EntityType::Chest:
      SkillChests::Make(entity, boolParams[0]);
      break;
    case EntityType::Shrine:
      Places::MakeShrine(game, entity, static_cast<BlessingType>(intParams[0]), boolParams[0]);
      entity.AddPhysicsPrefab(refs.blessingShrinePhysicsObjectRef);
      break;
    case EntityType::GuardianSpawner:
      Places::MakeRing(entity, boolParams[0]);
      if (boolParams[0] && doubleParams)
        Places::AddGuardians(game, entity, intParams[0], doubleParams[0], doubleParams[1]);
      if (boolParams[1]) {
        GameEntity& chest = Places::AddChest(game, entity, boolParams[3]);
        chest.isActive(boolParams[2]);
        // The chest is tracked only once the ring is no longer active, so while guardians are
        // still being fought it stays untracked.
        chest.gettingTracked(!boolParams[0]);
      }
      break;
    case EntityType::Pentagram:
      Places::MakeAltar(game, entity, boolParams[0]);
      break;
    case EntityType::XP:
    case EntityType::PULLEDXP:
      MakeGem(entity, stringParams[0], floatParams[0]);
      // Both types share one layout, and only the type tells whether the gem was already flying to
      // the hero.
      entity.gettingPulled(type == EntityType::PULLEDXP);
      break;
    case EntityType::CONTAINER:
      Boxes::Make(entity, intParams[0], intParams[1]);
      entity.AddDistanceToPlayerSqr(floatParams[0]);
      break;
    case EntityType::POWERUP:
      // Older versions stored neither an amount of gold nor whether a pickup was flying.
      Pickups::Make(entity, static_cast<PowerupKind>(intParams[0]), intParams.Count() > 1 ? intParams[1] : 1);
      // The list is tested before its first value is read, because it is empty in older saves.
      // Such a pickup then lies still.
      entity.gettingPulled(boolParams && boolParams[0]);
      break;
    case EntityType::CAGE:
      MakeCage(entity, floatParams[0]);
      break;
    case EntityType::EVENTCOLLECTABLE:
      Collectables::Make(entity, stringParams[0], assetRefGuid);
      entity.gettingPulled(boolParams && boolParams[0]);
      break;
  }
}

void EnemyEntitySaveData::SaveEntity(const GameEntity& entity) {
  hasHealth = entity.hasHealth();
  if (hasHealth) health = entity.gettingDestroyed() ? 0 : entity.health().value;  // 0: dies when the run goes on
  // Both multipliers are read unchecked, so only enemies that have them may be saved.
  healthMultiplier = entity.healthMultiplier().value;
  damageMultiplier = entity.damageMultiplier().value;
  isHorde = entity.isHorde();
  isElite = entity.isElite();
  isMinion = entity.isMinion();
  isSwarm = entity.isSwarm();
  // For remains, the entity's own kind is that of the remains, so the kind of the enemy that rises
  // is stored instead. The remains can be found again through its minionData.
  enemyData = entity.hasParentEnemyData() ? entity.parentEnemyData().value : entity.enemyData().value;
  // What the entity lacks leaves the field as it was. LoadEntity adds these three values only if
  // they are 0 or more, so a negative one means "none".
  if (entity.hasEnemyChapterIndex()) enemyChapterIndex = entity.enemyChapterIndex().value;
  if (entity.hasXpAmount()) xpAmount = entity.xpAmount().value;
  if (entity.hasLastActiveTime()) lastActiveTime = entity.lastActiveTime().value;
  hasDirection = entity.hasDirection();
  // Only swarm enemies keep their direction, and LoadEntity gives it back only to them.
  if (isSwarm && hasDirection) {
    const Vec3 direction = entity.direction().value;
    directionXPos = direction.x;
    directionYPos = direction.y;
    directionZPos = direction.z;
  }
  hasPosition = entity.hasPosition();
  if (hasPosition) {
    const Vec3 place = entity.position().value;
    xPos = place.x;
    yPos = place.y;
    zPos = place.z;
  }
  isDelayed = entity.isDelayed();
  inSpawnPool = entity.inSpawnPool();
}

void EnemyEntitySaveData::LoadEntity(GameContext& game) const {
  GameEntity& entity = *game.CreateEntity();
  // Without this mark the loaded enemy could be missing from the next save.
  entity.isSavable(true);
  entity.AddDamageMultiplier(damageMultiplier);
  entity.AddHealthMultiplier(healthMultiplier);
  entity.isHorde(isHorde);
  if (xpAmount >= 0) entity.AddXpAmount(xpAmount);
  if (enemyChapterIndex >= 0) entity.AddEnemyChapterIndex(enemyChapterIndex);
  // A boss has its whole health again when the run goes on.
  if (hasHealth && enemyData->type != EnemyType::BOSS) entity.AddInitialHealth(health);
  entity.isElite(isElite);
  entity.isMinion(isMinion);
  entity.isSwarm(isSwarm);
  const bool isRemains = AreRemains(*this);
  // Other enemies may have stored a time as well, but it is dropped here and they start without
  // one.
  if ((isSwarm || isRemains) && lastActiveTime >= 0) entity.AddLastActiveTime(lastActiveTime);
  if (isSwarm && hasDirection) entity.AddLoadDirection(loadDirection());
  if (isRemains) {
    entity.AddParentEnemyData(enemyData);
    entity.isIgnoreDirection(true);
  }
  // Say kind A names B as its minionData. Remains of A are saved as A and loaded with A as parent
  // and B as their own kind, so the next save takes A from the parent again and nothing drifts.
  entity.AddEnemyData(isRemains ? enemyData->minionData : enemyData);
  // The place is handed on as LoadPosition, so the entity has no Position yet when this method
  // ends. An enemy saved without a place gets neither.
  if (hasPosition) entity.AddLoadPosition(loadPosition());
  entity.isDelayed(isDelayed);
  entity.inSpawnPool(inSpawnPool);
}

void SwarmSaveData::SaveEntity(const GameStateEntity& entity) {
  count = entity.count().value;
  cooldown = entity.cooldown().value;
  // This is a point in game time, not a time span, so it fits only if the clock of the continued
  // run goes on from where it was saved.
  lastActiveTime = entity.lastActiveTime().value;
}

void SwarmSaveData::LoadEntity(GameStateContext& gameState) const {
  GameStateEntity& entity = *gameState.CreateEntity();
  // These two flags aren't in the record, since every swarm event has them. This entity lives in
  // the game state and is not one of the enemies marked as swarm.
  entity.isSwarm(true);
  entity.isEvent(true);
  entity.AddCount(count);
  entity.AddCooldown(cooldown);
  entity.AddLastActiveTime(lastActiveTime);
}
