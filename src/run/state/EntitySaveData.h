#pragma once
#include <memory>
#include <string>

#include "engine/data/Record.h"
#include "run/state/EnemyData.h"

class GameContext;
class GameEntity;
class GameStateContext;
class GameStateEntity;
struct IngameAssetRefs;

ENUM(EntityType, Map, Key, Chest, Shrine, GuardianSpawner, Pentagram, XP, CONTAINER, POWERUP, CAGE, PULLEDXP,
     EVENTCOLLECTABLE);

// A thing that lies or stands on the map of a saved run. What the parameters mean depends on its type; lists that the
// type doesn't need are absent.
struct EntitySaveData {
  EntityType type = EntityType::Map;
  float xPos = 0, yPos = 0, zPos = 0;
  engine::List<int> intParams;
  engine::List<bool> boolParams;  // a shrine's, guardian ring's or altar's first one: the hero still has to go there
  engine::List<float> floatParams;
  engine::List<double> doubleParams;
  engine::List<std::string> stringParams;
  std::string assetRefGuid;

  void SaveEntity(EntityType kind, const GameEntity& entity, GameContext& game);
  void LoadEntity(GameContext& game, const IngameAssetRefs& refs) const;
  engine::Vec3 position() const { return {xPos, yPos, zPos}; }

  RECORD(EntitySaveData, type, xPos, yPos, zPos, intParams, boolParams, floatParams, doubleParams, stringParams,
         assetRefGuid)
};

// An enemy of a saved run; -1 stands for a value that the enemy didn't have.
struct EnemyEntitySaveData {
  double health = -1, healthMultiplier = -1, damageMultiplier = -1;
  float xpAmount = -1, lastActiveTime = -1;
  bool isHorde = false, isElite = false, isMinion = false, isSwarm = false;
  int enemyChapterIndex = -1;
  std::shared_ptr<EnemyData> enemyData;
  bool inSpawnPool = false, hasPosition = false, hasHealth = false, hasDirection = false, isDelayed = false;
  float xPos = 0, yPos = 0, zPos = 0;
  float directionXPos = 0, directionYPos = 0, directionZPos = 0;  // the way that a flock flies

  void SaveEntity(const GameEntity& entity);
  void LoadEntity(GameContext& game) const;
  engine::Vec3 loadPosition() const { return {xPos, yPos, zPos}; }
  engine::Vec3 loadDirection() const { return {directionXPos, directionYPos, directionZPos}; }

  RECORD(EnemyEntitySaveData, health, healthMultiplier, damageMultiplier, xpAmount, lastActiveTime, isHorde, isElite,
         isMinion, isSwarm, enemyChapterIndex, enemyData, inSpawnPool, hasPosition, hasHealth, hasDirection, isDelayed,
         xPos, yPos, zPos, directionXPos, directionYPos, directionZPos)
};

// Flocks that are crossing the screen: how many are still to come.
struct SwarmSaveData {
  int count = 0;
  float cooldown = 0, lastActiveTime = 0;

  void SaveEntity(const GameStateEntity& entity);
  void LoadEntity(GameStateContext& gameState) const;

  RECORD(SwarmSaveData, count, cooldown, lastActiveTime)
};
