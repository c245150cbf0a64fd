#include "run/spells/evolved/Storms.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"
#include "engine/world/LineRenderer.h"
#include "run/combat/ProjectileHits.h"
#include "run/spells/Spells.h"
#include "run/spells/Targets.h"
#include "run/spells/Ways.h"

using engine::Vec2;
using engine::Vec3;
using E = GameEntity;
using M = GameMatcher;
using Form = CastingSystem::Form;
using enum SkillType;
using enum CastingSystem::Casts;
using enum CastingSystem::Heard;

namespace {

GameContext& Game() { return Contexts::sharedInstance().game; }

ecs::GroupOf<E> CastersOf(M::Each spell) {
  return Game().GetGroup(M::AllOf({spell, M::EvolveSkill, M::Evolved}).NoneOf({M::Dead}));
}

// Lightning that strikes a place for a moment.
SpellObject Strike(int source, float damage, Stat critChance) {
  return {.source = source, .damage = damage, .speed = kNone, .critChance = critChance, .duration = Fixed(0.1f)};
}
// The channel whose tip the aura follows; null when it is gone.
E* ChannelOf(const E& aura) {
  const auto channel = aura.hasTargetEntity() ? GetEntityWithId(Game(), aura.targetEntity().id) : nullptr;
  return channel && !channel->gettingDestroyed() ? &*channel : nullptr;
}

SpellObject Nova(float damage, float size) {
  return {.source = 1, .damage = damage, .size = Times(size), .speed = kNone, .duration = Fixed(0.1f)};
}

}  // namespace

// ---- Breath

namespace {

void ShineBehind(E& beam) { Ways::PointFromHead(beam, -Targets::HeroWay()); }

// Flames and beams begin together, and last as long as the longer of the two spells.
void BreatheAndShine(const Spell& spell, const SpellObjects& beams) {
  static const SpellObject kBreath{.source = 1, .damage = 0.6f, .move = Ways::BreatheAhead};
  const SpellObjects breaths = spell.Send(kBreath, spell.Count(1));
  const float duration = std::max(spell.Source(0).duration().value, spell.Source(1).duration().value);
  for (const SpellObjects* objects : {&beams, &breaths}) {
    Targets::PutAtHead(spell, *objects);
    for (E* each : *objects) each->AddDuration(duration);
  }
  for (E* beam : beams) beam->ReplaceRotation(Targets::HeroWay());
}

}  // namespace

// Flames ahead of the hero, a lance of light behind him.
Form Forms::FireBeam() {
  return {.skill = FIREBEAM,
          .object = {.damage = 0.65f, .move = ShineBehind},
          .casts = OnceGone,
          .period =
              [](const Spell& spell) {
                return std::max(spell.Source(0).cooldown().value, spell.Source(1).cooldown().value);
              },
          .onCast = BreatheAndShine,
          .heard = Humming,
          .hums = FIREBREATH};
}

Form Forms::DragonRoar() {
  return {.skill = DRAGONROAR,
          .object = {.damage = 1.33f, .duration = Times(1), .bodyNumber = 3, .move = Ways::BreatheAhead},
          .casts = OnceGone,
          .onCast = Targets::PutAtHead,
          .heard = Humming};
}

DragonRoarStrikeSystem::DragonRoarStrikeSystem(Contexts& contexts)
    : state(contexts.gameState),
      dragons(CastersOf(M::DragonRoar)),
      burning(contexts.game.GetGroup(M::AllOf({M::FireBreathImmunity, M::Position}))) {}

void DragonRoarStrikeSystem::Execute() {
  static const SpellObject kStrike = Strike(1, 0.5f, Times(1));
  const auto dragon = dragons.Single();
  if (!dragon || dragon->hasDragonRoarCooldown() || burning.Count() == 0) return;
  dragon->AddDragonRoarCooldown(state.time().value);  // Cleanups removes it
  const Spell spell(*dragon);
  const E& victim = *burning.At(engine::Random::Range(0, burning.Count()));
  ForgetHits(spell.Source(1));
  E& strike = spell.Put(kStrike, victim.position().value);
  strike.AddSkillCastSound(LIGHTNINGSTRIKE);
  Ways::MakeFifthCritical(*dragon, {&strike});
}

// ---- Storm

// Pillars of fire that leave burning lanes.
Form Forms::Burnado() {
  static const SpellObject kFlame{
      .damage = 0.6f, .size = Fixed(2), .speed = kNone, .duration = Times(1), .bodyNumber = 2};
  return {.skill = BURNADO,
          .object = {.source = 1,
                     .damage = 1.2f,
                     .duration = Times(1),
                     .appear = Targets::EnterFromLeft,
                     .move = [](E& tornado) { Ways::Trail(tornado, 3.5f, kFlame); }},
          .stagger = 0.2f,
          .heard = Everywhere,
          .hums = FIERYBOOTS};
}

