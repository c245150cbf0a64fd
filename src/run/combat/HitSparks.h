#pragma once

class GameEntity;

// What flies off where an attack hits: `Sparks` says which.
class HitSparks {
 public:
  void Show(const GameEntity& enemy, const GameEntity& attacker, float now);

 private:
  static constexpr int kMost = 2;  // in a frame: more would hide whom they show
  int left = kMost;
  float frame = -1;  // its time
};
