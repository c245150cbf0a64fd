#include "run/combat/HeroPerks.h"

#include <algorithm>

#include "player/skills/EntityUtils.h"

using M = GameMatcher;

namespace {

constexpr float kDodge = 5, kDamage = 0.01f;  // what each stack is worth
constexpr int kMostDamageStacks = 25;
constexpr float kDovusDamage = 0.05f;
constexpr double kRage = 0.4;
constexpr float kLongAgo = -1000;  // seconds: before any run's start, even if it has just begun

float Factor(int stack) { return 1 + kDamage * static_cast<float>(stack); }

}  // namespace

void ZadaStacks::Grow(GameContext& game, float now) {
  if (game.hasZadaNoHitBuff()) {
    const auto [next, stack] = game.zadaNoHitBuff();
    if (now > next) SetNoHit(game, stack + 1, now + kNoHitPause);
  } else if (game.hasZada_1()) {
    SetNoHit(game, 0, now);
  }
  if (game.hasZadaNoDamageBuff()) {
    const auto [next, stack] = game.zadaNoDamageBuff();
    if (now > next && stack < kMostDamageStacks) SetNoDamage(game, stack + 1, now + kNoDamagePause);
  } else if (game.hasZada_2()) {
    SetNoDamage(game, 0, now);
  }
}

void ZadaStacks::SetNoHit(GameContext& game, int stack, float nextTickTime) {
  GameEntity& hero = *game.playerEntity();
  const int before = game.hasZadaNoHitBuff() ? game.zadaNoHitBuff().stack : 0;
  hero.ReplaceBonusDodge(hero.bonusDodge().value + kDodge * static_cast<float>(stack - before));
  game.ReplaceZadaNoHitBuff(nextTickTime, stack);
}

void ZadaStacks::SetNoDamage(GameContext& game, int stack, float nextTickTime) {
  GameEntity& hero = *game.playerEntity();
  const int before = game.hasZadaNoDamageBuff() ? game.zadaNoDamageBuff().stack : 0;
  hero.ReplaceBonusDamageMultiplier(hero.bonusDamageMultiplier().value / Factor(before) * Factor(stack));
  game.ReplaceZadaNoDamageBuff(nextTickTime, stack);
}

void FeelWounds(GameContext& game) {
  if (!game.hasZoz_2()) return;
  GameEntity& hero = *game.playerEntity();
  const double most = hero.maxHealth().value, least = 0.01 * most;
  const double missing = std::clamp(1 - (hero.health().value - least) / (most - least), 0.0, 1.0);
  hero.ReplaceMissingHpDamageMultiplier(static_cast<float>(1 + kRage * missing));
}

DovuGainDamageSystem::DovuGainDamageSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Enemy, M::Destroyed}).AnyOf({M::Boss, M::Elite}))),
      game(contexts.game) {}

bool DovuGainDamageSystem::Filter(GameEntity& enemy) const {
  return game.hasDovu_2() && enemy.isEnemy() && enemy.gettingDestroyed();
}

void DovuGainDamageSystem::React(const std::vector<GameEntity*>& fallen) {
  for (size_t i = 0; i < fallen.size(); i++) EntityUtils::AddPermaDamage(*game.playerEntity(), kDovusDamage);
}

DodgeReadiesSystem::DodgeReadiesSystem(Contexts& contexts)
    : game(contexts.game),
      dodged(game.GetGroup(M::Dodged)),
      skills(game.GetGroup(M::LastActiveTime.AnyOf({M::Skill, M::EvolveSkill, M::InitialSkill}))) {}

void DodgeReadiesSystem::Cleanup() {
  if (!game.hasRing3_1() || dodged.Count() == 0) return;
  for (GameEntity* skill : skills.All()) skill->ReplaceLastActiveTime(kLongAgo);
}
