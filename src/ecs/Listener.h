#pragma once
#include "engine/core/Ref.h"

namespace ecs {

// Somebody who listens to an entity's events. A scene object's component is dropped with its object.
template <class Interface>
class Listener {
 public:
  Listener() = default;
  Listener(Interface* target) : target(target) {
    if (const auto* tracked = dynamic_cast<const engine::Tracked*>(target)) owner = tracked, isTracked = true;
  }
  Interface* Get() const { return !isTracked || (owner && !owner->IsDoomed()) ? target : nullptr; }
  bool operator==(const Listener& other) const { return target == other.target; }

 private:
  Interface* target = nullptr;
  engine::Ref<const engine::Tracked> owner;
  bool isTracked = false;
};

}  // namespace ecs
