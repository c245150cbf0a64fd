#pragma once
#include "ecs/Contexts.h"
#include "run/world/Walls.h"

// The cage that rises around a boss and the hero. Its walls stop everybody: the boss's company must appear inside.
namespace BossCage {

float GetSize(GameContext& game);            // a size of 1 is `Wall::kCage` units from the middle to each side
Wall Around(GameContext& game, float size);  // where the cage would stand if the boss entered now
engine::Vec3 FindPlace(GameContext& game);   // for one of a boss's company: near neither the hero nor the boss

}  // namespace BossCage
