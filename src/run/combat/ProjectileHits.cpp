#include "run/combat/ProjectileHits.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "engine/physics/Body.h"
#include "player/skills/EntityUtils.h"
#include "run/combat/HealthSystems.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

using E = GameEntity;
using Flag = ecs::Component<E>;

constexpr float kPush = 10, kPushedMass = 10;
constexpr float kSlowed = 2;                                  // seconds
constexpr float kFullBookSpeed = 20, kLeastBookPush = 0.15f;  // a slower book pushes nobody

// ---- Who isn't hit again at once

struct Touch {
  double part = 1;       // of the attack's damage
  bool isHeeded = true;  // who is immune isn't hit
  bool isMarked = true;  // who was hit is immune
};
constexpr Touch kNever{1, false, false};
constexpr Touch Always(double part = 1) { return {part, false, true}; }  // but other attacks heed that it was hit

// An immunity that is a flag ends with the spell's next cast, one with a time after a while (world/Cleanups.cpp).
struct Rule {
  Flag attack, immunity;
  void (*mark)(E& enemy, float now);
  void (*forget)(E& enemy);  // only of those that end with a cast
  Touch first, lasting;

  bool IsImmune(const E& enemy) const { return enemy.HasComponent(immunity.index); }
};

#define ONCE_A_CAST(Immunity) \
  M::Immunity, [](E& enemy, float) { enemy.is##Immunity(true); }, [](E& enemy) { enemy.is##Immunity(false); }
#define FOR_A_WHILE(Immunity) M::Immunity, [](E& enemy, float now) { enemy.Replace##Immunity(now); }, nullptr

// An object is of one of these kinds. Whatever isn't here hits at each touch.
const Rule kRules[] = {
    {M::ConeOfCold, ONCE_A_CAST(ConeOfColdImmunity), {}, Always()},
    {M::LightningStrike, ONCE_A_CAST(LightningStrikeImmunity), {}, Always()},
    {M::Tornado, ONCE_A_CAST(TornadoImmunity), {}, {}},
    {M::FireCircle, ONCE_A_CAST(FireCircleImmunity), Always(), {}},
    {M::ArcaneBlast, ONCE_A_CAST(ArcaneBlastImmunity), {}, kNever},
    {M::Sword, ONCE_A_CAST(SwordImmunity), {}, kNever},
    {M::AOE, ONCE_A_CAST(ElectroBridgeImmunity), {}, kNever},  // the ring of the electro bridge

    {M::LightningAura, FOR_A_WHILE(AuraOfDecayImmunity), Always(0.5), {0.5}},
    {M::Meteor, FOR_A_WHILE(MeteorImmunity), Always(0.2), {0.5}},
    {M::ArcaneBeam, FOR_A_WHILE(ArcaneBeamImmunity), {0.2}, {0.2}},
    {M::FireBreath, FOR_A_WHILE(FireBreathImmunity), {0.2}, {0.2}},
    {M::FieryBoots, FOR_A_WHILE(FieryBootsImmunity), kNever, {0.2}},
    {M::Spellbook, FOR_A_WHILE(SpellbookImmunity), kNever, {0.5}},
    {M::Chakram, FOR_A_WHILE(ChakramImmunity), kNever, {0.5}},
    {M::UltiInfernoRush, FOR_A_WHILE(InfernoRushImmunity), kNever, {0.5}},
    {M::UltiFrostAura, FOR_A_WHILE(FrostAuraImmunity), kNever, {0.5}},
};

const Rule kNoRule{M::Projectile, M::Projectile, nullptr, nullptr, kNever, kNever};

const Rule& RuleOf(const E& attacker) {
  for (const Rule& rule : kRules) {
    if (attacker.HasComponent(rule.attack.index)) return rule;
  }
  return kNoRule;
}

// ---- Pushes and sounds

float Strength(const E& attacker) { return attacker.hasKnockback() ? attacker.knockback().xValue : 0; }

Vec2 FromHero(GameContext& game, const E& enemy) {
  return Vec2(engine::Normalized(enemy.position().value - game.playerEntity()->position().value));
}

void PushHeavily(E& enemy, Vec2 push) {
  Hits::Push(enemy, push);
  enemy.rigidbody().value->mass = kPushedMass;  // it carries others along
}

engine::SceneObject* LooksOf(const E& entity) {
  return entity.hasVisual() ? entity.visual().gameObject.Get() : nullptr;
}

void PlaySound(const E& attacker, engine::SceneObject* place) {
  if (!place) return;
  SfxManager::PlayOnSkill(EntityUtils::GetSkillTypeFromEntity(attacker), OnWhen::HIT, place);
  if (attacker.isStaffExplosion()) return SfxManager::PlayOnWeapon(WeaponType::STAFF, OnWhen::HIT2, place);
  SfxManager::PlayOnWeapon(EntityUtils::GetWeaponTypeFromEntity(attacker), OnWhen::HIT, place);
}

M::Of Attacks(Flag touch) { return M::AllOf({M::PhysicInfo, touch, M::Projectile}).NoneOf({M::EnemyTrigger}); }

}  // namespace

