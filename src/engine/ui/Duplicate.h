#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"

namespace engine {

// Draws another object, with all below it, a second time in the same place: for example above a cover.
class Duplicate final : public Component {
 public:
  using Needs = Rect;
  Ref<SceneObject> of;
  RECORD(Duplicate, (of, Optional()))
};

}  // namespace engine
