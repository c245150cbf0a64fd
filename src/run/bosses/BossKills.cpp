/*
 * Carries out what follows when a boss is destroyed. The three systems react to the same collector
 * of destroyed bosses, each narrowed by its own filter: one notes the time, one heals the hero,
 * one sweeps the field. `EndBossFight` is a separate call for a single boss, which ends its
 * skills, its linked attack and the cage.
 */
#include "run/bosses/BossKills.h"

#include "engine/core/Math.h"
#include "engine/world/Camera.h"
#include "run/world/DestroySystems.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

constexpr float kPush = 50;
constexpr double kGlove = 0.5;  // of the hero's health, with the perk of these gloves

}  // namespace

void BossKillTimeSystem::React(const std::vector<GameEntity*>&) { state.ReplaceBossKillTime(state.time().value); }

void BossKillHealSystem::React(const std::vector<GameEntity*>& bosses) {
  // The talent counts in percent and the gloves as a fraction: a talent of 20 with the gloves
  // gives 0.2 + 0.5 = 0.7.
  const double part = (game.hasTalentDrain() ? game.talentDrain().value / 100 : 0) + (game.hasGlove4_1() ? kGlove : 0);
  const auto hero = game.playerEntity();
  if (part <= 0 || !hero) return;
  // Adds to healing that is already waiting. Two bosses in one batch heal twice: with 100 maximum
  // health and a part of 0.7 that is 140.
  hero->ReplaceHealed(hero->healed().value + hero->maxHealth().value * part * static_cast<double>(bosses.size()));
}

BossKillDestroyEnemiesSystem::BossKillDestroyEnemiesSystem(Contexts& contexts)
    : BossKill(contexts),
      living(game.GetGroup(M::AllOf({M::Enemy, M::Position}).NoneOf({M::Swarm, M::Destroyed, M::Casting}))),
      flocks(game.GetGroup(M::AllOf({M::Enemy, M::Swarm}).NoneOf({M::Destroyed}))),
      thrown(game.GetGroup(M::AllOf({M::Projectile, M::BossSkill}))) {}

void BossKillDestroyEnemiesSystem::React(const std::vector<GameEntity*>&) {
  // The push needs the cage's position, so without a cage only flocks and shots are dealt with.
  if (const auto cage = game.bossCageEntity()) {
    const Vec2 middle(cage->position().value);
    for (GameEntity* enemy : living.All()) {
      const Vec2 push = engine::Normalized(Vec2(enemy->position().value) - middle) * kPush;
      enemy->ReplaceKnockback(push.x, push.y);
      enemy->ReplaceMagnitude(glm::length(push));
    }
  }
  for (GameEntity* each : flocks.All()) each->gettingDestroyed(true);
  for (GameEntity* each : thrown.All()) each->gettingDestroyed(true);
}

// Its skills get one more frame to clean up.
void EndBossFight(GameEntity& boss) {
  GameContext& game = Contexts::sharedInstance().game;
  if (boss.hasSkillIdList()) {
    for (const int id : boss.skillIdList().value) {
      const auto skill = GetEntityWithId(game, id);
      if (!skill) continue;
      skill->isActive(false);
      skill->gettingDestroyed(true);
    }
  }
  if (const auto attack = boss.hasLinkedEntity() ? GetEntityWithId(game, boss.linkedEntity().id) : nullptr) {
    attack->gettingDestroyed(true);
  }
  const auto cage = game.bossCageEntity();
  // A boss of an encounter has no cage of its own, so the one that stands stays up.
  if (!cage || boss.isBossEncounter()) return;
  cage->gettingDestroyed(true);
  if (engine::Camera::Main()) engine::Camera::Main()->Shake(0.3f, 0.8f);
}
