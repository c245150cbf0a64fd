#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/Ref.h"

namespace engine {
class SceneObject;
}
class GameEntity;

// Numbers that rise from an enemy tell how much a hit has hurt it. In a crowd they would cover each other and all who
// come: next to a fresh number, and anywhere while there are many, only a much larger one is shown, in the place of
// those that it would cover.
class DamageNumbers {
 public:
  void Show(const GameEntity& enemy, double damage, engine::Color color, float now);

 private:
  struct Number {
    engine::Vec2 place;
    float time;
    double damage;
    engine::Ref<engine::SceneObject> shown;
    bool IsNear(engine::Vec2 other) const;
  };
  bool HasRoom(engine::Vec2 place, double damage, float now);
  void MakeRoom(engine::Vec2 place);

  std::vector<Number> latest;
  engine::RandomGenerator random{1};  // of its own: a run must go on the same whether numbers are shown or not
};
