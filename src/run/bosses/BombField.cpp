#include "run/bosses/BombField.h"

#include "engine/core/Random.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Steps.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kPace = 0.01f;
enum Step { Warning, Blast };
constexpr float kWarning = 2.5f, kBlast = 0.1f;  // seconds
constexpr float kSize = 3;

struct Ring {
  int bombs;
  float radius;  // at least a little more, at most twice
};
constexpr Ring kRings[] = {{4, 4}, {8, 10}, {12, 16}, {16, 22}};

}  // namespace

EnemyBombsActivationSystem::EnemyBombsActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyBombs), game(contexts.game) {}

void EnemyBombsActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const auto cage = game.bossCageEntity();
  const Vec3 centre = (cage ? cage : game.playerEntity())->position().value;
  for (const Ring& ring : kRings) {
    const int turn = Random::Range(0, 360);
    for (int i = 0; i < ring.bombs; i++) {
      const float angle = static_cast<float>(turn) + 360.0f / static_cast<float>(ring.bombs) * static_cast<float>(i);
      const Vec3 way = engine::RotateAround({0, ring.radius * Random::Range(1.2f, 2.0f), 0}, Vec3(0), angle);
      GameEntity& bomb = Hazards::Put(skill.name().value, &IngameAssetRefs::enemyBombsPhysicsObjectRef, centre + way,
                                      boss.damage().value * 2.5);
      bomb.isEnemyBombs(true);
      bomb.isBossSkill(true);
      bomb.AddSize(kSize);
    }
  }
  BossSkills::SetPace(boss, kPace);
  BossSkills::WindUp(boss);
}

EnemyBombsUpdateSystem::EnemyBombsUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemyBombs),
      bombs(contexts.game.GetGroup(
          M::AllOf({M::BossSkill, M::Projectile, M::EnemyBombs, M::Visual, M::Rigidbody}).NoneOf({M::Destroyed}))) {}

void EnemyBombsUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  if (skill.count().value == Warning && Steps::Lasted(skill) > kWarning) {
    for (GameEntity* bomb : bombs.All()) Hazards::Strike(*bomb);
    Steps::Next(skill, Blast);
  } else if (skill.count().value == Blast && Steps::Lasted(skill) > kBlast) {
    for (GameEntity* bomb : bombs.All()) bomb->gettingDestroyed(true);
    BossSkills::End(skill, boss);
  }
}

void EnemyBombsUpdateSystem::BossIsGone(GameEntity&) {
  for (GameEntity* bomb : bombs.All()) bomb->gettingDestroyed(true);
}
