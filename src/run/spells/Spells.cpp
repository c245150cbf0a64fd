#include "run/spells/Spells.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "ecs/Contexts.h"
#include "engine/world/Animator.h"
#include "run/spells/Targets.h"

using E = GameEntity;
using M = GameMatcher;
using enum SkillType;

namespace {

using engine::Vec3;
using Objects = CastingSystem::Objects;

std::function<bool(E&)> ShootAt(AttackStrategy strategy) {
  return [strategy](E& object) { return Targets::ShootAt(strategy, object); };
}
std::function<bool(E&)> Strike(AttackStrategy strategy) {
  return [strategy](E& object) { return Targets::Strike(strategy, object); };
}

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
  return [&game, weapons = game.GetGroup(M::AllOf({M::InitialSkill, M::Level}))](const Spell&, const Objects&) {
    const auto hero = game.playerEntity();
    if (weapons.Count() == 0 && hero->hasAnimator()) hero->animator().value->SetTrigger("attack");
  };
}

// A row that begins ahead of the hero; with the perk for it, on the way to the closest enemy.
void PutAhead(const Spell&, const Objects& blasts) {
  constexpr float kFirst = 2.5f, kNext = 2.6f;
  GameContext& game = Contexts::sharedInstance().game;
  const E& hero = *game.playerEntity();
  const auto closest = game.hasAmulet3_2() ? game.closestEnemyEntity() : nullptr;
  const Vec3 way =
      closest ? engine::Normalized(closest->position().value - hero.position().value) : hero.rotation().value;
  float distance = kFirst;
  for (E* blast : blasts) {
    blast->AddRotation(way);
    blast->AddPosition(hero.position().value + way * distance);
    distance += kNext * blast->size().value;
  }
}

void PutAtHero(const Spell&, const Objects& objects) {
  for (E* object : objects) object->AddPosition(Contexts::sharedInstance().game.playerEntity()->position().value);
}

// As many objects as the spell has, but one for each enemy in sight at most.
std::function<int(const E&)> OneForEach(GameContext& game) {
  return [near = game.GetGroup(M::AllOf({M::Enemy, M::Position, M::CloseToPlayer}))](const E& source) {
    return std::min(static_cast<int>(source.projectileCount().value), near.Count());
  };
}

}  // namespace

// ---- Bolts

FrostboltActivationSystem::FrostboltActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FROSTBOLT,
                               .notOf = {M::FrostfireBolt, M::BoltOfOrbs, M::FrostBarrage, M::Dead},
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .onCast = ThrowByHand(contexts.game),
                               .appear = ShootAt(AttackStrategy::FROSTBOLT)}) {}

FireballActivationSystem::FireballActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FIREBALL,
                               .notOf = {M::FrostfireBolt, M::CircleOfFireballs, M::FirelightBall},
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .appear = ShootAt(AttackStrategy::BOLT)}) {}

LightningBoltActivationSystem::LightningBoltActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = LIGHTNINGBOLT,
                               .notOf = {M::Thunderbolt, M::DragonBolt, M::FirelightBall},
                               .when = Targets::IsAnyNear,
                               .stagger = 0.25f,
                               .appear = ShootAt(AttackStrategy::BOLT)}) {}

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
  const float now = Contexts::sharedInstance().gameState.time().value;
  for (E* ball : ended) {
    const Spell spell(*ball);
    E& explosion = spell.Create(kExplosion, now);
    explosion.isFireballExplosion(true);
    explosion.AddPosition(ball->position().value);
    spell.Show(explosion, kExplosion);
  }
}

// ---- Around the hero

FrostNovaActivationSystem::FrostNovaActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = FROSTNOVA,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .notOf = {M::FreezingBarrage, M::FrostfireBoots, M::ChainNova},
                               .stagger = 0.2f,
                               .onCast = PutAtHero,
                               .move = Targets::StayWithHero}) {}

ArcaneBlastActivationSystem::ArcaneBlastActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = ARCANEBLAST,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .notOf = {M::ColdBlast, M::BurningBlast},
                               .stagger = 0.1f,
                               .clears = Immunity{M::ArcaneBlastImmunity, &E::isArcaneBlastImmunity},
                               .onCast = PutAhead}) {}

// ---- Others

LightningStrikeActivationSystem::LightningStrikeActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = LIGHTNINGSTRIKE,
                               .object = {.speed = kNone, .duration = Fixed(0.1f)},
                               .notOf = {M::Thunderstorm, M::DragonRoar, M::LightningCircle},
                               .when = Targets::IsAnyNear,
                               .stagger = 0.1f,
                               .clears = Immunity{M::LightningStrikeImmunity, &E::isLightningStrikeImmunity},
                               .count = OneForEach(contexts.game),
                               .onCast = MakeFifthCritical,
                               .appear = Strike(AttackStrategy::LIGHTNINGSTRIKE),
                               .waits = true,
                               .sound = HeardEverywhere(LIGHTNINGSTRIKE)}) {}

TornadoActivationSystem::TornadoActivationSystem(Contexts& contexts)
    : CastingSystem(contexts, {.skill = TORNADO,
                               .object = {.duration = Times(1)},
                               .notOf = {M::Thunderstorm, M::Discnado, M::Burnado},
                               .stagger = 0.2f,
                               .clears = Immunity{M::TornadoImmunity, &E::isTornadoImmunity},
                               .appear = Targets::EnterFromLeft,
                               .sound = HeardEverywhere(TORNADO)}) {}
