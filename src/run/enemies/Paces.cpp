/*
 * Changes the direction or speed of enemies after they have been placed. Runner2System keeps its
 * zigzag in the runner's own components: LastActiveTime and Count tell the legs apart, TimePassed
 * tells how far a turn has come. Melee5System raises the speed pass by pass until it clears
 * SpeedUp. The other two systems react to EnemyBuffed being added or removed, and share one test
 * of who may be hurried.
 */
#include "run/enemies/Paces.h"

#include <algorithm>

#include "run/enemies/Placement.h"
#include "run/enemies/Steps.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kSwing = 50;   // degrees to each side of the way to the hero
constexpr float kTurning = 3;  // RUNNER2 turns for a third of each leg
constexpr float kSight = 13;   // units: a little more than from the hero to the side of the screen
constexpr float kHurried = 5;  // how many times as fast MELEE5 becomes

// Bosses and MELEE5 set their own pace; enemies that don't walk, such as a MELEE1's remains or a guardian, stay.
bool CanBeHurried(const GameEntity& enemy) {
  // OwnSpeed comes last because it reads the EnemyData that an earlier check makes sure of.
  return enemy.isEnemy() && enemy.hasEnemyData() && enemy.hasSpeed() && !enemy.gettingDestroyed() && !enemy.isBoss() &&
         !enemy.isMelee5() && !enemy.isGuardian() && Placement::OwnSpeed(enemy) > 0;
}

}  // namespace

// ---- RUNNER2

Runner2System::Runner2System(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      runners(contexts.game.GetGroup(
          M::AllOf({M::Enemy, M::Position, M::Runner2, M::LastActiveTime, M::InitialDirection, M::Count})
              .NoneOf({M::Destroyed}))),
      turning(
          contexts.game.GetGroup(M::AllOf({M::Enemy, M::Runner2, M::TimePassed, M::StartDirection, M::TargetDirection})
                                     .NoneOf({M::Destroyed}))) {}

void Runner2System::Execute() {
  const float now = state.time().value;
  for (GameEntity* runner : runners.All()) {
    // A leg lasts one cooldown. Placement dates a new runner back by a cooldown, so its first leg
    // doesn't have to wait.
    if (runner->lastActiveTime().value + runner->cooldown().value < now) BeginLeg(*runner);
  }
  for (GameEntity* runner : turning.All()) {
    // With a cooldown of 3 the turn takes 1 second. After that `passed` goes on above 1, and the
    // clamp below holds the target direction.
    const float passed = runner->timePassed().value + Steps::PartOf(runner->cooldown().value / kTurning);
    runner->ReplaceTimePassed(passed);
    runner->ReplaceDirection(
        glm::mix(runner->startDirection().value, runner->targetDirection().value, std::clamp(passed, 0.0f, 1.0f)));
  }
}

void Runner2System::BeginLeg(GameEntity& runner) const {
  const int leg = runner.count().value;
  // Even legs go 50 degrees to one side and odd legs 50 to the other. Both are measured from
  // InitialDirection, not from the last leg, so the turns don't add up.
  const float angle = leg % 2 == 0 ? kSwing : -kSwing;
  const Vec3 toHero = game.playerEntity()->position().value - runner.position().value;
  if (runner.isFixedTeleport() && glm::length(toHero) > kSight)
    runner.ReplaceInitialDirection(engine::Normalized(toHero));
  runner.ReplaceLastActiveTime(state.time().value);
  runner.ReplaceTargetDirection(
      engine::Normalized(engine::RotateAround(runner.initialDirection().value, Vec3(0), angle)));
  // The turn starts from where the runner faces now, so its direction doesn't jump.
  runner.ReplaceStartDirection(runner.direction().value);
  runner.ReplaceTimePassed(0);
  runner.ReplaceCount(leg + 1);
}

// ---- MELEE5

Melee5System::Melee5System(Contexts& contexts)
    : hurrying(contexts.game.GetGroup(M::AllOf({M::Enemy, M::Melee5, M::SpeedUp}).NoneOf({M::Destroyed}))) {}

void Melee5System::Execute() {
  for (GameEntity* enemy : hurrying.All()) {
    const float passed =
        enemy->hasTimePassed() ? enemy->timePassed().value + Steps::PartOf(enemy->cooldown().value) : 0;
    enemy->ReplaceTimePassed(passed);
    // The kind's own speed is the base in each pass, so the factor doesn't build on itself: a
    // `passed` of 0 gives 1, 0.5 gives 3, and 1 or more gives 5.
    enemy->ReplaceSpeed(Placement::OwnSpeed(*enemy) * (1 + (kHurried - 1) * std::min(passed, 1.0f)));
    if (passed < 1) continue;
    // Without the flag the enemy leaves the group, and its speed stays at the last value.
    enemy->isSpeedUp(false);
    enemy->RemoveTimePassed();
  }
}

// ---- MELEE2 lends others its speed

EnemyBuffedSystem::EnemyBuffedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::EnemyBuffed)), game(contexts.game) {}
bool EnemyBuffedSystem::Filter(GameEntity& enemy) const { return enemy.hasEnemyBuffed() && CanBeHurried(enemy); }
void EnemyBuffedSystem::React(const std::vector<GameEntity*>& enemies) {
  for (GameEntity* enemy : enemies) {
    const auto leader = GetEntityWithId(game, enemy->enemyBuffed().bufferId);
    // The leader may be gone by now. A slower leader changes nothing, so the aura never slows an
    // enemy down.
    if (leader && leader->speed().value > enemy->speed().value) enemy->ReplaceSpeed(leader->speed().value);
  }
}

EnemyBuffRemovedSystem::EnemyBuffRemovedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::EnemyBuffed, ecs::GroupEvent::Removed)) {}
bool EnemyBuffRemovedSystem::Filter(GameEntity& enemy) const {
  // The component can also vanish because the entity itself ended, or be back before this pass. In
  // neither case may the speed be reset.
  return enemy.isEnabled() && !enemy.hasEnemyBuffed() && CanBeHurried(enemy);
}
void EnemyBuffRemovedSystem::React(const std::vector<GameEntity*>& enemies) {
  for (GameEntity* enemy : enemies) enemy->ReplaceSpeed(Placement::OwnSpeed(*enemy));
}
