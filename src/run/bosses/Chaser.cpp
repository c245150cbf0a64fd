/*
 * Handles a boss's shots that home in on the hero. `Start` creates them all at once, but only as
 * waiting entities with staggered start times, without a place or a look. `ChaserUpdateSystem`
 * releases each when its time comes, then steers it. The components tell the phase: `StartTime`
 * means waiting, `Direction` means flying, and `EndTime` means still following.
 */
#include "run/bosses/Chaser.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "player/config/GameSettings.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kTurn = 2;  // radians a second that a shot turns at its last speed; a faster shot turns less

Vec3 ToHero(const GameEntity& hero, const GameEntity& chaser) {
  return engine::Normalized(hero.position().value - chaser.position().value);
}

}  // namespace

ChaserActivationSystem::ChaserActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Chaser) {}

void ChaserActivationSystem::Start(GameEntity&, GameEntity& boss) {
  if (!boss.hasVisual()) return;
  const ChaserValues& values = BossSkills::ValuesOf(boss).chaser;
  Contexts& contexts = Contexts::sharedInstance();
  for (int i = 0; i < values.shots; i++) {
    GameEntity& e = *contexts.game.CreateEntity();
    e.isProjectile(true);
    e.isRanged(true);
    e.isChaser(true);
    e.isBossSkill(true);
    e.AddLinkedEntity(boss.id().value);
    // The start times form a queue: with a gap of 0.2 the shots are due 0, 0.2 and 0.4 seconds
    // from now.
    e.AddStartTime(contexts.gameState.time().value + values.gap * static_cast<float>(i));
    e.AddSize(values.size);
    e.AddSpeed(values.firstSpeed);
    e.AddTargetSpeed(values.speed);
  }
}

ChaserUpdateSystem::ChaserUpdateSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      chasers(game.GetGroup(M::AllOf({M::Chaser, M::Projectile}).NoneOf({M::Destroyed}))) {}

void ChaserUpdateSystem::Execute() {
  for (GameEntity* chaser : chasers.All()) {
    const auto boss = GetEntityWithId(game, chaser->linkedEntity().id);
    if (!boss || !boss->hasVisual()) {  // without the boss only shots that have left it fly on
      // A shot that still has its `StartTime` never left the boss, so it goes with it.
      if (chaser->hasStartTime()) chaser->gettingDestroyed(true);
      continue;
    }
    const bool isDue = chaser->hasStartTime() && chaser->startTime().value < state.time().value;
    // The start time stays while the boss is in the air, so overdue shots are released together
    // once it can be targeted again.
    if (isDue && !boss->isUntargetable()) Release(*chaser, *boss);  // a boss that is in the air shoots nothing
    if (chaser->hasDirection()) Fly(*chaser, BossSkills::ValuesOf(*boss).chaser.slowing);
  }
}

void ChaserUpdateSystem::Release(GameEntity& chaser, GameEntity& boss) const {
  const ChaserValues& values = BossSkills::ValuesOf(boss).chaser;
  chaser.RemoveStartTime();
  chaser.AddEndTime(state.time().value + Random::Range(values.followSeconds.x, values.followSeconds.y));
  chaser.AddPrefab("EnemyProjectile");
  chaser.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.enemyProjectilePhysicsObjectRef);
  // Has to come before the direction is worked out, because `ToHero` reads the shot's position.
  chaser.AddPosition(boss.position().value);
  // Odd and even creation indices leave on opposite sides.
  const Vec3 right = boss.visual().gameObject->Right(), side = chaser.creationIndex() % 2 == 1 ? -right : right;
  chaser.AddDirection(engine::TurnToward(side, ToHero(*game.playerEntity(), chaser), Random::Range(-0.6f, 0.6f), 10));
  chaser.AddDamage(boss.damage().value * values.damage);
  BossSkills::Recoil(boss);
}

void ChaserUpdateSystem::Fly(GameEntity& chaser, float slowing) const {
  const float delta = engine::Time::Delta(), way = chaser.targetSpeed().value - chaser.speed().value;
  // Moves the speed towards its target by at most `slowing` a second and never past it. From 10 to
  // 4 with a slowing of 3, a frame of 0.1 seconds takes off 0.3.
  chaser.ReplaceSpeed(chaser.speed().value + std::clamp(way, -slowing * delta, slowing * delta));
  if (!chaser.hasEndTime()) return;
  // This is 1 at the target speed, so the shot turns by the full `kTurn`. At 3 above the target it
  // is 4, which leaves a quarter of that. The check for 0 below avoids dividing by zero or turning
  // the wrong way.
  const float faster = chaser.speed().value - (chaser.targetSpeed().value - 1);
  const float turn = faster <= 0 ? 0 : kTurn * delta / faster;
  chaser.ReplaceDirection(
      engine::TurnToward(chaser.direction().value, ToHero(*game.playerEntity(), chaser), turn, delta));
  // Without an `EndTime` the shot keeps its last direction and flies straight on.
  if (chaser.endTime().value < state.time().value) chaser.RemoveEndTime();
}
