#pragma once
#include "ecs/Entity.h"
#include "engine/core/List.h"
#include "engine/data/Enum.h"

class GameEntity;

// How a spell chooses among its enemies: each way has its own rule for when the nearest one is near, and for when it is
// farther away.
ENUM(AttackStrategy, FROSTBOLT, MASSCHANNEL, UNIQUERANDOM, DECREASINGRANDOM, BOLT, CLOSEST, CHANNELLIGHTNING,
     LIGHTNINGSTRIKE, SECONDCLOSESTBOLT, RANDOM, UNIQUEBOLT, DISC, CHAKRAM, CHAINLIGHTNING);

// The one choice of targets for all spells. The list given is mostly that of the close enemies, nearest first, which is
// new in each frame; ways that never take the same target twice take it out of the list, so pass a copy unless others
// shall miss it, too.
class EnemyTargeter {
 public:
  using List = engine::List<ecs::EntityRef<GameEntity>>;

  // Squared distances from the hero.
  static constexpr float playerDangerZone = 20, playerHalfRange = 50, playerAttackRange = 81;

  // Null when nobody is within reach. `projectileNum`: among how many to choose at least; the largest int for all.
  static GameEntity* SelectTarget(AttackStrategy strategy, List enemies, int projectileNum);
  static bool IsTargetAvailable(List enemies, float zone);

  static GameEntity* ClosestEnemy();  // of the shared list; null when there is none
  static GameEntity* SecondClosestEnemy();

  // The rules. None of them takes the last one out of a list, but for the second.
  static GameEntity* GetRandom(List enemies, int limit, bool andRemove);
  static GameEntity* GetRandomForceRemove(List enemies, int limit);
  static GameEntity* GetClosest(List enemies, bool andRemove);
  static GameEntity* GetContainerOrClosest(List enemies, bool andRemove);      // a box only once
  static GameEntity* WeightedRandom(List enemies, int limit, bool andRemove);  // nearer ones more often
  static GameEntity* FindPopulationRaycast(List enemies);                      // in whose direction most enemies are
};
