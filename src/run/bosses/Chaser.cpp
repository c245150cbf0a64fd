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

constexpr int kNumber = 6;
constexpr float kGap = 0.4f;  // seconds from one to the next
constexpr float kFirstSpeed = 20, kSpeed = 9, kSlowing = 10;
constexpr float kStraight = 8;  // slower than that they would turn away

Vec3 ToHero(const GameEntity& hero, const GameEntity& chaser) {
  return engine::Normalized(hero.position().value - chaser.position().value);
}

}  // namespace

ChaserActivationSystem::ChaserActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Chaser) {}

void ChaserActivationSystem::Start(GameEntity&, GameEntity& boss) {
  if (!boss.hasVisual()) return;
  Contexts& contexts = Contexts::sharedInstance();
  for (int i = 0; i < kNumber; i++) {
    GameEntity& e = *contexts.game.CreateEntity();
    e.isProjectile(true);
    e.isRanged(true);
    e.isChaser(true);
    e.isBossSkill(true);
    e.AddLinkedEntity(boss.id().value);
    e.AddStartTime(contexts.gameState.time().value + kGap * static_cast<float>(i));
    e.AddSize(0.85f);
    e.AddSpeed(kFirstSpeed);
    e.AddTargetSpeed(kSpeed);
  }
}

ChaserUpdateSystem::ChaserUpdateSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      chasers(game.GetGroup(M::AllOf({M::Chaser, M::Projectile}).NoneOf({M::Destroyed}))) {}

void ChaserUpdateSystem::Execute() {
  for (GameEntity* chaser : chasers.All()) {
    const auto boss = GetEntityWithId(game, chaser->linkedEntity().id);
    if (!boss || !boss->hasVisual()) {  // those under way fly on
      if (chaser->hasStartTime()) chaser->gettingDestroyed(true);
      continue;
    }
    const bool isDue = chaser->hasStartTime() && chaser->startTime().value < state.time().value;
    if (isDue && !boss->isUntargetable()) Release(*chaser, *boss);  // not from the air
    if (chaser->hasDirection()) Fly(*chaser);
  }
}

void ChaserUpdateSystem::Release(GameEntity& chaser, GameEntity& boss) const {
  chaser.RemoveStartTime();
  chaser.AddEndTime(state.time().value + Random::Range(2.5f, 3.0f));
  chaser.AddPrefab("EnemyProjectile");
  chaser.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.enemyProjectilePhysicsObjectRef);
  chaser.AddPosition(boss.position().value);
  const Vec3 right = boss.visual().gameObject->Right(), side = chaser.creationIndex() % 2 == 1 ? -right : right;
  chaser.AddDirection(engine::TurnToward(side, ToHero(*game.playerEntity(), chaser), Random::Range(-0.6f, 0.6f), 10));
  chaser.AddDamage(boss.damage().value * 0.5);
  BossSkills::Recoil(boss);
}

void ChaserUpdateSystem::Fly(GameEntity& chaser) const {
  const float delta = engine::Time::Delta(), way = chaser.targetSpeed().value - chaser.speed().value;
  chaser.ReplaceSpeed(chaser.speed().value + std::clamp(way, -kSlowing * delta, kSlowing * delta));
  if (!chaser.hasEndTime()) return;
  const float speed = chaser.speed().value;
  const float turn = speed == kStraight ? 0 : 2 * delta / (speed - kStraight);
  chaser.ReplaceDirection(
      engine::TurnToward(chaser.direction().value, ToHero(*game.playerEntity(), chaser), turn, delta));
  if (chaser.endTime().value < state.time().value) chaser.RemoveEndTime();
}
