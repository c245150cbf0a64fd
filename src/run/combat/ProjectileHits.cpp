#include "run/combat/ProjectileHits.h"

#include <algorithm>

#include "base/sounds/SfxManager.h"
#include "player/skills/EntityUtils.h"
#include "run/world/Again.h"

using M = GameMatcher;

namespace {

using E = GameEntity;

const Again kAtEachTouch{{}, Again::kFreely, Again::kFreely};

const Again& RuleOf(const E& attack) { return attack.hasAgain() ? *attack.again().value : kAtEachTouch; }

// Returns false if the attack doesn't hurt its target.
bool Strikes(Impact& impact) {
  const ImpactRule strikes = impact.attack.hasImpact() ? impact.attack.impact().strikes : nullptr;
  return !strikes || strikes(impact);
}

engine::SceneObject* LooksOf(const E& entity) {
  return entity.hasVisual() ? entity.visual().gameObject.Get() : nullptr;
}

void PlaySound(const Impact& impact) {
  engine::SceneObject* place = LooksOf(impact.target);
  if (!place && !impact.isLasting) place = LooksOf(impact.attack);
  if (!place) return;
  SfxManager::PlayOnSkill(EntityUtils::GetSkillTypeFromEntity(impact.attack), OnWhen::HIT, place);
  SfxManager::PlayOnWeapon(EntityUtils::GetWeaponTypeFromEntity(impact.attack), OnWhen::HIT, place);
}

M::Of Attacks(ecs::Component<E> touch) {
  return M::AllOf({M::PhysicInfo, touch, M::Projectile}).NoneOf({M::EnemyTrigger});
}

}  // namespace

void ForgetHits(const GameEntity& skill) {
  const Immunity& immunity = RuleOf(skill).immunity;
  if (!immunity.end || immunity.isTimed) return;
  ecs::Context& game = Contexts::sharedInstance().game;
  const ecs::GroupOf<E> immune = game.GetGroup(immunity.component.index);  // no matcher: that would allocate memory
  for (E* enemy : immune.All()) immunity.end(*enemy, 0);
}

void AttackSystem::Roll(Impact& impact) {
  impact.isCritical = impact.isCritical || Hits::RollCritical(impact.attack);
  impact.damage = impact.force * (impact.isCritical ? Hits::CriticalFactor() : 1);
}

void AttackSystem::Land(const Impact& impact) {
  if (impact.damage > 0) Hits::AddDamage(impact.target, impact.damage, impact.isCritical);
  impact.attack.ReplaceHitEntity(impact.target.id().value);
  Hits::Count(state, impact.attack, impact.target, impact.damage);
  sparks.Show(impact.target, impact.attack, state.time().value);
  PlaySound(impact);
}

// ---- The first touch

ProjectileHitSystem::ProjectileHitSystem(Contexts& contexts) : AttackSystem(contexts, Attacks(M::TriggerEnter)) {}

void ProjectileHitSystem::React(const std::vector<GameEntity*>& contacts) {
  usedUp.clear();
  ContactSystem::React(contacts);
}

void ProjectileHitSystem::Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity&) {
  if (attacker.gettingDestroyed() && std::find(usedUp.begin(), usedUp.end(), &attacker) != usedUp.end()) return;
  const Again& again = RuleOf(attacker);
  if (again.Spares(enemy, again.first)) return;
  Impact impact{attacker, enemy, attacker.damage().value * again.first.part};
  if (!Strikes(impact)) return;
  Hits::PushAway(enemy, attacker, 1, enemy.knockbackInfo().max);
  if (again.first.isMarked) again.immunity.begin(enemy, state.time().value);
  Roll(impact);
  if (!attacker.hasPierceCount() || attacker.pierceCount().value <= 0) UseUp(impact);
  Land(impact);
}

// An attack that can't pierce any more ends here, unless its spell lets it fly on.
void ProjectileHitSystem::UseUp(Impact& impact) {
  GameEntity& attack = impact.attack;
  attack.ReplaceDamage(0);
  const ImpactRule fliesOn = attack.hasImpact() ? attack.impact().fliesOn : nullptr;
  if (fliesOn && fliesOn(impact)) return;
  attack.gettingDestroyed(true);
  usedUp.push_back(&attack);
}

// ---- A lasting touch

ProjectileHitStaySystem::ProjectileHitStaySystem(Contexts& contexts)
    : AttackSystem(contexts, Attacks(M::TriggerStay)) {}

void ProjectileHitStaySystem::Hit(GameEntity& enemy, GameEntity& attacker, const GameEntity&) {
  const Again& again = RuleOf(attacker);
  if (again.Spares(enemy, again.lasting)) return;
  if (again.lasting.isMarked) again.immunity.begin(enemy, state.time().value);
  Impact impact{attacker, enemy, attacker.damage().value * again.lasting.part, true};
  if (!Strikes(impact)) return;
  Roll(impact);
  Land(impact);
}

// ---- Attacks that touch the hero himself

ProjectileHitStayPlayerSystem::ProjectileHitStayPlayerSystem(Contexts& contexts)
    : ContactSystem(contexts, Attacks(M::TriggerStayPlayer)) {}

void ProjectileHitStayPlayerSystem::Hit(GameEntity& hero, GameEntity& attacker, const GameEntity&) {
  Impact impact{attacker, hero, 0, true};
  Strikes(impact);
}
