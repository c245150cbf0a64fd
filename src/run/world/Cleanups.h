#pragma once
#include "ecs/System.h"

class Contexts;

// Removes what an entity has only for a while, at the end of the frame in which its time is up.
class StateCleanupSystems final : public ecs::Feature {
 public:
  explicit StateCleanupSystems(Contexts& contexts);
};
