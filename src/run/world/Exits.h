#pragma once

class GameEntity;

namespace Exits {

// An entity with a view is about to end: its looks fade, fly or burst and are then given back to their pool. Nothing of
// this asks for the entity again.
void Begin(GameEntity& entity);

}  // namespace Exits
