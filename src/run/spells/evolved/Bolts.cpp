#include "run/spells/evolved/Bolts.h"

#include "run/spells/Targets.h"

using Form = CastingSystem::Form;
using enum SkillType;

// Comets half ice, half fire, five in a row. They hit like frostbolts and fly through everybody.
Form Forms::FrostfireBolt() {
  return {.skill = FROSTFIREBOLT,
          .object = {.kind = FROSTBOLT,
                     .damage = 1.05f,
                     .size = Fixed(1),
                     .pierceCount = Fixed(1),
                     .look = "FrostfireBolt_",
                     .appear = Targets::ShootAt(AttackStrategy::FROSTBOLT)},
          .when = Targets::IsAnyNear,
          .period = Exactly(1.0f),
          .repeatsByCooldown = true,
          .stagger = 0.15f,
          .count = Exactly(5)};
}
