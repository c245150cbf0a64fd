#pragma once
#include <string>

#include "engine/core/Math.h"

namespace engine {
class SceneObject;
}

// A word or number that rises from its place and fades: what a hit does, what the hero gets.
struct FloatingText {
  std::string text;
  engine::Color color;
  float size = 0.8f, rise = 1;
  float pace = 1;  // it is there for 1 / pace seconds

  void Show(engine::Vec3 place, engine::SceneObject* parent = nullptr) const;
};
