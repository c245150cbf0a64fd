#pragma once
#include <memory>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"

struct EnemyData;

namespace Minions {

// An enemy that another one calls or leaves, with that one's multipliers of damage and health. In a later pass it
// appears at `place`, or as near as the walls allow.
GameEntity& Make(const GameEntity& parent, std::shared_ptr<EnemyData> kind, engine::Vec3 place);

}  // namespace Minions
