/*
 * Describes two evolved spells and handles the moment a shield breaks. One form hands its ending
 * icicles to a callback that starts a chain of lightning there; the other reuses the frost
 * shield's form. The reactive system waits for a lost shield, ends the shield's object, restarts
 * the spell's timing and sends out rows of blasts.
 */
#include "run/spells/evolved/Unoffered.h"

#include "run/spells/Spells.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Heard;

namespace {

void LeapOn(E& icicle) {
  static const SpellObject kChain{.hasBody = false,
                                  .move = [](E& chain) { Ways::Chain(chain, 4, {}, Ways::TakeNearest); }};
  const Spell spell = Spell::Of(icicle);
  spell.Put(kChain, icicle.position().value).ReplaceDamage(spell.Source(0).damage().value);  // evolving adds no damage
}

}  // namespace

// Where an icicle melts, lightning leaps on to the nearest enemies.
Form Forms::Chainsicles() {
  return {.skill = CHAINSICLES,
          .object = {.kind = ICICLERAIN,
                     .source = 1,
                     .damage = 2,
                     .duration = Fixed(0.1f),
                     .appear = Targets::StrikeInSight,
                     .waits = true,
                     .onEnd = LeapOn},
          .when = Targets::IsAnyInSight,
          .stagger = 0.05f,
          .count = Targets::HalfAsMany,
          .heard = Never};
}

Form Forms::ShieldBlast() {
  Form form = FrostShield();
  form.skill = SHIELDBLAST;
  // The break system below finds the shield only if it carries both FrostShield and ShieldBlast.
  form.object.kind = FROSTSHIELD;
  return form;
}

ShieldBlastBreakSystem::ShieldBlastBreakSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Shield, ecs::GroupEvent::Removed)),
      state(contexts.gameState),
      spells(contexts.game.GetGroup(M::AllOf({M::ShieldBlast, M::EvolveSkill, M::Evolved}))),
      shields(contexts.game.GetGroup(M::AllOf({M::Projectile, M::FrostShield, M::ShieldBlast}))) {}

void ShieldBlastBreakSystem::React(const std::vector<E*>&) {
  const auto spell = spells.Single(), shield = shields.Single();
  // Without the evolved spell or its shield object, a lost shield changes nothing, not even the
  // last active time.
  if (!spell || !shield) return;
  spell->ReplaceLastActiveTime(state.time().value);
  shield->gettingDestroyed(true);
  Blast(Spell(*spell));
}

void ShieldBlastBreakSystem::Blast(const Spell& spell) const {
  static const SpellObject kBlast{.source = 1, .speed = kNone, .duration = Fixed(0.1f)};
  constexpr float kNext = 0.1f;  // seconds from blast to blast
  // Each side starts from the same time, so the four rows go out together: a count of 3 gives 12
  // blasts, three a side, at 0, 0.1 and 0.2 seconds.
  for (const float turn : {0.0f, 90.0f, 180.0f, 270.0f}) {
    SpellObjects row;
    for (int i = 0; i < spell.Count(1); i++) {
      row.push_back(&spell.Create(kBlast, state.time().value + kNext * static_cast<float>(i)));
    }
    // Must come before the turning, which reads the position and rotation set here. At 180
    // degrees, a blast 2 units right of the hero lands 2 units left.
    Targets::PutAhead(spell, row);
    for (E* blast : row) {
      blast->ReplaceDamage(spell.Source(1).damage().value);
      blast->ReplacePosition(engine::RotateAround(blast->position().value, Targets::HeroPlace(), turn));
      // A rotation is a direction, not a place, so it turns about the origin instead of the hero.
      blast->ReplaceRotation(engine::RotateAround(blast->rotation().value, Vec3(0), turn));
    }
  }
}
