/*
 * Shoots volleys at a fixed gap for two skills, and splits shots that end at the cage. Volleys
 * holds the shared timing, while its subclasses supply the values and the shots; the activation
 * systems only set the boss's pace. Whole shots carry the boss's values with them, and
 * SplitProjectileSystem reads these when a shot is destroyed while it may still split, and
 * replaces it with a fan of smaller ones.
 */
#include "run/bosses/Volleys.h"

#include "engine/core/Time.h"
#include "run/enemies/Shots.h"
#include "run/enemies/Steps.h"
#include "run/state/EnemyData.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr const char* kSplitting = "EnemySplittingProjectile";

void MarkSplitting(GameEntity& shot) {
  shot.isEnemySplittingProjectiles(true);
  shot.isBossSkill(true);
  shot.AddLastActiveTime(Contexts::sharedInstance().gameState.time().value);
}

// Whole shots and their pieces are both made here, so they share look, body and mark. They differ
// in that only a whole shot is given canSplit afterwards; a piece therefore bounces off the cage
// instead of ending there.
EnemyShot SplittingShot(double damage, float size, float speed) {
  return {.damage = damage,
          .size = size,
          .speed = {speed, speed},
          .look = kSplitting,
          .body = &IngameAssetRefs::enemySplittingProjectilePhysicsObjectRef,
          .mark = &MarkSplitting};
}

}  // namespace

void Volleys::Update(GameEntity& skill, GameEntity& boss) {
  const VolleyValues& values = Choose(BossSkills::ValuesOf(boss));
  const int fired = skill.count().value;
  // The count holds the volleys fired so far. The skill ends in the update after the last volley,
  // or in the first one if there are no volleys.
  if (fired >= values.volleys) return BossSkills::End(skill, boss);
  const float left = values.gap - Steps::Lasted(skill);
  // True only in the frame in which the time left drops to kWindUp, so the boss winds up once for
  // each volley. If the gap is shorter than kWindUp by a frame or more, there is no wind-up.
  if (left <= BossSkills::kWindUp && left + engine::Time::Delta() > BossSkills::kWindUp)
    BossSkills::WindUp(boss, values);
  // The step that follows restarts the clock, so the first volley also waits for a full gap.
  if (left >= 0) return;
  Fire(skill, boss);
  Steps::Next(skill, fired + 1);
}

// ---- Rings

EnemyCircularProjectilesActivationSystem::EnemyCircularProjectilesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyCircularProjectiles) {}

void EnemyCircularProjectilesActivationSystem::Start(GameEntity&, GameEntity& boss) {
  BossSkills::SetPace(boss, BossSkills::ValuesOf(boss).circularProjectiles.pace);
}

EnemyCircularProjectilesUpdateSystem::EnemyCircularProjectilesUpdateSystem(Contexts& contexts)
    : Volleys(contexts, M::EnemyCircularProjectiles) {}

void EnemyCircularProjectilesUpdateSystem::Fire(const GameEntity&, const GameEntity& boss) {
  BossSkills::ThrowRing(boss, BossSkills::ValuesOf(boss).circularProjectiles.ring, [](GameEntity& shot) {
    BossSkills::MarkShot(shot);
    shot.isEnemyCircularProjectiles(true);
  });
}

// ---- Shots that split

EnemySplittingProjectilesActivationSystem::EnemySplittingProjectilesActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemySplittingProjectiles) {}

void EnemySplittingProjectilesActivationSystem::Start(GameEntity&, GameEntity& boss) {
  BossSkills::SetPace(boss, BossSkills::ValuesOf(boss).splittingProjectiles.pace);
}

EnemySplittingProjectilesUpdateSystem::EnemySplittingProjectilesUpdateSystem(Contexts& contexts)
    : Volleys(contexts, M::EnemySplittingProjectiles) {}

void EnemySplittingProjectilesUpdateSystem::Fire(const GameEntity& skill, const GameEntity& boss) {
  const SplittingProjectilesValues& values = BossSkills::ValuesOf(boss).splittingProjectiles;
  const EnemyShot shot = SplittingShot(boss.damage().value * values.damage, values.size, values.speed);
  for (int i = 0; i < values.shots; i++) {
    // Each shot gets its own random way and starts one shot size from the boss's position along
    // it.
    const Vec3 way = Shots::Jittered(Vec3(0), 1);
    GameEntity& e = Shots::Shoot(shot, boss.position().value + way * shot.size, way);
    e.canSplit(true);
    // SplitProjectileSystem accepts only shots that have a name and the parent's data, so without
    // these two a shot would end without pieces.
    e.AddName(skill.name().value);
    e.AddParentEnemyData(boss.enemyData().value);  // the shot splits by these values, even when the boss is gone
  }
}

// A shot that ends at the wall splits; the wall has turned its direction back into the cage already.
SplitProjectileSystem::SplitProjectileSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Split, M::Destroyed}))) {}

bool SplitProjectileSystem::Filter(GameEntity& shot) const {
  return shot.hasSize() && shot.hasName() && shot.hasPosition() && shot.hasSpeed() && shot.hasDamage() &&
         shot.hasParentEnemyData();
}

void SplitProjectileSystem::React(const std::vector<GameEntity*>& ended) {
  for (const GameEntity* whole : ended) {
    const SplittingProjectilesValues& values =
        BossSkills::ValuesOf(*whole->parentEnemyData().value).splittingProjectiles;
    // The pieces share the damage of the whole: 30 split into 3 pieces gives 10 each. Their size
    // is a fraction of the whole's size, and their speed is the same.
    EnemyShot piece = SplittingShot(whole->damage().value / values.pieces, whole->size().value * values.pieceSize,
                                    whole->speed().value);
    piece.seconds = values.pieceSeconds;
    // Centres the fan on the whole shot's direction. With an angle of 20, three pieces turn by
    // -20, 0 and 20, and four by -30, -10, 10 and 30.
    const float first = -values.angle * static_cast<float>(values.pieces - 1) / 2;
    for (int i = 0; i < values.pieces; i++) {
      const float turn = first + values.angle * static_cast<float>(i);
      const Vec3 way = engine::Normalized(engine::RotateAround(whole->direction().value, Vec3(0), turn));
      Shots::Shoot(piece, whole->position().value + way * piece.size, way);
    }
  }
}