void ForgetHits(const GameEntity& skill) {
  ecs::Context& game = Contexts::sharedInstance().game;
  for (const Rule& rule : kRules) {
    // An enemy that was hit by a ring of bridges is marked by those objects alone, but forgotten by the weapon.
    const Flag caster = rule.attack.index == M::AOE.index ? Flag(M::ElectroBridge) : rule.attack;
    if (!rule.forget || !skill.HasComponent(caster.index)) continue;
    const ecs::GroupOf<E> immune = game.GetGroup(rule.immunity.index);  // a matcher would ask for memory at each cast
    for (E* enemy : immune.All()) rule.forget(*enemy);
  }
}

// ---- The first touch

ProjectileHitSystem::ProjectileHitSystem(Contexts& contexts) : ContactSystem(contexts, Attacks(M::TriggerEnter)) {}

void ProjectileHitSystem::React(const std::vector<GameEntity*>& contacts) {
  usedUp.clear();
  ContactSystem::React(contacts);
}

void ProjectileHitSystem::Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity&) {
  if (attacker.gettingDestroyed() && std::find(usedUp.begin(), usedUp.end(), &attacker) != usedUp.end()) return;
  if (attacker.isUltiUnstableSurge() && !attacker.isExploding()) {  // it only holds the enemy
    if (!enemy.isBoss() && !enemy.hasUnstableSurgeFrozen()) enemy.AddUnstableSurgeFrozen(attacker.position().value);
    return;
  }
  const Rule& rule = RuleOf(attacker);
  if (rule.first.isHeeded && rule.IsImmune(enemy)) return;
  PushAway(enemy, attacker);
  double value = attacker.damage().value * rule.first.part;
  const bool isGreat = enemy.isBoss() || enemy.isElite() || enemy.isGuardian();
  if (isGreat && attacker.isSword() && game.hasWeapon3_1()) value *= 4;
  // Of the sword's blades only those of the great swing hit once.
  const bool isMarked = rule.first.isMarked && (!attacker.isSword() || attacker.isExploding());
  if (isMarked) rule.mark(enemy, state.time().value);
  const bool isCritical = Hits::RollCritical(attacker);
  double amount = isCritical ? Hits::CriticalFactor() * value : value;
  if (!attacker.hasPierceCount() || attacker.pierceCount().value <= 0) UseUp(attacker, enemy, value, amount);
  if (amount > 0) amount = Hurt(enemy, attacker, amount, isCritical);
  attacker.ReplaceHitEntity(enemy.id().value);
  Hits::Count(state, attacker, enemy, amount);
  sparks.Show(enemy, attacker, state.time().value);
  engine::SceneObject* looks = LooksOf(enemy);
  PlaySound(attacker, looks ? looks : LooksOf(attacker));
}

void ProjectileHitSystem::PushAway(GameEntity& enemy, const GameEntity& attacker) const {
  const KnockbackInfoComponent& info = enemy.knockbackInfo();
  if (info.multiplier <= 0 || Strength(attacker) <= 0) return;
  Vec2 push = FromHero(game, enemy) * kPush * info.multiplier * Strength(attacker);
  const float length = glm::length(push);
  if (length > info.max) push *= info.max / length;
  PushHeavily(enemy, push);
}

// ---- What becomes of who doesn't pierce

void ProjectileHitSystem::UseUp(GameEntity& attacker, const GameEntity& enemy, double value, double amount) {
  double left = WhatIsLeft(attacker, enemy, value, amount);
  const bool isOver = left <= 0;
  if (isOver) left = attacker.isFireball() && game.hasAmulet2_2() ? value / 40 : 0;  // the rest explodes
  attacker.ReplaceDamage(left);
  if (!isOver) return;
  attacker.gettingDestroyed(true);
  usedUp.push_back(&attacker);
}

double ProjectileHitSystem::WhatIsLeft(GameEntity& attacker, const GameEntity& enemy, double value,
                                       double amount) const {
  if (!attacker.isStaff()) return attacker.isFrostbolt() || attacker.isSword() ? value : 0;
  if (Explodes(attacker)) return 0;
  const double pending = enemy.hasDamaged() ? enemy.damaged().value : 0;
  attacker.ReplaceCritChance(0);
  return (amount - std::max(0.0, enemy.health().value - pending)) * 0.5;  // who kills flies on
}

