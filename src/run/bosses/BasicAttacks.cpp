#include "run/bosses/BasicAttacks.h"

#include "engine/core/Random.h"
#include "run/enemies/Shots.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kMinigunJitter = 0.45f, kShotgunJitter = 0.6f;
constexpr float kShotgunSpeed = 12.5f;  // it aims for shots of that speed
constexpr int kMostBouncers = 15;

Vec3 Aim(const GameEntity& boss, float speed) {
  return engine::Normalized(boss.direction().value + Shots::Lead(boss, speed));
}

}  // namespace

MinigunActivationSystem::MinigunActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Minigun) {}

void MinigunActivationSystem::Start(GameEntity&, GameEntity& boss) {
  const EnemyShot shot{.damage = boss.damage().value * 0.5, .size = 0.9f, .speed = {9, 9}, .mark = [](GameEntity& e) {
                         e.isMinigun(true);
                         e.isBossSkill(true);
                       }};
  Shots::Shoot(shot, boss.position().value, Shots::Jittered(Aim(boss, shot.speed.x), kMinigunJitter));
  BossSkills::Recoil(boss);
}

ShotgunActivationSystem::ShotgunActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Shotgun) {}

void ShotgunActivationSystem::Start(GameEntity&, GameEntity& boss) {
  const Vec3 aim = Aim(boss, kShotgunSpeed);
  EnemyShot shot{.damage = boss.damage().value / 3.5, .speed = {6, 10}, .mark = [](GameEntity& e) {
                   e.isShotgun(true);
                   e.isBossSkill(true);
                 }};
  for (int left = Random::Range(10, 14); left > 0; left--) {
    shot.size = Random::Range(0.85f, 1.2f);
    Shots::Shoot(shot, boss.position().value, Shots::Jittered(aim, kShotgunJitter));
  }
  BossSkills::Recoil(boss);
}

BouncerActivationSystem::BouncerActivationSystem(Contexts& contexts)
    : game(contexts.game),
      attacks(
          game.GetGroup(M::AllOf({M::Bouncer, M::BossBasicAttack, M::LinkedEntity, M::Active}).NoneOf({M::Destroyed}))),
      shots(game.GetGroup(M::AllOf({M::Bouncer, M::Projectile}).NoneOf({M::Destroyed}))) {}

void BouncerActivationSystem::Execute() {
  for (GameEntity* attack : attacks.All()) {
    attack->isActive(false);  // or he would go on while he is in the air
    const auto boss = GetEntityWithId(game, attack->linkedEntity().id);
    if (!boss) continue;
    const EnemyShot shot{.damage = boss->damage().value / 1.8,
                         .size = 1.25f,
                         .speed = {6, 8},
                         .body = &IngameAssetRefs::bouncerPhysicsObjectRef,
                         .mark = [](GameEntity& e) {
                           e.isBouncer(true);
                           e.isBossSkill(true);
                           e.isPermanent(true);
                         }};
    while (shots.Count() < kMostBouncers) Shots::Shoot(shot, boss->position().value, Shots::Jittered(Vec3(0), 1));
  }
}
