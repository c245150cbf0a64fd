#include "run/spells/Spells.h"

#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "run/spells/Targets.h"

using E = GameEntity;
using M = GameMatcher;
using enum SkillType;

namespace {

using Objects = CastingSystem::Objects;

std::function<void(E&)> HeardEverywhere(SkillType spell) {
  return [spell](E&) { SfxManager::PlayOnSkill(spell, OnWhen::CAST); };
}

// Every fifth object, counted by the spell over all its casts, hits critically for sure: with the perk for it.
void MakeFifthCritical(const Spell& spell, const Objects& objects) {
  if (!Contexts::sharedInstance().game.hasRing4_2()) return;
  E& caster = spell.Caster();
  for (E* object : objects) {
    const int before = caster.hasCount() ? caster.count().value : 0;
    if (before == 4) object->ReplaceCritChance(100);
    caster.ReplaceCount((before + 1) % 5);
  }
}

// Who has no weapon to cast with throws with his own hand.
std::function<void(const Spell&, const Objects&)> ThrowByHand(GameContext& game) {
  return [weapons = game.GetGroup(M::AllOf({M::InitialSkill, M::Level}))](const Spell&, const Objects&) {
    if (weapons.Count() == 0) CastingSystem::Swing();
  };
}

}  // namespace

// ---- Bolts

FrostboltActivationSystem::FrostboltActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FROSTBOLT,
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .onCast = ThrowByHand(contexts.game),
                               .appear = Targets::ShootAt(AttackStrategy::FROSTBOLT)}) {}

FireballActivationSystem::FireballActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FIREBALL,
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .appear = Targets::ShootAt(AttackStrategy::BOLT)}) {}

LightningBoltActivationSystem::LightningBoltActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = LIGHTNINGBOLT,
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .appear = Targets::ShootAt(AttackStrategy::BOLT)}) {}

FireballExplosionSystem::FireballExplosionSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(
          M::AllOf({M::Fireball, M::Destroyed, M::Position}).NoneOf({M::FrostfireBolt}))) {}

void FireballExplosionSystem::React(const std::vector<E*>& ended) {
  static const SpellObject kExplosion{.size = Times(3),
                                      .speed = kNone,
                                      .pierceCount = Fixed(100),
                                      .critChance = kNone,
                                      .duration = Fixed(0.1f),
                                      .look = "FireballExplosion",
                                      .body = &IngameAssetRefs::fireballExplosionPhysicsObjectRef};
  for (E* ball : ended) Spell(*ball).Put(kExplosion, ball->position().value).isFireballExplosion(true);
}

// ---- Around the hero

FrostNovaActivationSystem::FrostNovaActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FROSTNOVA,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .stagger = 0.2f,
                               .onCast = Targets::PutAtHero,
                               .move = Targets::StayWithHero}) {}

ArcaneBlastActivationSystem::ArcaneBlastActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = ARCANEBLAST,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .stagger = 0.1f,
                               .onCast = Targets::PutAhead}) {}

// ---- Others

LightningStrikeActivationSystem::LightningStrikeActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = LIGHTNINGSTRIKE,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .when = Targets::IsAnyNear,
                               .stagger = 0.1f,
                               .count = Targets::OneForEach(contexts.game),
                               .onCast = MakeFifthCritical,
                               .appear = Targets::Strike(AttackStrategy::LIGHTNINGSTRIKE),
                               .waits = true,
                               .sound = HeardEverywhere(LIGHTNINGSTRIKE)}) {}

TornadoActivationSystem::TornadoActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = TORNADO,
                               .object = {.duration = Times(1)},
                               .stagger = 0.2f,
                               .appear = Targets::EnterFromLeft,
                               .sound = HeardEverywhere(TORNADO)}) {}
