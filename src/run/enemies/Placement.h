#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"

// Gives an enemy all that its kind is and can, at that place: strength, body, looks, the flag of its type. An enemy of
// a continued run keeps its saved health; a boss appears above the screen, from where it lands.
namespace Placement {

constexpr float kSpeed = 0.018f;          // units a second for each point of a kind's speed
float OwnSpeed(const GameEntity& enemy);  // as its kind walks, in units a second
void Place(GameEntity& enemy, engine::Vec3 place, float speed);

}  // namespace Placement
