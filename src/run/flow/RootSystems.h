#pragma once
#include "ecs/System.h"

class Contexts;

// All systems of a run, in the order in which they run in each frame.
class RootSystems final : public ecs::Feature {
 public:
  explicit RootSystems(Contexts& contexts);
};
