#include "run/spells/Spells.h"

#include "engine/core/SceneObject.h"
#include "run/combat/HealthSystems.h"
#include "run/combat/Hits.h"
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

GameContext& Game() { return Contexts::sharedInstance().game; }

// ---- When spells may hit the same enemy again

const Again kCone{ONCE_A_CAST(ConeOfColdImmunity), {}, Again::Always()};
const Again kStrike{ONCE_A_CAST(LightningStrikeImmunity), {}, Again::Always()};
const Again kTornado{ONCE_A_CAST(TornadoImmunity)};
const Again kRing{ONCE_A_CAST(FireCircleImmunity), Again::Always()};
const Again kBlast{ONCE_A_CAST(ArcaneBlastImmunity), {}, Again::kFreely};
const Again kMeteor{ONCE_IN(0.5f, meteorImmunity, MeteorImmunity), Again::Always(0.2), {0.5}};
const Again kBeam{ONCE_IN(0.2f, arcaneBeamImmunity, ArcaneBeamImmunity), {0.2}, {0.2}};
const Again kBreath{ONCE_IN(0.2f, fireBreathImmunity, FireBreathImmunity), {0.2}, {0.2}};
const Again kBoots{ONCE_IN(0.2f, fieryBootsImmunity, FieryBootsImmunity), Again::kFreely, {0.2}};

// ---- What the perks of spells do at a hit

bool SlowWithNova(Impact& impact) {
  if (!impact.isLasting && Game().hasAmulet1_2()) Hits::Slow(impact.target);
  return true;
}

// With the perk for it a fireball's explosion keeps a part of its force.
bool LeaveSparks(Impact& impact) {
  constexpr double kLeft = 1 / 40.0;
  if (Game().hasAmulet2_2()) impact.attack.ReplaceDamage(impact.force * kLeft);
  return false;
}

// With the perk for it a hero who stands in his own meteor is healed.
bool HealInMeteor(Impact& impact) {
  constexpr double kPart = 0.02;
  E& hero = impact.target;
  if (!hero.isPlayer() || !Game().hasRing2_2() || hero.hasMeteorImmunity() || !MayHeal(Game(), hero)) return true;
  const double before = hero.health().value, most = hero.maxHealth().value;
  const double health = std::min(most, before + most * kPart);
  if (std::abs(health - before) > 0.01) hero.ReplaceHealth(health);
  hero.ReplaceMeteorImmunity(Contexts::sharedInstance().gameState.time().value);
  return true;
}

// A hero without a weapon moves his hand as he throws.
void ThrowByHand(const Spell&, const SpellObjects&) {
  const auto weapons = Contexts::sharedInstance().game.GetGroup(M::AllOf({M::InitialSkill, M::Level}));
  if (weapons.Count() == 0) CastingSystem::Swing();
}

void ShowBreak(E&) { Effects::ShowNamed("FrostShieldBreaks", Targets::HeroPlace()); }

}  // namespace

// ---- Bolts

