#pragma once
#include <vector>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"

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

  // `level`: of spells; crowds are as large and strong as runs have them by then.
  SpellFight(Foes foes, int level) : foes(foes), level(level) {}
  double DamagePerSecond(const std::vector<GameEntity*>& spells, float seconds) const;  // of all of them together

 private:
  static void CallBoss();
  void Step(float time, bool aims) const;

  Foes foes;
  int level;
};
