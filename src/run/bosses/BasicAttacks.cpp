/*
 * Turns an active basic attack into shots in the world. Minigun and shotgun take their numbers
 * from the boss's values, describe an EnemyShot, send it along a jittered aim and end with a
 * recoil. The bouncer system works differently: it tops up a common stock of flying shots and has
 * no aim.
 */
#include "run/bosses/BasicAttacks.h"

#include "engine/core/Random.h"
#include "run/enemies/Shots.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

Vec3 Aim(const GameEntity& boss, float speed) {
  // The lead depends on the speed, so this should be the speed at which the shot flies. Only the
  // direction is left after normalizing.
  return engine::Normalized(boss.direction().value + Shots::Lead(boss, speed));
}

}  // namespace

MinigunActivationSystem::MinigunActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Minigun) {}

void MinigunActivationSystem::Start(GameEntity&, GameEntity& boss) {
  const MinigunValues& values = BossSkills::ValuesOf(boss).minigun;
  // A shot's speed is a range; the same number twice leaves no spread.
  const EnemyShot shot{.damage = boss.damage().value * values.damage,
                       .size = values.size,
                       .speed = {values.speed, values.speed},
                       .mark = [](GameEntity& e) {
                         e.isMinigun(true);
                         e.isBossSkill(true);
                       }};
  Shots::Shoot(shot, boss.position().value, Shots::Jittered(Aim(boss, values.speed), values.jitter));
  BossSkills::Recoil(boss);
}

ShotgunActivationSystem::ShotgunActivationSystem(Contexts& contexts) : BossSkillStart(contexts, M::Shotgun) {}

void ShotgunActivationSystem::Start(GameEntity&, GameEntity& boss) {
  const ShotgunValues& values = BossSkills::ValuesOf(boss).shotgun;
  // The shots differ in speed, so a single speed from the values serves for aiming, and all shots
  // of a salvo share this aim before their jitter.
  const Vec3 aim = Aim(boss, values.aimedSpeed);
  EnemyShot shot{.damage = boss.damage().value * values.damage,
                 .speed = values.speed,
                 .seconds = values.lifetime,
                 .mark = [](GameEntity& e) {
                   e.isShotgun(true);
                   e.isBossSkill(true);
                 }};
  // The + 1 lets the larger number come up too.
  for (int left = Random::Range(values.shots.x, values.shots.y + 1); left > 0; left--) {
    shot.size = Random::Range(values.size.x, values.size.y);
    Shots::Shoot(shot, boss.position().value, Shots::Jittered(aim, values.jitter));
  }
  BossSkills::Recoil(boss);
}

// Attacks and flying shots both carry Bouncer, so BossBasicAttack and Projectile keep the two
// groups apart. Destroyed shots drop out of the count, which makes room for new ones.
BouncerActivationSystem::BouncerActivationSystem(Contexts& contexts)
    : game(contexts.game),
      attacks(
          game.GetGroup(M::AllOf({M::Bouncer, M::BossBasicAttack, M::LinkedEntity, M::Active}).NoneOf({M::Destroyed}))),
      shots(game.GetGroup(M::AllOf({M::Bouncer, M::Projectile}).NoneOf({M::Destroyed}))) {}

void BouncerActivationSystem::Execute() {
  const auto hero = game.playerEntity();
  // Bouncers that the hero throws back aren't replaced meanwhile: a new set would hit the boss each frame.
  const bool isThrownBack = hero && hero->isCounterspelling();
  for (GameEntity* attack : attacks.All()) {
    attack->isActive(false);  // a bouncer that is due now must not start later, while the boss is in the air
    if (isThrownBack) continue;
    const auto boss = GetEntityWithId(game, attack->linkedEntity().id);
    if (!boss) continue;
    const BouncerValues& values = BossSkills::ValuesOf(*boss).bouncer;
    const EnemyShot shot{.damage = boss->damage().value * values.damage,
                         .size = values.size,
                         .speed = values.speed,
                         .bounces = true,
                         .mark = &BossSkills::MarkShot};
    while (shots.Count() < values.shots) Shots::Shoot(shot, boss->position().value, Shots::Jittered(Vec3(0), 1));
  }
}
