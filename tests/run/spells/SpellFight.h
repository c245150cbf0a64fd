#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"
#include "engine/world/Pointer.h"

// What spells do to others while the hero walks about. Needs a run to which nobody comes by himself, and in which he
// has only these spells.
class SpellFight {
 public:
  enum class Foes {
    Crowd,  // that never gets smaller
    Tough,  // the same, who hardly die: of two spells the one that is twice as strong does twice as much
    Horde,  // far more, who die at a touch
    Boss,   // alone, who never dies
  };

  // `level`: of spells; crowds are as large and strong as runs have them by then. `frame`: how long each lasts.
  SpellFight(Foes foes, int level, float frame = 0.02f) : foes(foes), level(level), frame(frame) {}
  double DamagePerSecond(const std::vector<GameEntity*>& spells, float seconds) const;  // of all of them together

 private:
  static void CallBoss();
  void Touch(engine::Pointer::Change change, engine::Vec2 way = engine::Vec2(0)) const;
  void Step(float time, bool aims) const;

  Foes foes;
  int level;
  float frame;
};
