/*
 * Handles what enemies leave behind when they die: remains that rise again, a bomb, a poison zone,
 * or three minions. Systems that react to the death create the new entities, and for remains and
 * bombs a second system runs each frame until their time is up. The Minion flag keeps remains and
 * minions from leaving others in their turn. Experience is moved from the dead to the remains and
 * on to the risen enemy.
 */
#include "run/enemies/Ends.h"

#include "run/enemies/Hazards.h"
#include "run/enemies/Minions.h"
#include "run/enemies/Steps.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr int kWarning = 0, kBlast = 1;  // steps of a bomb
constexpr float kFuse = 2.5f, kBlastLasts = 0.1f;
constexpr double kBombDamage = 4;  // times the damage of the enemy that left the bomb

bool CanLeaveOthers(const GameEntity& enemy) {
  // Minions::Make gets the dead enemy and its `minionData`; an enemy whose kind has none leaves
  // nothing.
  return enemy.gettingDestroyed() && enemy.hasPosition() && enemy.hasEnemyData() && enemy.hasDamageMultiplier() &&
         enemy.hasHealthMultiplier() && enemy.enemyData().value->minionData;
}

// Elites and guardians have no experience to hand on.
void HandOnExperience(GameEntity& from, GameEntity& to) {
  // Moved and not copied, so that one enemy's experience isn't held by two entities.
  if (from.hasXpAmount()) {
    to.AddXpAmount(from.xpAmount().value);
    from.RemoveXpAmount();
  }
  if (from.hasEnemyChapterIndex()) {
    to.AddEnemyChapterIndex(from.enemyChapterIndex().value);
    from.RemoveEnemyChapterIndex();
  }
}

}  // namespace

// ---- MELEE1

Melee1System::Melee1System(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Enemy, M::Melee1, M::Destroyed}).NoneOf({M::Minion}))),
      state(contexts.gameState) {}
bool Melee1System::Filter(GameEntity& enemy) const { return CanLeaveOthers(enemy); }
void Melee1System::React(const std::vector<GameEntity*>& enemies) {
  for (GameEntity* enemy : enemies) {
    const auto kind = enemy->enemyData().value;
    GameEntity& remains = Minions::Make(*enemy, kind->minionData, enemy->position().value);
    remains.isMinion(true);
    remains.isIgnoreDirection(true);
    remains.isCasting(true);
    // The remains are of another kind, so they have to remember which one to rise as. The time
    // below starts their wait.
    remains.AddParentEnemyData(kind);
    remains.AddLastActiveTime(state.time().value);
    HandOnExperience(*enemy, remains);
  }
}

Melee1MinionSystem::Melee1MinionSystem(Contexts& contexts)
    : state(contexts.gameState),
      remains(contexts.game.GetGroup(
          M::AllOf({M::ParentEnemyData, M::Enemy, M::Melee1, M::Minion, M::LastActiveTime}).NoneOf({M::Destroyed}))) {}

void Melee1MinionSystem::Execute() {
  for (GameEntity* each : remains.All()) {
    // Waits for the remains' own cooldown. Remains that are destroyed sooner drop out of the
    // group: nothing rises, and the experience stays with them.
    if (each->lastActiveTime().value + each->cooldown().value >= state.time().value) continue;
    each->gettingDestroyed(true);
    // The risen enemy isn't marked as a minion here, unlike the remains it comes from.
    GameEntity& risen = Minions::Make(*each, each->parentEnemyData().value, each->position().value);
    risen.isCasting(true);
    HandOnExperience(*each, risen);
  }
}

// ---- ONDEATH1

OnDeath1DestroyedSystem::OnDeath1DestroyedSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::OnDeath1, M::Destroyed}))) {}

void OnDeath1DestroyedSystem::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    // An enemy with damage 10 leaves a bomb of 40.
    Hazards::DropBomb(enemy->position().value, enemy->damage().value * kBombDamage);
  }
}

OnDeath1System::OnDeath1System(Contexts& contexts)
    : bombs(contexts.game.GetGroup(M::AllOf({M::Collider, M::Visual, M::EnemyBombs, M::StartTime, M::Count}))) {}

void OnDeath1System::Execute() {
  for (GameEntity* bomb : bombs.All()) {
    // Fills evenly during the fuse: 0.4 after one second, 1 after 2.5. This runs before the test
    // for the strike, so the bomb is drawn full in the frame in which it goes off.
    if (bomb->count().value == kWarning) Hazards::Fill(*bomb, Vec3(Steps::Lasted(*bomb) / kFuse));
    if (bomb->count().value == kWarning && Steps::Lasted(*bomb) > kFuse) {
      Hazards::Strike(*bomb);
      Steps::Next(*bomb, kBlast);
    } else if (bomb->count().value == kBlast && Steps::Lasted(*bomb) > kBlastLasts) {
      bomb->gettingDestroyed(true);
      // The group doesn't leave out destroyed bombs. Without these two parts the bomb falls out of
      // it and isn't handled again.
      bomb->RemoveStartTime();
      bomb->RemoveCount();
    }
  }
}

// ---- ONDEATH2

OnDeath2System::OnDeath2System(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::OnDeath2, M::Destroyed}))), state(contexts.gameState) {}

void OnDeath2System::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    GameEntity& zone = Hazards::Put("EnemyPoisonZone", &IngameAssetRefs::enemyPoisonZonePhysicsObjectRef,
                                    enemy->position().value, enemy->damage().value);
    zone.isPermanent(true);
    zone.isEnemyPoisonZone(true);
    // The enemy's cooldown serves as the zone's lifetime, counted from the time stored below.
    zone.AddDuration(enemy->cooldown().value);
    zone.AddLastActiveTime(state.time().value);
  }
}

// ---- ONDEATH3

OnDeath3System::OnDeath3System(Contexts& contexts)
    : ReactiveSystem(
          contexts.game.CreateCollector(M::AllOf({M::Enemy, M::OnDeath3, M::Destroyed}).NoneOf({M::Minion}))) {}
bool OnDeath3System::Filter(GameEntity& enemy) const { return CanLeaveOthers(enemy); }
void OnDeath3System::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    // Below, right and left of the dead enemy, 0.1 units off, so that the three don't start on one
    // spot. Experience isn't handed on to them, as it is for MELEE1.
    for (const Vec3 side : {Vec3(0, -1, 0), Vec3(1, 0, 0), Vec3(-1, 0, 0)}) {
      Minions::Make(*enemy, enemy->enemyData().value->minionData, enemy->position().value + 0.1f * side).isMinion(true);
    }
  }
}
