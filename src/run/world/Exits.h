#pragma once
#include "engine/core/Math.h"

class GameEntity;

// How something leaves the screen; `Leaves` says in how many seconds.
enum class Exit : int {
  Stay,
  Shrink,
  ShrinkVisual,  // for views whose other parts must keep their size
  ShrinkAndMove,
  StopParticles,
  Timeline
};

namespace Exits {

// Shows how an entity with a view ends: the view fades, flies off or bursts, and returns to its pool. None of this
// needs the entity any more.
void Begin(GameEntity& entity);

// Where a boss that dies at `place` should fall: the nearest place that the player sees well.
engine::Vec3 PlaceOfBoss(engine::Vec3 place);

}  // namespace Exits
