/*
 * Sends all flocks of the skill at once and then waits until its time is over. The activation
 * system sets the boss's pace and winds it up; the update system uses the skill's count to tell
 * sending (0) from waiting (1). The flyers are entities of their own, which the end of the skill
 * doesn't touch here.
 */
#include "run/bosses/Swarm.h"

#include <limits>

#include "base/save/SaveLoadManager.h"
#include "player/config/GameSettings.h"
#include "run/enemies/Flocks.h"
#include "run/enemies/Steps.h"
#include "run/state/EnemyDataSO.h"

using engine::Vec3;
using M = GameMatcher;

EnemySwarmActivationSystem::EnemySwarmActivationSystem(Contexts& contexts)
    : BossSkillStart(contexts, M::EnemySkillSwarm) {}

void EnemySwarmActivationSystem::Start(GameEntity&, GameEntity& boss) {
  const SwarmValues& values = BossSkills::ValuesOf(boss).swarm;
  BossSkills::SetPace(boss, values.pace);
  BossSkills::WindUp(boss, values);
}

EnemySwarmUpdateSystem::EnemySwarmUpdateSystem(Contexts& contexts)
    : BossSkillUpdate(contexts, M::EnemySkillSwarm), game(contexts.game), state(contexts.gameState) {}

void EnemySwarmUpdateSystem::Update(GameEntity& swarm, GameEntity& boss) {
  const SwarmValues& values = BossSkills::ValuesOf(boss).swarm;
  if (swarm.count().value == 0) {
    for (int i = 0; i < values.flocks; i++) SendFlock(boss);
    Steps::Next(swarm, 1);
  } else if (Steps::Lasted(swarm) > values.seconds) {
    BossSkills::End(swarm, boss);
  }
}

void EnemySwarmUpdateSystem::SendFlock(const GameEntity& boss) const {
  const SwarmValues& values = BossSkills::ValuesOf(boss).swarm;
  const EnemyDataSO& kind = *state.swarmData().value;
  // The way is the reverse of the offset from the hero, so the flock passes through where he
  // stood. An offset of (0, 20, 0) gives the way (0, -1, 0).
  const Vec3 start = Flocks::OutOfSight(), way = -engine::Normalized(start);
  Flocks::Make(game.playerEntity()->position().value + start, [&](GameEntity& flyer, Vec3 place) {
    flyer.AddId(flyer.creationIndex());
    flyer.AddPosition(place);
    flyer.AddDirection(way);
    flyer.AddSpeed(values.speed);
    flyer.AddPrefab(kind.nameStr);
    flyer.AddPhysicsPrefab(SaveLoadManager::Refs().ingameAssetRefs.swarmBossPhysicsObjectRef);
    flyer.AddRadius(kind.radius);
    flyer.AddMass(kind.mass);
    // The largest float as health makes a flyer practically impossible to kill, and the zero
    // knockback below fits that.
    flyer.AddHealth(std::numeric_limits<float>::max());
    flyer.AddDamage(boss.damage().value * values.damage);
    flyer.AddKnockbackInfo(0, 0);
  });
}
