#pragma once
#include "ecs/Contexts.h"
#include "run/world/Walls.h"

// The cage that rises around a boss and the hero. Its walls stop everybody: who comes with the boss must appear inside.
namespace BossCage {

float GetSize(GameContext& game);            // 1 is `Wall::kCage` units from the middle to each side
Wall Around(GameContext& game, float size);  // as it will stand if the boss enters now
engine::Vec3 FindPlace(GameContext& game);   // for one of his company: neither near the hero nor where the boss lands

}  // namespace BossCage
