#pragma once
#include <string>

#include "engine/core/Math.h"

namespace engine {
class SceneObject;
}

// What a `Proc` shows above the hero. For `Lost` and `Gained` its text is a key, for `AsItIs` it is the text itself.
namespace ProcType {
constexpr int Lost = 0, Gained = 1, AsItIs = 2;
}

// A word or number that rises and fades: the damage of a hit, or what the hero gets.
struct FloatingText {
  std::string text;
  engine::Color color;
  float size = 0.8f, rise = 1;
  float pace = 1;  // the text shows for 1 / pace seconds

  engine::SceneObject* Show(engine::Vec3 place, engine::SceneObject* parent = nullptr) const;
};