Form Forms::Frostbolt() {
  return {.skill = FROSTBOLT,
          .object = {.fliesOn = Hits::KeepForce,
                     .sparks = "HitFrost",
                     .appear = Targets::ShootAtOthers(AttackStrategy::FROSTBOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f,
          .onCast = ThrowByHand};
}

Form Forms::Fireball() {
  return {.skill = FIREBALL,
          .object = {.fliesOn = LeaveSparks, .sparks = "HitFireball", .appear = Targets::ShootAt(AttackStrategy::BOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f};
}

Form Forms::LightningBolt() {
  return {.skill = LIGHTNINGBOLT,
          .object = {.sparks = "HitLightning", .appear = Targets::ShootAt(AttackStrategy::BOLT)},
          .when = Targets::IsAnyNear,
          .stagger = 0.25f};
}

Form Forms::ArcaneBarrage() {
  return {.skill = ARCANEBARRAGE,
          .object = {.sparks = "HitArcane", .appear = Targets::ShootAt(AttackStrategy::UNIQUEBOLT)},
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
                                      .body = &IngameAssetRefs::fireballExplosionPhysicsObjectRef,
                                      .sparks = "HitFire",
                                      .leaves = {.seconds = 1.5f}};
  for (E* ball : ended) Spell(*ball).Put(kExplosion, ball->position().value).isFireballExplosion(true);
}

// ---- Around the hero

Form Forms::FrostNova() {
  return {.skill = FROSTNOVA,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .strikes = SlowWithNova,
                     .sparks = "HitFrost",
                     .leaves = {.seconds = 1.5f},
                     .move = Ways::StayWithHero},
          .stagger = 0.2f,
          .onCast = Targets::PutAtHero};
}

// The ring widens and closes again, and burns only at its rim.
Form Forms::FireCircle() {
  return {.skill = FIRECIRCLE,
          .object = {.duration = Times(1),
                     .again = &kRing,
                     .sparks = "HitFire",
                     .move =
                         [](E& ring) {
                           Ways::StayWithHero(ring);
                           Ways::Swell(ring, Spell::Of(ring).Caster().size().value);
                         }},
          .onCast = Targets::PutAtHero};
}

// The spell's size is how long the shards fly.
Form Forms::ConeOfCold() {
  return {.skill = CONEOFCOLD,
          .object = {.size = Fixed(1),
                     .again = &kCone,
                     .sparks = "HitFrost",
                     .leaves = {.how = Exit::StopParticles, .seconds = 0.3f}},
          .count = Exactly(15),
          .onCast = [](const Spell& spell, const SpellObjects& shards) {
            constexpr float kSeconds = 0.25f;  // seconds of flight for each unit of size
            Targets::Fan(-35, 4.6666665f)(spell, shards);
            for (E* shard : shards) shard->AddDuration(kSeconds * spell.Caster().size().value);
          }};
}

Form Forms::FieryBoots() {
  return {.skill = FIERYBOOTS,
          .object = {.speed = kNone,
                     .duration = Times(1),
                     .again = &kBoots,
                     .sparks = "HitFire",
                     .leaves = {.how = Exit::StopParticles, .seconds = 1.5f}},
          .when = Targets::HasWalked(1.5f),
          .period = Exactly(0.0f),
          .canRepeat = false,
          .count = Exactly(1),
          .onCast = Targets::PutAtHero,
          .heard = Humming};
}

// The exit is unscaled: in a continued run orbs are replaced before a touch starts the run's time.
Form Forms::FrostOrbs() {
  return {.skill = FROSTORBS,
          .object = {.sparks = "HitFrost",
                     .leaves = {.how = Exit::Shrink, .seconds = 0.15f, .isUnscaled = true, .livesUnseen = true},
                     .move = Ways::CircleHero},
          .casts = OnceALevel,
          .onCast = Targets::PutAround,
          .heard = Never};
}

// Each cast gives the hero a shield, which absorbs as much damage as the spell's `Damage` says.
Form Forms::FrostShield() {
  return {.skill = FROSTSHIELD,
          .object = {.hasBody = false, .leaves = {.how = Exit::StopParticles, .seconds = 0.3f}, .onEnd = ShowBreak},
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
          .object = {.duration = Times(1),
                     .again = &kBeam,
                     .sparks = "HitArcane",
                     .leaves = {.how = Exit::ShrinkVisual, .seconds = 0.15f},
                     .move = Ways::PointAhead},
          .casts = OnceGone,
          .canRepeat = false,
          .onCast = Targets::PutAtHead,
          .heard = Humming};
}

Form Forms::FireBreath() {
  return {.skill = FIREBREATH,
          .object = {.duration = Times(1),
                     .again = &kBreath,
                     .sparks = "HitFire",
                     .leaves = {.how = Exit::StopParticles, .seconds = 1.5f},
                     .move = Ways::BreatheAhead},
          .casts = OnceGone,
          .onCast = Targets::PutAtHead,
          .heard = Humming};
}

// ---- Lightning

// Each cast is one bolt, which leaps to as many enemies as the skill has projectiles.
Form Forms::ChainLightning() {
  return {.skill = CHAINLIGHTNING,
          .object = {.hasBody = false,
                     .leaves = {.seconds = 0.15f},
                     .move = [](E& chain) { Ways::Chain(chain, Spell::Of(chain).Count()); }},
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
          .heard = Never};  // `Ways::Take` plays a sound for each enemy
}

// ---- Ahead of the hero, on enemies, or across the screen

Form Forms::ArcaneBlast() {
  return {.skill = ARCANEBLAST,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .again = &kBlast,
                     .sparks = "HitArcane",
                     .leaves = {.seconds = 1.5f}},
          .stagger = 0.1f,
          .onCast = Targets::PutAhead};
}

Form Forms::LightningStrike() {
  return {.skill = LIGHTNINGSTRIKE,
          .object = {.speed = kNone,
                     .duration = Fixed(0.1f),
                     .again = &kStrike,
                     .sparks = "HitLightning",
                     .leaves = {.seconds = 1.5f},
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
          .object = {.duration = Times(1),
                     .again = &kTornado,
                     .leaves = {.how = Exit::ShrinkAndMove, .seconds = 0.5f, .way = 3, .livesUnseen = true},
                     .appear = Targets::EnterFromLeft},
          .stagger = 0.2f,
          .heard = Everywhere};
}

Form Forms::IcicleRain() {
  return {.skill = ICICLERAIN,
          .object = {.duration = Fixed(0.1f),
                     .sparks = "HitFrost",
                     .leaves = {.seconds = 1.5f},
                     .appear = Targets::StrikeInSight,
                     .waits = true},
          .when = Targets::IsAnyInSight,
          .stagger = 0.05f,
          .count = Targets::OneForEach,
          .heard = Never};
}

Form Forms::Meteor() {
  return {.skill = METEOR,
          .object = {.speed = kNone,
                     .duration = Times(1),
                     .again = &kMeteor,
                     .strikes = HealInMeteor,
                     .sparks = "HitFire",
                     .leaves = {.how = Exit::StopParticles, .seconds = 1.5f, .livesUnseen = true}},
          .stagger = 0.3f,
          .onCast = Targets::Scatter,
          .heard = Humming};
}

Form Forms::ArcaneDisc() {
  return {.skill = ARCANEDISC,
          .object = {.leaves = {.livesUnseen = true}, .move = [](E& disc) { Ways::Hunt(disc, AttackStrategy::DISC); }},
          .casts = OnceALevel,
          .onCast = Targets::PutAtHero,
          .heard = Never};
}
