/*
 * Leads a fused spell from ready to active. When an active skill changes, `CheckEvolveReadySystem`
 * tests all evolutions that are still open. Once one is marked as `Evolved`, `SetEvolvedSystem`
 * starts its clock and meter, marks both sources as fused and ends what they hold on to.
 * Evolutions that needed one of these sources are then no longer ready.
 */
#include "run/spells/Evolutions.h"

#include "player/skills/SkillData.h"
#include "run/spells/DamageMeters.h"
#include "run/spells/SkillStatistics.h"
#include "run/spells/Spell.h"

using M = GameMatcher;

namespace {

bool IsReady(const GameEntity& source) {
  return !source.isEvolved() && source.hasLevel() && source.level().value == kFusingLevel;
}

// Ends what the two fused spells hold on to, which would stay beside the new spell: beams, breaths, shields, and
// channels as long as an enemy is near. Objects that were still to come would delay the new spell's first cast.
void LetGo(GameContext& game, const Spell& pair) {
  const M::Of all = M::AllOf({M::Projectile, M::LinkedEntity}),
              held = M::Of(all).AnyOf({M::ArcaneBeam, M::FireBreath, M::ChannelLightning, M::FrostShield}),
              toCome = M::Of(all).NoneOf({M::Prefab});
  // The groups hold objects of all casters, so only those linked to one of the two sources may
  // end.
  for (const M::Of& each : {held, toCome}) {
    for (GameEntity* object : game.GetGroup(each).All()) {
      const int caster = object->linkedEntity().id;
      if (caster == pair.Source(0).id().value || caster == pair.Source(1).id().value) object->gettingDestroyed(true);
    }
  }
}

}  // namespace

CheckEvolveReadySystem::CheckEvolveReadySystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Skill, M::Level, M::Active}).NoneOf({M::Evolved}))),
      game(contexts.game),
      evolutions(game.GetGroup(M::EvolveSkill.NoneOf({M::Evolved, M::EvolveReady}))) {}

void CheckEvolveReadySystem::React(const std::vector<GameEntity*>&) {
  for (GameEntity* evolution : evolutions.All()) {
    const Spell pair(*evolution);
    if (IsReady(pair.Source(0)) && IsReady(pair.Source(1))) evolution->isEvolveReady(true);
  }
}

SetEvolvedSystem::SetEvolvedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Evolved)),
      contexts(contexts),
      ready(contexts.game.GetGroup(M::EvolveReady.NoneOf({M::Evolved}))) {}

void SetEvolvedSystem::React(const std::vector<GameEntity*>& taken) {
  for (GameEntity* evolution : taken) {
    // Time 0 makes the spell due at once if the run has lasted longer than its period: at 300
    // seconds a period of 8 is long over.
    evolution->AddLastActiveTime(0);
    DamageMeters::Open(contexts, *evolution, 0);
    const Spell pair(*evolution);
    for (const int i : {0, 1}) pair.Source(i).isEvolved(true);
    LetGo(contexts.game, pair);
  }
  // Must follow the marking above: once A and B are fused, a ready pair of A and C has lost its
  // source A.
  for (GameEntity* other : ready.All()) {
    const Spell pair(*other);
    if (pair.Source(0).isEvolved() || pair.Source(1).isEvolved()) other->isEvolveReady(false);
  }
}

ActiveSkillEvolvedSystem::ActiveSkillEvolvedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Active, M::Evolved, M::Skill}))) {}

void ActiveSkillEvolvedSystem::React(const std::vector<GameEntity*>& fused) {
  // Replaces the size by the table's value for the level, which counts from 0 and is the index
  // itself.
  for (GameEntity* spell : fused) spell->ReplaceSize(SkillStatistics::DataOf(*spell).size[spell->level().value]);
}
