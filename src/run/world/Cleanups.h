#pragma once
#include "ecs/System.h"

class Contexts;

// What an entity has for a while ends here, at the end of the frame in which its time is up.
class StateCleanupSystems final : public ecs::Feature {
 public:
  explicit StateCleanupSystems(Contexts& contexts);
};
