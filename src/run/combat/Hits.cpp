#include "run/combat/Hits.h"

#include <algorithm>

#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/physics/Body.h"

namespace {

using M = GameMatcher;

constexpr float kPush = 10, kPushedMass = 10;
constexpr float kSlowed = 2;  // seconds that an enemy stays slowed

// For late hits of a spell that has levelled up since: its old meter has been added to the total already.
void AddToTotal(const std::string& spell, double damage) {
  for (GameEntity* each : Contexts::sharedInstance().game.GetGroup(M::AllOf({M::Name, M::TotalDamageDone})).All()) {
    if (each->name().value == spell) each->ReplaceTotalDamageDone(each->totalDamageDone().value + damage);
  }
}

}  // namespace

void Hits::AddDamage(GameEntity& target, double amount, bool isCritical) {
  const double before = target.hasDamaged() ? target.damaged().value : 0;
  target.ReplaceDamaged(before + amount, isCritical);
}

bool Hits::RollCritical(const GameEntity& attacker) {
  const float chance = attacker.hasCritChance() ? attacker.critChance().value : 0;
  return chance > 0 && engine::Random::Value() < chance / 100;
}

int Hits::CriticalFactor() {
  GameContext& game = Contexts::sharedInstance().game;
  return game.hasTalentMegaCrit() && engine::Random::Value() < game.talentMegaCrit().value / 100 ? 4 : 2;
}

void Hits::Count(GameStateContext& state, const GameEntity& attacker, const GameEntity& target, double amount) {
  const auto meter = attacker.hasDpsMeterId() ? GetEntityWithId(state, attacker.dpsMeterId().value) : nullptr;
  if (!meter) return;
  const double done = std::min(target.health().value, amount);
  meter->ReplaceDamage(meter->damage().value + done);
  if (meter->hasEndTime()) AddToTotal(meter->name().value, done);
}

void Hits::Strike(GameEntity& target, const GameEntity& attacker, double amount) {
  if (target.isContainer()) return target.gettingDestroyed(true);
  const bool isCritical = RollCritical(attacker);
  if (isCritical) amount *= CriticalFactor();
  AddDamage(target, amount, isCritical);
  Count(Contexts::sharedInstance().gameState, attacker, target, amount);
}

// KnockbackSystem moves the target from the next frame on. Until then the target stands still, or it would walk on.
void Hits::Push(GameEntity& target, engine::Vec2 push) {
  target.ReplaceKnockback(push.x, push.y);
  target.ReplaceMagnitude(glm::length(push));
  if (target.hasRigidbody()) target.rigidbody().value->velocity = engine::Vec2(0);
}

void Hits::PushAway(GameEntity& enemy, const GameEntity& attack, float part, float most) {
  const float strength = attack.hasKnockback() ? attack.knockback().xValue : 0;
  const float multiplier = enemy.knockbackInfo().multiplier;
  if (multiplier <= 0 || strength <= 0) return;
  const auto hero = Contexts::sharedInstance().game.playerEntity();
  const engine::Vec2 way(engine::Normalized(enemy.position().value - hero->position().value));
  Push(enemy, way * std::min(kPush * multiplier * strength * part, most));
  enemy.rigidbody().value->mass = kPushedMass;
}

void Hits::Slow(GameEntity& enemy) { enemy.ReplaceSlowed(Contexts::sharedInstance().gameState.time().value + kSlowed); }

bool Hits::KeepForce(Impact& impact) {
  impact.attack.ReplaceDamage(impact.force);
  return true;
}

void ContactSystem::React(const std::vector<GameEntity*>& contacts) {
  for (GameEntity* contact : contacts) {
    contact->gettingDestroyed(true);
    const auto target = GetEntityWithId(game, contact->physicInfo().entity1Id),
               attacker = GetEntityWithId(game, contact->physicInfo().entity2Id);
    if (!target || !attacker) continue;
    engine::Guarded(*this, "Hit", [&] { Hit(*target, *attacker, *contact); });  // a failing hit doesn't stop the others
  }
}
