#pragma once
#include <string>

#include "engine/core/Math.h"

namespace engine {
class SceneObject;
}

// What a `Proc` says above the hero. The first two name a text by its key.
namespace ProcType {
constexpr int Lost = 0, Gained = 1, AsItIs = 2;
}

// A word or number that rises from its place and fades: what a hit does, what the hero gets.
struct FloatingText {
  std::string text;
  engine::Color color;
  float size = 0.8f, rise = 1;
  float pace = 1;  // it is there for 1 / pace seconds

  void Show(engine::Vec3 place, engine::SceneObject* parent = nullptr) const;
};