// Every third staff bolt that hits.
bool ProjectileHitSystem::Explodes(GameEntity& bolt) const {
  if (!game.hasWeapon1_2() || bolt.hasCount()) return false;
  const auto staff = GetEntityWithId(game, bolt.linkedEntity().id);
  const int count = (staff->hasCount() ? staff->count().value : 0) + 1;
  staff->ReplaceCount(count);
  bolt.ReplaceCount(count);
  if (count % 3 != 0) return false;
  bolt.isExploding(true);
  return true;
}

// ---- What a hit does to an enemy

double ProjectileHitSystem::Hurt(GameEntity& enemy, const GameEntity& attacker, double amount, bool isCritical) const {
  if (attacker.isUltiSonicLance() && enemy.isBoss()) amount *= 2.5;
  if (attacker.isUltiDivinePalm()) Mark(enemy, attacker);
  Hits::AddDamage(enemy, amount, isCritical);
  const bool slows = ((attacker.isStaff() || attacker.isStaffExplosion()) && game.hasWeapon1_1()) ||
                     (attacker.isFrostNova() && game.hasAmulet1_2());
  if (slows) enemy.ReplaceSlowed(state.time().value + kSlowed);
  return amount;
}

// The enemy goes on suffering from the palm.
void ProjectileHitSystem::Mark(GameEntity& enemy, const GameEntity& attacker) const {
  const auto ulti = game.ultiEntity();
  if (ulti && ulti->ultiStar().value >= 5) ulti->ReplaceLastActiveTime(ulti->lastActiveTime().value - 1);
  const double before = enemy.hasPalmed() ? enemy.palmed().damage : 0;
  enemy.ReplacePalmed(state.time().value, before + attacker.damage().value / 30);
}

// ---- A lasting touch

ProjectileHitStaySystem::ProjectileHitStaySystem(Contexts& contexts)
    : ContactSystem(contexts, Attacks(M::TriggerStay)) {}

void ProjectileHitStaySystem::Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity&) {
  const Rule& rule = RuleOf(attacker);
  if (rule.lasting.isHeeded && rule.IsImmune(enemy)) return;
  if (rule.lasting.isMarked) rule.mark(enemy, state.time().value);
  const bool isSure = attacker.isChakram() && (enemy.isElite() || (enemy.isBoss() && game.hasWeapon4_2()));
  const bool isCritical = isSure || Hits::RollCritical(attacker);
  double amount = attacker.damage().value * rule.lasting.part * (isCritical ? Hits::CriticalFactor() : 1);
  if (attacker.isLightningAura() && attacker.isEvolved()) amount *= 4;
  if (amount > 0) {
    Hits::AddDamage(enemy, amount, isCritical);
    Hits::Count(state, attacker, enemy, amount);
  }
  attacker.ReplaceHitEntity(enemy.id().value);
  if (attacker.isSpellbook() && game.hasWeapon2_1()) PushByBook(enemy, attacker);
  sparks.Show(enemy, attacker, state.time().value);
  PlaySound(attacker, LooksOf(enemy));
}

// The faster it swings the farther.
void ProjectileHitStaySystem::PushByBook(GameEntity& enemy, const GameEntity& book) const {
  const float multiplier = enemy.knockbackInfo().multiplier;
  if (multiplier <= 0 || Strength(book) <= 0) return;
  const float speed = book.hasRigidbody() ? glm::length(book.rigidbody().value->velocity) / kFullBookSpeed : 0;
  const float part = speed < kLeastBookPush ? 0 : std::min(speed, 1.0f);
  PushHeavily(enemy, FromHero(game, enemy) * kPush * multiplier * Strength(book) * part);
}

// ---- The hero himself

ProjectileHitStayPlayerSystem::ProjectileHitStayPlayerSystem(Contexts& contexts)
    : ContactSystem(contexts, Attacks(M::TriggerStayPlayer)) {}

void ProjectileHitStayPlayerSystem::Hit(GameEntity& hero, GameEntity& attacker, const GameEntity&) {
  if (!game.hasRing2_2() || !attacker.isMeteor() || hero.hasMeteorImmunity() || !MayHeal(game, hero)) return;
  const double before = hero.health().value, most = hero.maxHealth().value;
  const double health = std::min(most, before + most / 50);
  if (std::abs(health - before) > 0.01) hero.ReplaceHealth(health);
  hero.ReplaceMeteorImmunity(state.time().value);
}
