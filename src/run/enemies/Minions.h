#pragma once
#include <memory>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"

struct EnemyData;

namespace Minions {

// An enemy that comes from another one, as strong for its kind as that one is. It is placed there in a later pass, or
// as near as the walls allow.
GameEntity& Make(const GameEntity& parent, std::shared_ptr<EnemyData> kind, engine::Vec3 place);

}  // namespace Minions
