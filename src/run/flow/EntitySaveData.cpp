#include "run/flow/EntitySaveData.h"

#include "ecs/Contexts.h"
#include "player/config/IngameAssetRefs.h"
#include "run/flow/Encounters.h"
#include "run/world/PowerupKind.h"

using engine::Vec3;

namespace {

constexpr float kBossCallSeconds = 3;

GameEntity* FindGuardianChest(GameContext& game) {
  for (GameEntity* chest : game.GetGroup(GameMatcher::Chest).All()) {
    if (chest->isGuardianEncounter() && !chest->gettingDestroyed()) return chest;
  }
  return nullptr;
}

bool IsBossEncounterUnderWay(GameContext& game) {
  for (const GameEntity* each : game.GetGroup(GameMatcher::BossEncounter).All()) {
    if (each->isBoss() || each->hasEndTime()) return true;
  }
  return false;
}

std::string ShrinePrefab(BlessingType type) {
  switch (type) {
    case BlessingType::SPEED:
      return "SpeedBlessingShrine";
    case BlessingType::LEVEL:
      return "LevelBlessingShrine";
    case BlessingType::HEALTH:
      return "HealthBlessingShrine";
    case BlessingType::DAMAGE:
      return "DamageBlessingShrine";
    case BlessingType::count:
      break;
  }
  return "BlessingShrine";
}

void AddPowerup(GameEntity& entity, int type) {
  entity.AddPowerupType(type);
  switch (static_cast<PowerupKind>(type)) {
    case PowerupKind::Gold:
      return entity.AddGold(1);
    case PowerupKind::Health:
      return entity.isHeal(true);
    case PowerupKind::Magnet:
      return entity.isMagnet(true);
    case PowerupKind::Freeze:
      return entity.isFreeze(true);
    case PowerupKind::Berserk:
      return entity.isBerserk(true);
    case PowerupKind::DoubleDamage:
      return entity.isDoubleDamage(true);
    case PowerupKind::DoubleXP:
      return entity.isDoubleXP(true);
    default:
      return;
  }
}

}  // namespace

void EntitySaveData::SaveEntity(EntityType kind, const GameEntity& entity, GameContext& game) {
  type = kind;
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
      boolParams = {entity.isActive(), chest != nullptr, chest && chest->isActive(),
                    chest && chest->isMin2SkillChest()};
      intParams = {isSpawning ? spawner->count().value : 0};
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
      stringParams = {entity.prefab().name};
      floatParams = {entity.xpAmount().value};
      break;
    case EntityType::CONTAINER:
      floatParams = {entity.distanceToPlayerSqr().value};
      intParams = {entity.coordinate().x, entity.coordinate().y};
      break;
    case EntityType::POWERUP:
      stringParams = {entity.prefab().name};
      intParams = {entity.powerupType().value};
      break;
    case EntityType::CAGE:
      floatParams = {entity.size().value};
      break;
    case EntityType::EVENTCOLLECTABLE:
      stringParams = {entity.eventCollectable().collectableID};
      assetRefGuid = entity.addressablePrefab().value.Path();
      break;
  }
}

