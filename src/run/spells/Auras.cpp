/*
 * Describes how the lightning aura hits and keeps its objects in step with the hero. Its size is
 * applied only when it changes, while its place is set anew in each pass. Once the aura is
 * evolved, its size is no longer applied here, and LentAuraSystem may switch it off.
 */
#include "run/spells/Auras.h"

#include "engine/core/SceneObject.h"
#include "run/combat/Hits.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using M = GameMatcher;

namespace {

const Again kAura{ONCE_IN(0.5f, auraOfDecayImmunity, AuraOfDecayImmunity), Again::Always(0.5), {0.5}};

// The hero's own aura hits harder once it is part of an evolved spell.
bool HitHarderEvolved(Impact& impact) {
  // Only lasting hits of an evolved attack change: a force of 10 becomes 40.
  if (impact.isLasting && impact.attack.isEvolved()) impact.force *= 4;
  return true;
}

}  // namespace

CastingSystem::Form Forms::LightningAura() {
  return {.skill = SkillType::LIGHTNINGAURA,
          .object = {.again = &kAura,
                     .strikes = HitHarderEvolved,
                     .sparks = "HitAura",
                     .leaves = {.how = Exit::Shrink, .seconds = 0.25f}}};
}

LightningAuraSizeSystem::LightningAuraSizeSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::LightningAura, M::Size}).NoneOf({M::Evolved}))) {}

// Body and picture get the same scale, so that the aura hits as far as it seems to reach.
void LightningAuraSizeSystem::React(const std::vector<GameEntity*>& auras) {
  for (GameEntity* aura : auras) {
    const engine::Vec3 scale(aura->size().value);
    aura->physicsGO().gameObject->SetLocalScale(scale);
    aura->visual().gameObject->SetLocalScale(scale);
  }
}

LightningAuraPositionSystem::LightningAuraPositionSystem(Contexts& contexts)
    : auras(contexts.game.GetGroup(M::AllOf({M::View, M::LightningAura, M::Rigidbody})
                                       .NoneOf({M::MassChannel, M::LightningBarrage, M::Lightsicle}))) {}

void LightningAuraPositionSystem::Execute() {
  for (GameEntity* aura : auras.All()) Ways::StayWithHero(*aura);
}

LentAuraSystem::LentAuraSystem(Contexts& contexts)
    : ReactiveSystem(
          contexts.game.CreateCollector(M::AllOf({M::LightningAura, M::Skill, M::Evolved, M::View, M::PhysicsGO}))),
      borrowers(
          contexts.game.GetGroup(M::AllOf({M::EvolveSkill, M::Evolved}).AnyOf({M::MassChannel, M::LightningBarrage}))) {
}

// Switches the aura off only if an evolved MassChannel or LightningBarrage exists. Lightsicle
// isn't among the borrowers, so by itself it leaves the aura on.
void LentAuraSystem::React(const std::vector<GameEntity*>& auras) {
  if (borrowers.Count() == 0) return;
  for (GameEntity* aura : auras) {
    aura->view().gameObject->SetActive(false);
    aura->physicsGO().gameObject->SetActive(false);
  }
}

ProjectileAuraPositionSystem::ProjectileAuraPositionSystem(Contexts& contexts)
    : auras(contexts.game.GetGroup(M::AllOf({M::View, M::ProjectileAura}))) {}

// These auras follow the hero through their view alone and need no Rigidbody to be in the group.
void ProjectileAuraPositionSystem::Execute() {
  for (GameEntity* aura : auras.All()) aura->view().gameObject->SetPosition(Targets::HeroPlace());
}
