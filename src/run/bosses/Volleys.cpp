#include "run/bosses/Volleys.h"

#include "engine/core/Time.h"
#include "run/enemies/Shots.h"
#include "run/enemies/Steps.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr const char* kSplitting = "EnemySplittingProjectile";

void MarkSplitting(GameEntity& shot) {
  shot.isEnemySplittingProjectiles(true);
  shot.isBossSkill(true);
  shot.AddLastActiveTime(Contexts::sharedInstance().gameState.time().value);
}

EnemyShot SplittingShot(double damage, float size, float speed) {
  return {.damage = damage,
          .size = size,
          .speed = {speed, speed},
          .look = kSplitting,
          .body = &IngameAssetRefs::enemySplittingProjectilePhysicsObjectRef,
          .mark = &MarkSplitting};
}

}  // namespace

Volleys::Volleys(Contexts& contexts, ecs::Component<GameEntity> skill, int number, float seconds)
    : BossSkillUpdate(contexts, skill), number(number), seconds(seconds) {}

void Volleys::Update(GameEntity& skill, GameEntity& boss) {
  const int fired = skill.count().value;
  if (fired == number) return BossSkills::End(skill, boss);
  const float left = seconds - Steps::Lasted(skill);
  if (left <= BossSkills::kWindUp && left + engine::Time::Delta() > BossSkills::kWindUp) BossSkills::WindUp(boss);
  if (left >= 0) return;
  Fire(skill, boss);
  Steps::Next(skill, fired + 1);
}

// ---- Rings

EnemyCircularProjectilesActivationSystem::EnemyCircularProjectilesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyCircularProjectiles) {}

void EnemyCircularProjectilesActivationSystem::Start(GameEntity&, GameEntity& boss) {
  BossSkills::SetPace(boss, 0.01f);
}

EnemyCircularProjectilesUpdateSystem::EnemyCircularProjectilesUpdateSystem(Contexts& contexts)
    : Volleys(contexts, M::EnemyCircularProjectiles, 6, 0.5f) {}

void EnemyCircularProjectilesUpdateSystem::Fire(const GameEntity& skill, const GameEntity& boss) {
  const float anger = boss.enrageMultiplier().value;
  const EnemyShot shot{.damage = boss.damage().value,
                       .speed = engine::Vec2(6, 6.5f) * anger,
                       .look = skill.name().value,
                       .mark = [](GameEntity& e) {
                         e.isEnemyCircularProjectiles(true);
                         e.isBossSkill(true);
                       }};
  Shots::ShootRing(shot, boss.position().value, 8 * anger);
}

// ---- Splitting ones

EnemySplittingProjectilesActivationSystem::EnemySplittingProjectilesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemySplittingProjectiles) {}

void EnemySplittingProjectilesActivationSystem::Start(GameEntity&, GameEntity& boss) {
  BossSkills::SetPace(boss, 0.008f);
}

EnemySplittingProjectilesUpdateSystem::EnemySplittingProjectilesUpdateSystem(Contexts& contexts)
    : Volleys(contexts, M::EnemySplittingProjectiles, 4, 2) {}

void EnemySplittingProjectilesUpdateSystem::Fire(const GameEntity& skill, const GameEntity& boss) {
  const EnemyShot shot = SplittingShot(boss.damage().value * 0.6, 1.2f, 14);
  for (int i = 0; i < 3; i++) {
    const Vec3 way = Shots::Jittered(Vec3(0), 1);
    GameEntity& e = Shots::Shoot(shot, boss.position().value + way * shot.size, way);
    e.canSplit(true);
    e.AddName(skill.name().value);
  }
}

// The wall has turned its way back into the cage already.
SplitProjectileSystem::SplitProjectileSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Split, M::Destroyed}))) {}

bool SplitProjectileSystem::Filter(GameEntity& shot) const {
  return shot.hasSize() && shot.hasName() && shot.hasPosition() && shot.hasSpeed() && shot.hasDamage();
}

void SplitProjectileSystem::React(const std::vector<GameEntity*>& ended) {
  for (const GameEntity* whole : ended) {
    const EnemyShot piece = SplittingShot(whole->damage().value / 3, whole->size().value * 0.8f, whole->speed().value);
    for (const float turn : {-72.0f, 0.0f, 72.0f}) {
      const Vec3 way = engine::Normalized(engine::RotateAround(whole->direction().value, Vec3(0), turn));
      Shots::Shoot(piece, whole->position().value + way * piece.size, way).AddDuration(4);
    }
  }
}
