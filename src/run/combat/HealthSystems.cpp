#include "run/combat/HealthSystems.h"

#include <algorithm>

#include "base/texts/CalcUtils.h"
#include "engine/data/Numbers.h"
#include "player/progress/CustomEventTracker.h"
#include "player/skills/Buffs.h"
#include "player/skills/EntityUtils.h"
#include "run/world/FloatingText.h"

using M = GameMatcher;

namespace {

constexpr float kCheatedDeath = 10;  // seconds in which nothing can hurt a hero who has cheated death
constexpr float kCheatedDamage = 0.1f;

constexpr int kKillsPerStep = 100;  // five seconds of a large crowd
constexpr float kWayPerStep = 40;

// Heals the hero by a hundredth for each step that is new. Returns how many steps are paid by now.
int Pay(GameEntity& hero, int reached, int paid) {
  if (reached <= paid) return paid;
  hero.ReplaceHealed(hero.healed().value + hero.maxHealth().value * (reached - paid) / 100);
  return reached;
}

bool IsWithoutHealing(GameContext& game) {
  return game.hasGameplayDebuff() && game.gameplayDebuff().value == GameplayDebuff::Doomed;
}

// A hero who has cheated death has no health, and can still be healed.
bool IsFalling(GameContext& game, const GameEntity& hero) {
  return hero.isDead() || (hero.health().value <= 0 && !game.isRuzazoCheatedDeath());
}

}  // namespace

bool MayHeal(GameContext& game, const GameEntity& hero) { return !IsWithoutHealing(game) && !IsFalling(game, hero); }

AddMaxHealthSystem::AddMaxHealthSystem(Contexts& contexts) : ReactiveSystem(contexts.game.CreateCollector(M::Health)) {}

void AddMaxHealthSystem::React(const std::vector<GameEntity*>& entities) {
  for (GameEntity* entity : entities) entity->AddMaxHealth(entity->health().value);
}

// ---- Healing

HealSystem::HealSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      healed(game.GetGroup(M::AllOf({M::Healed, M::Health, M::MaxHealth}))) {}

void HealSystem::Execute() {
  if (IsWithoutHealing(game)) return;
  for (GameEntity* entity : healed.All()) {
    if (entity->healed().value != 0) Heal(*entity);
  }
}

void HealSystem::Heal(GameEntity& entity) const {
  const double before = entity.health().value;
  const double health = std::clamp(before + entity.healed().value, 0.0, entity.maxHealth().value);
  entity.ReplaceHealed(0);
  if (health <= before || IsFalling(game, entity)) return;
  entity.ReplaceHealth(health);
  if (health - before < 1) return;  // a healing that would read "0" isn't shown
  state.CreateEntity()->AddProc(ProcType::AsItIs, CalcUtils::FormatNumber(health - before, true));
}

// Steps from before the hero had the perk, or before the run was continued, don't heal.
void StepHealSystem::Execute() {
  GameEntity& hero = *game.playerEntity();
  if (game.hasGlove2_1()) {
    const int reached = hero.killCount().value / kKillsPerStep;
    hero.ReplaceHealProcOnKill(Pay(hero, reached, hero.hasHealProcOnKill() ? hero.healProcOnKill().value : reached));
  }
  if (game.hasBoot3_2()) {
    const int reached = engine::ToInt(hero.totalDistanceWalked().value / kWayPerStep);
    hero.ReplaceHealProcOnDistance(
        Pay(hero, reached, hero.hasHealProcOnDistance() ? hero.healProcOnDistance().value : reached));
  }
}

// ---- Death

// A hero who has cheated death before is dead at once: a later healing would hide his lost health from HealthSystem.
void StrikeDown(GameEntity& hero, const char* reason) {
  if (hero.isInfernoRushing() || hero.hasInvulnerable()) return;
  Contexts& contexts = Contexts::sharedInstance();
  hero.ReplaceHealth(0);
  if (contexts.game.isRuzazoCheatedDeath()) hero.isDead(true);
  contexts.gameState.CreateEntity()->AddProc(ProcType::Lost, reason);
}

HealthSystem::HealthSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Health)), game(contexts.game), state(contexts.gameState) {}

void HealthSystem::React(const std::vector<GameEntity*>& dead) {
  for (GameEntity* entity : dead) {
    if (entity->isPlayer()) {
      End(*entity);
      continue;
    }
    if (entity->isEnemy()) CountKill(*entity);
    entity->gettingDestroyed(true);
  }
}

// With his perk the hero cheats death once a run: he goes on without health, and nothing can hurt him for a while.
void HealthSystem::End(GameEntity& hero) {
  if (!game.hasRuzazo_2() || game.isRuzazoCheatedDeath()) return hero.isDead(true);
  game.isRuzazoCheatedDeath(true);
  hero.ReplaceInvulnerable(state.time().value, kCheatedDeath);
  EntityUtils::AddPermaDamage(hero, kCheatedDamage);
}

void HealthSystem::CountKill(const GameEntity& enemy) {
  GameEntity& hero = *game.playerEntity();
  hero.ReplaceKillCount(hero.killCount().value + 1);
  if (enemy.isBoss()) state.ReplaceBossKilled(state.bossKilled().value + 1);
  if (enemy.isBoss() || enemy.isElite()) state.ReplaceSpecialEnemiesKilled(state.specialEnemiesKilled().value + 1);
  CustomEventTracker::GainProgress(enemy.isBoss()    ? CustomEventType::DefeatXBosses
                                   : enemy.isElite() ? CustomEventType::DefeatXElites
                                                     : CustomEventType::DefeatXEnemies,
                                   1);
}
