#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Math.h"

// Gives an enemy all that his kind is and can, at that place: strength, body, looks, the marks of his archetype. Who
// was restored with the run keeps his saved health; a boss appears above the screen, from where he lands.
namespace Placement {

constexpr float kSpeed = 0.018f;  // units a second for each point of a kind's speed
void Place(GameEntity& enemy, engine::Vec3 place, float speed);

}  // namespace Placement
