#include "run/state/EnemyData.h"

#include <algorithm>
#include <initializer_list>

namespace {

bool IsAnyOf(EnemyType type, std::initializer_list<EnemyType> types) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

}  // namespace

using enum EnemyType;

bool EnemyValues::ShowCooldown() const { return ShowRanged() || IsAnyOf(type, {MELEE1, MELEE5, ONDEATH2, RUNNER2}); }
bool EnemyValues::ShowRanged() const { return IsAnyOf(type, {RANGE1, RANGE2, RANGE3, RANGE4}); }
bool EnemyValues::ShowProjectileCount() const { return ShowRanged() || type == MELEE4; }
bool EnemyValues::ShowProjectileSpeed() const { return ShowProjectileCount(); }
bool EnemyValues::ShowMinion() const { return IsAnyOf(type, {MELEE1, RANGE4, ONDEATH3}); }
