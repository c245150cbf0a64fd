/*
 * Runs the fight around a guarded chest, from the guardians' appearance to the chest's release.
 * The four systems work through one spawner entity, which holds the count of living guardians,
 * their multipliers and a link to the ring. Spawning reads it, steering sets its Active flag when
 * a chase begins, that flag makes the update system set the guardians' strength anew, and deaths
 * lower the count until the chest is freed at 0.
 */
#include "run/encounters/Guardians.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Math.h"
#include "engine/physics/Collider.h"
#include "run/enemies/Placement.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameStateSaveData.h"
#include "run/waves/Waves.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kPost = 7;  // units from the chest to a guardian's post
// Both are distances from the chest to the hero, not from the guardian. The gap between them keeps
// guardians from wavering: with the hero at 30 units, those that chase go on and those that don't
// stay out of it.
constexpr float kAwake = 17, kGivesUp = 60;
constexpr float kAtPost = 0.3f;

}  // namespace

GuardianSpawnSystem::GuardianSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::GuardianSpawner)),
      game(contexts.game),
      state(contexts.gameState) {}

bool GuardianSpawnSystem::Filter(GameEntity& spawner) const {
  // Places::AddGuardians sets the flag first and the values after it; React reads all of these, so
  // a spawner that lacks one is not taken.
  return spawner.isGuardianSpawner() && spawner.hasPosition() && spawner.hasCount() && spawner.hasDamageMultiplier() &&
         spawner.hasHealthMultiplier();
}

void GuardianSpawnSystem::React(const std::vector<GameEntity*>& spawners) {
  // About (4.95, 4.95, 0), which is 7 units along the diagonal. Turns of 0, 90, 180 and 270
  // degrees make a square of posts; a fifth guardian would stand on the first one's.
  const Vec3 corner = engine::Normalized(Vec3(1, 1, 0)) * kPost;
  for (GameEntity* spawner : spawners) {
    for (int i = 0; i < spawner->count().value; i++) {
      GameEntity& guardian = *game.CreateEntity();
      guardian.isEnemy(true);
      guardian.isGuardian(true);
      const Vec3 post = engine::RotateAround(corner, Vec3(0), static_cast<float>(i) * 90);
      guardian.AddInitialPosition(spawner->position().value + post);
      guardian.AddEnemyData(state.guardianData().value->GetData());
      guardian.AddDamageMultiplier(spawner->damageMultiplier().value);
      guardian.AddHealthMultiplier(spawner->healthMultiplier().value);
    }
  }
}

GuardianDirectionSystem::GuardianDirectionSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Guardian, M::Position}))), game(contexts.game) {}

void GuardianDirectionSystem::React(const std::vector<GameEntity*>& guardians) {
  const auto spawner = game.guardianSpawnerEntity();
  if (!spawner) return;
  for (GameEntity* guardian : guardians) Steer(*guardian, *spawner, *game.playerEntity());
}

void GuardianDirectionSystem::Steer(GameEntity& guardian, GameEntity& spawner, const GameEntity& hero) const {
  const Vec3 place = guardian.position().value, post = guardian.initialPosition().value, target = hero.position().value;
  const float toHero = glm::distance(target, spawner.position().value);
  const bool isOver = hero.isDead() || game.isBossCage();  // guardians don't add to a boss fight
  if (guardian.isChasing()) {
    // A guardian that gives up still heads for the hero this once. With the flag off, the next
    // call sends it back to its post.
    if (toHero > kGivesUp || isOver) guardian.isChasing(false);
    guardian.ReplaceDirection(engine::Normalized(target - place));
  } else if (toHero < kAwake && !isOver) {
    guardian.isChasing(true);
    // The speed was set to 0 at the post, so it has to be given back before the guardian can run.
    guardian.ReplaceSpeed(Placement::OwnSpeed(guardian));
    spawner.isActive(true);
  } else if (glm::distance(place, post) < kAtPost) {
    // It stops but goes on facing the hero. The tolerance of 0.3 is there because a moving
    // guardian would hardly hit its post exactly.
    guardian.ReplaceSpeed(0);
    guardian.ReplaceDirection(engine::Normalized(target - place));
  } else {
    guardian.ReplaceDirection(engine::Normalized(post - place));
  }
}

GuardianUpdateSystem::GuardianUpdateSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::GuardianSpawner, M::Active}))),
      game(contexts.game),
      state(contexts.gameState),
      guardians(contexts.game.GetGroup(M::AllOf({M::Guardian, M::EnemyData}))) {}

void GuardianUpdateSystem::React(const std::vector<GameEntity*>& spawners) {
  const auto [health, damage] = Waves::StrengthOfOne(game, state);
  for (GameEntity* spawner : spawners) {
    spawner->ReplaceDamageMultiplier(damage);
    spawner->ReplaceHealthMultiplier(health);
  }
  for (GameEntity* guardian : guardians.All()) {
    const EnemyData& kind = *guardian->enemyData().value;
    // Computed from the base values of its kind and not from the current ones, so multipliers
    // don't pile up on those given at the spawn.
    guardian->ReplaceDamage(damage * static_cast<double>(kind.baseDamage));
    guardian->ReplaceHealth(health * static_cast<double>(kind.baseHealth));
  }
}

GuardianCounterSystem::GuardianCounterSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Guardian, M::Destroyed}))), game(contexts.game) {}

void GuardianCounterSystem::React(const std::vector<GameEntity*>& guardians) {
  const auto spawner = game.guardianSpawnerEntity();
  if (!spawner) return;
  // Guardians that die together come in one batch: 4 less 2 leaves 2. Replacing the count also
  // tells GuardianEncounter, which hides the main chain at 0.
  spawner->ReplaceCount(spawner->count().value - static_cast<int>(guardians.size()));
  if (spawner->count().value == 0) FreeChest(*spawner);
}

// Follows two links, from the spawner to the ring and from the ring to the chest, so both must
// still exist. The ring hands its part over to the chest: its collider and tracking end where the
// chest's begin.
void GuardianCounterSystem::FreeChest(const GameEntity& spawner) const {
  const auto ring = GetEntityWithId(game, spawner.linkedEntity().id);
  ring->isActive(false);
  ring->isStopTracking(true);
  if (ring->hasCollider()) ring->collider().value->SetEnabled(false);
  const auto chest = GetEntityWithId(game, ring->linkedEntity().id);
  if (chest->hasCollider()) chest->collider().value->SetEnabled(true);
  chest->gettingTracked(true);
  chest->isActive(true);
  Saved<GameStateSaveData>().encounterDone = true;
}
