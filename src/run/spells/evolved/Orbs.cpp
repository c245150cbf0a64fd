#include "run/spells/evolved/Orbs.h"

#include "run/combat/ProjectileHits.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using E = GameEntity;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

constexpr int kOrbs = 4;

// ---- Pulsing Orbs

const SpellObject kPulse{.source = 1, .damage = 0.3f, .duration = Times(1), .move = [](E& ring) {
                           if (Ways::Ride(ring)) Ways::Swell(ring, Spell::Of(ring).Source(1).size().value);
                         }};

float SecondsBetweenPulses(const Spell& spell) { return 0.4f * spell.Source(1).duration().value; }

// The first one at once, and the next each time a little later.
void PulseInTurn(const Spell& spell, const SpellObjects& orbs) {
  Targets::PutAround(spell, orbs);
  const float now = Contexts::sharedInstance().gameState.time().value;
  for (int i = 0; i < kOrbs; i++) {
    E& orb = *orbs[static_cast<size_t>(i)];
    orb.AddCount(i);
    orb.AddLastFiredTime(now - SecondsBetweenPulses(spell) * static_cast<float>(kOrbs - i));
  }
}

void Pulse(E& orb) {
  const Spell spell = Spell::Of(orb);
  Ways::CircleHero(orb);
  if (!Ways::IsTime(orb, kOrbs * SecondsBetweenPulses(spell))) return;
  if (orb.count().value == 0) ForgetHits(spell.Source(1));  // once a round
  Ways::Carry(orb, kPulse).AddSkillCastSound(FIRECIRCLE);
}

}  // namespace

// Rings of fire open around one orb after the other.
Form Forms::PulsingOrbs() {
  return {.skill = PULSINGORBS,
          .object = {.damage = 0.9f, .move = Pulse},
          .casts = OnceALevel,
          .count = Exactly(kOrbs),
          .onCast = PulseInTurn,
          .heard = Never};
}
