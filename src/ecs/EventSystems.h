#pragma once
#include "ecs/System.h"

class Contexts;

// Tells the run's interface of changes, near the end of each pass. Their order matters: a listener that registers while
// an earlier event is told hears of a later one in the same pass.
class EventSystems final : public ecs::Feature {
 public:
  explicit EventSystems(Contexts& contexts);
};
