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
    Crowd,  // a crowd that never gets smaller
    Tough,  // as Crowd, but they hardly die: a spell that is twice as strong does twice as much
    Horde,  // far more enemies, who die at a touch
    Boss,   // a single enemy who never dies
  };

  // `level`: of spells; crowds are as large and strong as runs have them by then. `frame`: how long each lasts.
  SpellFight(Foes foes, int level, float frame = 0.02f) : foes(foes), level(level), frame(frame) {}
  double DamagePerSecond(const std::vector<GameEntity*>& spells, float seconds) const;  // the sum of all these spells

 private:
  static void CallBoss();
  void Touch(engine::Pointer::Change change, engine::Vec2 way = engine::Vec2(0)) const;
  void Step(float time, bool aims) const;

  Foes foes;
  int level;
  float frame;
};
