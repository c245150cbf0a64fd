#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"

namespace engine {

// Draws another object, with all below it, once more where that one stands: above what hides it, say.
class Duplicate final : public Component {
 public:
  using Needs = Rect;
  Ref<SceneObject> of;
  RECORD(Duplicate, (of, Optional()))
};

}  // namespace engine