// Clouds from both sides of the screen, twice as many as the basic spell has whirlwinds.
Form Forms::Thunderstorm() {
  return {.skill = THUNDERSTORM,
          .object = {.source = 1, .damage = 2.4f, .duration = Times(1), .appear = Targets::EnterInTurn},
          .casts = OnceGone,
          .stagger = 0.2f,
          .count = [](const E& tornado) { return static_cast<int>(std::ceil(2 * tornado.projectileCount().value)); },
          .heard = Everywhere};
}

ThunderstormReactiveSystem::ThunderstormReactiveSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::TornadoImmunity)), storms(CastersOf(M::Thunderstorm)) {}

void ThunderstormReactiveSystem::React(const std::vector<E*>& touched) {
  static const SpellObject kStrike = Strike(0, 2.4f, kNone);
  const auto storm = storms.Single();
  if (!storm) return;
  SpellObjects strikes;
  for (const E* enemy : touched) strikes.push_back(&Spell(*storm).Put(kStrike, enemy->position().value));
  Ways::MakeFifthCritical(*storm, strikes);
  if (!strikes.empty()) strikes.front()->AddSkillCastSound(LIGHTNINGSTRIKE);
}

// Each of the hero's steps bursts into a flower of ice and goes on burning.
Form Forms::FrostfireBoots() {
  static const SpellObject kNova = Nova(0.35f, 0.4f);
  Form boots = FieryBoots();
  boots.skill = FROSTFIREBOOTS;
  boots.object.damage = 1.4f;
  boots.object.onSeen = [](E& step) { Spell::Of(step).Put(kNova, step.position().value); };
  return boots;
}

// ---- Lightning

// A flower of ice at each enemy to which the lightning leaps.
Form Forms::ChainNova() {
  static const SpellObject kNova = Nova(1.75f, 0.7f);
  return {.skill = CHAINNOVA,
          .object = {.damage = 1.15f,
                     .hasBody = false,
                     .move =
                         [](E& chain) {
                           const Spell spell = Spell::Of(chain);
                           Ways::Chain(chain, static_cast<int>(spell.Source(0).projectileCount().value),
                                       [&](E& enemy) { spell.Put(kNova, enemy.position().value); });
                         }},
          .when = Targets::IsAnyNear,
          .count = Exactly(1),
          .onCast = Targets::PutAtWeapon,
          .heard = Everywhere};
}

namespace {

constexpr int kArms = 4;  // arms of lightning, each with an aura

// The aura flies to the tip of its channel, and back to the hero when the channel is gone.
void FlyToTip(E& aura) {
  constexpr float kSpeed = 30;
  const E* channel = ChannelOf(aura);
  const bool isOut = channel && channel->hasLineRenderer() && channel->lineRenderer().value[0]->Count() > 1;
  const Vec2 goal(isOut ? channel->lineRenderer().value[0]->Point(1) : Targets::HeroPlace());
  engine::Body& body = *aura.rigidbody().value;
  const Vec2 way = goal - body.Position();
  const float speed = kSpeed * std::min(glm::length(way), 1.0f);
  body.MovePosition(body.Position() + engine::Normalized(way) * speed * engine::Time::Delta());
}

void StayForever(const Spell& spell, const SpellObjects& auras) {
  Targets::PutAtHero(spell, auras);
  for (E* aura : auras) aura->isPermanent(true);
}

// A new channel takes along an aura that is with the hero.
void TakeAura(const Spell& spell, const SpellObjects& channels) {
  Targets::PutAtWeapon(spell, channels);
  const auto auras = Game().GetGroup(M::AllOf({M::Projectile, M::MassChannel, M::LightningAura}));
  for (E* aura : auras.All()) {
    if (!ChannelOf(*aura)) return aura->ReplaceTargetEntity(channels.front()->id().value);
  }
}

}  // namespace

// Four arms of lightning, each with an aura at its tip. They come again after a revive.
Form Forms::AurasOfMassChannel() {
  return {.skill = MASSCHANNEL,
          .object = {.source = 1, .damage = 1.2f, .speed = kNone, .move = FlyToTip},
          .casts = OnceGone,
          .period = Exactly(0.0f),
          .canRepeat = false,
          .count = Exactly(kArms),
          .onCast = StayForever,
          .heard = Never};
}

Form Forms::MassChannel() {
  return {.skill = MASSCHANNEL,
          .object = {.damage = 1.3f,
                     .hasBody = false,
                     .move =
                         [](E& channel) {
                           Ways::Channel(channel, Targets::WeaponPlace(), AttackStrategy::DECREASINGRANDOM);
                         }},
          .casts = OneByOne,
          .when = Targets::IsAnyNear,
          .period = Exactly(0.0f),
          .canRepeat = false,
          .count = Exactly(kArms),
          .onCast = TakeAura,
          .heard = Never};
}
