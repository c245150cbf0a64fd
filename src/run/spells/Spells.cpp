#include "run/spells/Spells.h"

#include "engine/core/SceneObject.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"
#include "run/world/Effects.h"

using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

// A hero without a weapon to cast with throws with his own hand.
void ThrowByHand(const Spell&, const SpellObjects&) {
  const auto weapons = Contexts::sharedInstance().game.GetGroup(M::AllOf({M::InitialSkill, M::Level}));
  if (weapons.Count() == 0) CastingSystem::Swing();
}

void ShowBreak(E&) { Effects::ShowNamed("FrostShieldBreaks", Targets::HeroPlace()); }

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

Form Forms::ArcaneBarrage() {
  return {.skill = ARCANEBARRAGE,
          .object = {.appear = Targets::ShootAt(AttackStrategy::UNIQUEBOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.15f,
          .heard = Each};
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

// It walks out and back, and burns at its rim only.
Form Forms::FireCircle() {
  return {.skill = FIRECIRCLE,
          .object = {.duration = Times(1),
                     .move =
                         [](E& ring) {
                           Ways::StayWithHero(ring);
                           Ways::Swell(ring, Spell::Of(ring).Caster().size().value);
                         }},
          .onCast = Targets::PutAtHero};
}

// Its size is how long the shards fly.
Form Forms::ConeOfCold() {
  return {.skill = CONEOFCOLD,
          .object = {.size = Fixed(1)},
          .count = Exactly(15),
          .onCast = [](const Spell& spell, const SpellObjects& shards) {
            constexpr float kSeconds = 0.25f;  // for each unit of size
            Targets::Fan(-35, 4.6666665f)(spell, shards);
            for (E* shard : shards) shard->AddDuration(kSeconds * spell.Caster().size().value);
          }};
}

Form Forms::FieryBoots() {
  return {.skill = FIERYBOOTS,
          .object = {.speed = kNone, .duration = Times(1)},
          .when = Targets::HasWalked(1.5f),
          .period = Exactly(0.0f),
          .canRepeat = false,
          .count = Exactly(1),
          .onCast = Targets::PutAtHero,
          .heard = Humming};
}

Form Forms::FrostOrbs() {
  return {.skill = FROSTORBS,
          .object = {.move = Ways::CircleHero},
          .casts = OnceALevel,
          .onCast = Targets::PutAround,
          .heard = Never};
}

// Each cast gives the hero a shield, which bears as much as others do damage.
Form Forms::FrostShield() {
  return {.skill = FROSTSHIELD,
          .object = {.hasBody = false, .onEnd = ShowBreak},
          .casts = OnceGone,
          .canRepeat = false,
          .count = Exactly(1),
          .onCast =
              [](const Spell& spell, const SpellObjects& shields) {
                Targets::PutAtHero(spell, shields);
                Contexts::sharedInstance().game.playerEntity()->ReplaceShield(spell.Source(0).damage().value);
              },
          .heard = Everywhere};
}

FrostShieldBreakSystem::FrostShieldBreakSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Shield, ecs::GroupEvent::Removed)),
      state(contexts.gameState),
      skills(contexts.game.GetGroup(M::AllOf({M::Skill, M::FrostShield, M::Level}).NoneOf({M::Evolved}))),
      shields(contexts.game.GetGroup(M::AllOf({M::Projectile, M::FrostShield}))) {}

void FrostShieldBreakSystem::React(const std::vector<E*>&) {
  for (E* skill : skills.All()) skill->ReplaceLastActiveTime(state.time().value);
  for (E* shield : shields.All()) shield->gettingDestroyed(true);
}

// ---- Beams and breaths

Form Forms::ArcaneBeam() {
  return {.skill = ARCANEBEAM,
          .object = {.duration = Times(1), .move = Ways::PointAhead},
          .casts = OnceGone,
          .canRepeat = false,
          .onCast = Targets::PutAtHead,
          .heard = Humming};
}

Form Forms::FireBreath() {
  return {.skill = FIREBREATH,
          .object = {.duration = Times(1), .move = Ways::BreatheAhead},
          .casts = OnceGone,
          .onCast = Targets::PutAtHead,
          .heard = Humming};
}

// ---- Lightning

// A cast is one bolt, which leaps to as many enemies as the skill has projectiles.
Form Forms::ChainLightning() {
  return {.skill = CHAINLIGHTNING,
          .object = {.hasBody = false, .move = [](E& chain) { Ways::Chain(chain, Spell::Of(chain).Count()); }},
          .when = Targets::IsAnyNear,
          .count = Exactly(1),
          .onCast = Targets::PutAtWeapon,
          .heard = Everywhere};
}

Form Forms::ChannelLightning() {
  return {.skill = CHANNELLIGHTNING,
          .object = {.hasBody = false,
                     .move =
                         [](E& channel) {
                           Ways::Channel(channel, Targets::WeaponPlace(), AttackStrategy::CHANNELLIGHTNING);
                         }},
          .casts = OneByOne,
          .when = Targets::IsAnyNear,
          .period = Exactly(0.0f),
          .canRepeat = false,
          .onCast = Targets::PutAtWeapon,
          .heard = Never};  // it tells of each enemy that it takes
}

// ---- Ahead of the hero, on enemies, or across the screen

Form Forms::ArcaneBlast() {
  return {.skill = ARCANEBLAST,
          .object = {.speed = kNone, .duration = Fixed(0.1f)},
          .stagger = 0.1f,
          .onCast = Targets::PutAhead};
}

Form Forms::LightningStrike() {
  return {.skill = LIGHTNINGSTRIKE,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .appear = Targets::Strike(AttackStrategy::LIGHTNINGSTRIKE),
                     .waits = true},
          .when = Targets::IsAnyNear,
          .stagger = 0.1f,
          .count = Targets::OneForEach,
          .onCast = [](const Spell& spell,
                       const SpellObjects& strikes) { Ways::MakeFifthCritical(spell.Caster(), strikes); },
          .heard = Everywhere};
}

Form Forms::Tornado() {
  return {.skill = TORNADO,
          .object = {.duration = Times(1), .appear = Targets::EnterFromLeft},
          .stagger = 0.2f,
          .heard = Everywhere};
}

Form Forms::IcicleRain() {
  return {.skill = ICICLERAIN,
          .object = {.duration = Fixed(0.1f), .appear = Targets::StrikeInSight, .waits = true},
          .when = Targets::IsAnyInSight,
          .stagger = 0.05f,
          .count = Targets::OneForEach,
          .heard = Never};
}

Form Forms::Meteor() {
  return {.skill = METEOR,
          .object = {.speed = kNone, .duration = Times(1)},
          .stagger = 0.3f,
          .onCast = Targets::Scatter,
          .heard = Humming};
}

Form Forms::ArcaneDisc() {
  return {.skill = ARCANEDISC,
          .object = {.move = [](E& disc) { Ways::Hunt(disc, AttackStrategy::DISC); }},
          .casts = OnceALevel,
          .onCast = Targets::PutAtHero,
          .heard = Never};
}
