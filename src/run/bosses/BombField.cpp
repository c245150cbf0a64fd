/*
 * Lays rings of bombs, shows them filling up as a warning and then lets them strike together.
 * Start places the bombs and ties them to the skill, and Update finds them again through it. The
 * skill's count holds the current step, and after the blast the bombs are cleared before the skill
 * ends.
 */
#include "run/bosses/BombField.h"

#include "engine/core/Random.h"
#include "run/enemies/Hazards.h"
#include "run/enemies/Steps.h"
#include "run/world/Walls.h"

using engine::Random;
using engine::Vec3;
using M = GameMatcher;

namespace {

// Warning has to be 0, the count with which a boss begins a skill.
enum Step { Warning, Blast };
constexpr float kBlast = 0.1f;  // seconds that the explosion can hurt

// CAGE falls back to the hero when there is no cage, so the player entity must exist then.
Vec3 MiddleOf(BombsAround around, const GameEntity& boss, GameContext& game) {
  const auto cage = game.bossCageEntity();
  if (around == BombsAround::BOSS) return boss.position().value;
  return (cage && around == BombsAround::CAGE ? cage : game.playerEntity())->position().value;
}

// Nobody is beyond the walls of cage and arena.
bool CanHit(GameContext& game, Vec3 place) {
  const auto cage = WallUtils::Cage(game);
  // A place that is already inside comes back from MoveInside unchanged, so an exact comparison
  // will do.
  return (!cage || cage->Contains(engine::Vec2(place))) && WallUtils::MoveInside(game, place, 0) == place;
}

}  // namespace

EnemyBombsActivationSystem::EnemyBombsActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemyBombs), game(contexts.game) {}

void EnemyBombsActivationSystem::Start(GameEntity& skill, GameEntity& boss) {
  const BombsValues& values = BossSkills::ValuesOf(boss).bombs;
  const Vec3 centre = MiddleOf(values.around, boss, game);
  const bool isScattered = values.around == BombsAround::CAGE;
  for (const engine::IVec2 ring : values.rings) {
    const auto bombs = static_cast<float>(ring.x), radius = static_cast<float>(ring.y);
    // One turn for the whole ring keeps its bombs evenly spaced, while the gaps lie elsewhere each
    // time.
    const int turn = Random::Range(0, 360);
    for (int i = 0; i < ring.x; i++) {
      // 8 bombs lie 45 degrees apart.
      const float angle = static_cast<float>(turn) + 360.0f / bombs * static_cast<float>(i);
      // A scattered ring of radius 5 puts its bombs between 6 and 10 away, each at its own
      // distance.
      const float distance = isScattered ? radius * Random::Range(1.2f, 2.0f) : radius;
      const Vec3 place = centre + engine::RotateAround({0, distance, 0}, Vec3(0), angle);
      // Bombs beyond a wall are dropped, not moved, so a ring near a wall has fewer.
      if (!CanHit(game, place)) continue;
      GameEntity& bomb =
          BossSkills::Put(skill, boss, &IngameAssetRefs::enemyBombsPhysicsObjectRef, place, values.damage);
      bomb.isEnemyBombs(true);
      bomb.AddSize(values.size);
    }
  }
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemyBombsUpdateSystem::EnemyBombsUpdateSystem(Contexts& contexts) : BossSkillUpdate(contexts, M::EnemyBombs) {}

void EnemyBombsUpdateSystem::Update(GameEntity& skill, GameEntity& boss) {
  const float lasted = Steps::Lasted(skill), warning = BossSkills::ValuesOf(boss).bombs.warning;
  if (skill.count().value == Warning) {
    for (GameEntity* bomb : ThingsOf(skill)) {
      if (!bomb->hasVisual() || !bomb->hasCollider()) continue;  // a bomb gets its look and collider a moment later
      // With a warning of 2 seconds a bomb is a quarter full after 0.5.
      lasted <= warning ? Hazards::Fill(*bomb, Vec3(lasted / warning)) : Hazards::Strike(*bomb);
    }
    // Changing the step after the loop lets all bombs that are ready strike in the same frame.
    if (lasted > warning) Steps::Next(skill, Blast);
  } else if (skill.count().value == Blast && lasted > kBlast) {
    Clear(skill);
    BossSkills::End(skill, boss);
  }
}
