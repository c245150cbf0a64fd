#pragma once
#include "engine/core/Math.h"

class GameEntity;

// What is seen of something in its last seconds, `Leaves` says for how long.
enum class Exit : int {
  Stay,
  Shrink,
  ShrinkVisual,  // its view stays as large
  ShrinkAndMove,
  StopParticles,
  Timeline
};

namespace Exits {

// An entity with a view is about to end: its looks fade, fly or burst and are then given back to their pool. Nothing of
// this asks for the entity again.
void Begin(GameEntity& entity);

// Where a boss ends who has fallen there: the nearest place that the player sees well.
engine::Vec3 PlaceOfBoss(engine::Vec3 place);

}  // namespace Exits
