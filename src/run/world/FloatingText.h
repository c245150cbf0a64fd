#pragma once
#include <string>

#include "engine/core/Math.h"

namespace engine {
class SceneObject;
}

// What a `Proc` shows above the hero. For `AsItIs` its text is the text itself, for the others a key. `Lost` is red,
// for what strikes him down; that a bonus is over does him no harm, and has a quiet colour.
namespace ProcType {
constexpr int Over = -1, Lost = 0, Gained = 1, AsItIs = 2;
}

// A word or number that rises and fades: the damage of a hit, or what the hero gets.
struct FloatingText {
  std::string text;
  engine::Color color;
  float size = 0.8f, rise = 1;
  float pace = 1;  // the text shows for 1 / pace seconds

  engine::SceneObject* Show(engine::Vec3 place, engine::SceneObject* parent = nullptr) const;
};
