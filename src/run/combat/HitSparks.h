#pragma once

class GameEntity;

// Sparks that fly off where an attack hits: the attack's `Sparks` says which.
class HitSparks {
 public:
  void Show(const GameEntity& enemy, const GameEntity& attacker, float now);

 private:
  static constexpr int kMost = 2;  // in a frame: more sparks would hide the enemies
  int left = kMost;
  float frame = -1;  // the time of the frame that `left` counts for
};
