#pragma once
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Random.h"

class GameEntity;

// A number that rises from an enemy tells how much a hit has hurt it. In a crowd numbers would cover each other: where
// one has just begun, the next has to be much larger.
class DamageNumbers {
 public:
  void Show(const GameEntity& enemy, double damage, engine::Color color, float now);

 private:
  struct Number {
    engine::Vec2 place;
    float time;
    double damage;
  };
  bool HasRoom(engine::Vec2 place, double damage, float now);

  std::vector<Number> latest;
  engine::RandomGenerator random{1};  // a run goes on the same whatever of it is seen
};