void EntitySaveData::LoadEntity(GameContext& game, const IngameAssetRefs& refs) const {
  GameEntity& entity = *game.CreateEntity();
  const auto addId = [](GameEntity& to) { to.AddId(to.creationIndex()); };
  // What the hero touches to set off the encounter.
  const auto addZone = [&](const engine::AssetRef& physics) -> GameEntity& {
    GameEntity& zone = *game.CreateEntity();
    zone.AddLinkedEntity(entity.id().value);
    zone.AddPosition(position());
    zone.AddPhysicsPrefab(physics);
    return zone;
  };
  switch (type) {
    case EntityType::Map:
      entity.isEventMap(true);
      entity.gettingTracked(true);
      entity.AddPrefab("Map");
      entity.AddPhysicsPrefab(refs.powerupPhysicsObjectRef);
      break;
    case EntityType::Key:
      entity.AddKey(intParams[0]);
      entity.AddPrefab("Key" + std::to_string(intParams[0]));
      entity.AddPhysicsPrefab(refs.keyPhysicsObjectRef);
      break;
    case EntityType::Chest:
      entity.isChest(true);
      entity.gettingTracked(true);
      entity.isMin2SkillChest(boolParams[0]);
      entity.AddPrefab("Chest");
      entity.AddPhysicsPrefab(refs.chestPhysicsObjectRef);
      break;
    case EntityType::Shrine: {
      const auto blessing = static_cast<BlessingType>(intParams[0]);
      entity.gettingTracked(boolParams[0]);
      addId(entity);
      entity.isBlessingShrine(true);
      entity.AddBlessingType(blessing);
      if (boolParams[0]) addZone(refs.blessingPhysicsObjectRef).AddBlessingType(blessing);
      entity.AddPrefab(ShrinePrefab(blessing));
      entity.AddPhysicsPrefab(refs.blessingShrinePhysicsObjectRef);
      break;
    }
    case EntityType::GuardianSpawner:
      entity.gettingTracked(boolParams[0]);
      addId(entity);
      entity.isGuardianEncounter(true);
      entity.AddPrefab("GuardianEncounter");
      entity.AddPhysicsPrefab(refs.guardianEncounterPhysicsObjectRef);
      if (boolParams[1]) {
        GameEntity& chest = *game.CreateEntity();
        chest.isChest(true);
        chest.isGuardianEncounter(true);
        chest.isMin2SkillChest(boolParams[3]);
        chest.AddPosition(position());
        chest.AddPhysicsPrefab(refs.guardianChestPhysicsObjectRef);
        chest.AddPrefab("GuardianChest");
        addId(chest);
        chest.isActive(boolParams[2]);
        chest.gettingTracked(!boolParams[0]);
        entity.AddLinkedEntity(chest.id().value);
      }
      if (boolParams[0]) {
        entity.isActive(true);
        game.isGuardianSpawner(true);
        GameEntity& spawner = *game.guardianSpawnerEntity();
        spawner.ReplacePosition(position());
        spawner.ReplaceCount(intParams[0]);
        spawner.ReplaceLinkedEntity(entity.id().value);
        if (doubleParams) {
          spawner.ReplaceDamageMultiplier(doubleParams[0]);
          spawner.ReplaceHealthMultiplier(doubleParams[1]);
        }
      }
      break;
    case EntityType::Pentagram:
      entity.gettingTracked(boolParams[0]);
      addId(entity);
      entity.isBossEncounter(true);
      entity.AddPrefab("BossEncounter");
      if (boolParams[0]) {
        GameEntity& zone = addZone(refs.bossEncounterPhysicsObjectRef);
        zone.isBossEncounter(true);
        zone.AddEndTime(kBossCallSeconds);
      }
      break;
    case EntityType::XP:
    case EntityType::PULLEDXP:
      entity.AddPrefab(stringParams[0]);
      entity.isXp(true);
      entity.AddPhysicsPrefab(refs.xpPhysicsObjectRef);
      entity.AddXpAmount(floatParams[0]);
      entity.AddSize(1);
      entity.gettingPulled(type == EntityType::PULLEDXP);
      break;
    case EntityType::CONTAINER:
      entity.isContainer(true);
      addId(entity);
      entity.AddPhysicsPrefab(refs.containerPhysicsObjectRef);
      entity.AddPrefab("Container");
      entity.AddCoordinate(intParams[0], intParams[1]);
      entity.AddDistanceToPlayerSqr(floatParams[0]);
      break;
    case EntityType::POWERUP:
      entity.isPowerup(true);
      entity.AddPrefab(stringParams[0]);
      entity.AddPhysicsPrefab(refs.powerupPhysicsObjectRef);
      AddPowerup(entity, intParams[0]);
      break;
    case EntityType::CAGE:
      entity.isBossCage(true);
      entity.AddSize(floatParams[0]);
      entity.AddPrefab("BossCage");
      break;
    case EntityType::EVENTCOLLECTABLE:
      entity.isPowerup(true);
      entity.gettingTracked(true);
      entity.AddEventCollectable(stringParams[0]);
      entity.AddAddressablePrefab(assetRefGuid);
      entity.AddPhysicsPrefab(refs.powerupPhysicsObjectRef);
      break;
  }
  entity.AddPosition(position());
}

void EnemyEntitySaveData::SaveEntity(const GameEntity& entity) {
  hasHealth = entity.hasHealth();
  if (hasHealth) health = entity.health().value;
  healthMultiplier = entity.healthMultiplier().value;
  damageMultiplier = entity.damageMultiplier().value;
  isHorde = entity.isHorde();
  isElite = entity.isElite();
  isMinion = entity.isMinion();
  isSwarm = entity.isSwarm();
  enemyData = entity.enemyData().value;
  if (entity.hasEnemyChapterIndex()) enemyChapterIndex = entity.enemyChapterIndex().value;
  if (entity.hasXpAmount()) xpAmount = entity.xpAmount().value;
  if (entity.hasLastActiveTime()) lastActiveTime = entity.lastActiveTime().value;
  hasDirection = entity.hasDirection();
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
  entity.isSavable(true);
  entity.AddDamageMultiplier(damageMultiplier);
  entity.AddHealthMultiplier(healthMultiplier);
  entity.isHorde(isHorde);
  if (xpAmount >= 0) entity.AddXpAmount(xpAmount);
  if (enemyChapterIndex >= 0) entity.AddEnemyChapterIndex(enemyChapterIndex);
  // A boss starts anew from its own health.
  if (hasHealth && enemyData->type != EnemyType::BOSS) entity.AddInitialHealth(health);
  entity.isElite(isElite);
  entity.isMinion(isMinion);
  entity.isSwarm(isSwarm);
  if (isSwarm && lastActiveTime >= 0) entity.AddLastActiveTime(lastActiveTime);
  if (isSwarm && hasDirection) entity.AddLoadDirection(loadDirection());
  entity.AddEnemyData(enemyData);
  if (hasPosition) entity.AddLoadPosition(loadPosition());
  entity.isDelayed(isDelayed);
  entity.inSpawnPool(inSpawnPool);
}
