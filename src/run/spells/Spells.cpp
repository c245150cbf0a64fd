#include "run/spells/Spells.h"

#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

// Every fifth object, counted by the spell over all its casts, hits critically for sure: with the perk for it.
void MakeFifthCritical(const Spell& spell, const SpellObjects& objects) {
  if (!Contexts::sharedInstance().game.hasRing4_2()) return;
  E& caster = spell.Caster();
  for (E* object : objects) {
    const int before = caster.hasCount() ? caster.count().value : 0;
    if (before == 4) object->ReplaceCritChance(100);
    caster.ReplaceCount((before + 1) % 5);
  }
}

// A hero without a weapon to cast with throws with his own hand.
void ThrowByHand(const Spell&, const SpellObjects&) {
  const auto weapons = Contexts::sharedInstance().game.GetGroup(M::AllOf({M::InitialSkill, M::Level}));
  if (weapons.Count() == 0) CastingSystem::Swing();
}

}  // namespace

// ---- Bolts

Form Forms::Frostbolt() {
  return {.skill = FROSTBOLT,
          .object = {.appear = Targets::ShootAtOthers(AttackStrategy::FROSTBOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f,
          .onCast = ThrowByHand};
}

Form Forms::Fireball() {
  return {.skill = FIREBALL,
          .object = {.appear = Targets::ShootAt(AttackStrategy::BOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f};
}

Form Forms::LightningBolt() {
  return {.skill = LIGHTNINGBOLT,
          .object = {.appear = Targets::ShootAt(AttackStrategy::BOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f};
}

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

Form Forms::FrostNova() {
  return {.skill = FROSTNOVA,
          .object = {.speed = kNone, .duration = Fixed(0.1f), .move = Ways::StayWithHero},
          .stagger = 0.2f,
          .onCast = Targets::PutAtHero};
}

Form Forms::ArcaneBlast() {
  return {.skill = ARCANEBLAST,
          .object = {.speed = kNone, .duration = Fixed(0.1f)},
          .stagger = 0.1f,
          .onCast = Targets::PutAhead};
}

// ---- Others

Form Forms::LightningStrike() {
  return {.skill = LIGHTNINGSTRIKE,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .appear = Targets::Strike(AttackStrategy::LIGHTNINGSTRIKE),
                     .waits = true},
          .when = Targets::IsAnyNear,
          .stagger = 0.1f,
          .count = Targets::OneForEach,
          .onCast = MakeFifthCritical,
          .heard = Everywhere};
}

Form Forms::Tornado() {
  return {.skill = TORNADO,
          .object = {.duration = Times(1), .appear = Targets::EnterFromLeft},
          .stagger = 0.2f,
          .heard = Everywhere};
}
