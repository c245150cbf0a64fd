#include "run/waves/SwarmSystems.h"

#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/enemies/Flocks.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/Waves.h"

using engine::Random;
using engine::Vec3;
using S = GameStateMatcher;

namespace {

struct Swarm {
  int upTo;  // a roll of 1 to 100 up to this one chooses the row
  int flocks;
  float pause;  // seconds between flocks
};
constexpr Swarm kSwarms[] = {{31, 2, 3}, {70, 4, 2}, {90, 7, 1.5f}, {100, 10, 1}};

constexpr float kXp = 0.5f, kInsideWalls = 0.8f;

}  // namespace

SwarmInitSystem::SwarmInitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.gameState.CreateCollector(S::Wave)),
      state(contexts.gameState),
      planned(state.GetGroup(S::SwarmSpawnWave.NoneOf({S::Destroyed}))) {}

void SwarmInitSystem::React(const std::vector<GameStateEntity*>& waves) {
  if (*Waves::areHeld) return;
  for (GameStateEntity* plan : planned.All()) {
    if (plan->swarmSpawnWave().value != waves.front()->wave().value) continue;
    Begin();
    plan->gettingDestroyed(true);
  }
}

void SwarmInitSystem::Begin() const {
  const int roll = Random::Range(1, 101);
  const Swarm* kind = kSwarms;
  while (roll > kind->upTo) kind++;
  GameStateEntity& swarm = *state.CreateEntity();
  swarm.isSwarm(true);
  swarm.isEvent(true);
  swarm.AddLastActiveTime(state.time().value);
  swarm.AddCount(kind->flocks);
  swarm.AddCooldown(kind->pause);
}

SwarmSpawnSystem::SwarmSpawnSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      swarms(state.GetGroup(S::AllOf({S::Cooldown, S::Event, S::Swarm, S::Count, S::LastActiveTime}))) {}

void SwarmSpawnSystem::Execute() {
  for (GameStateEntity* swarm : swarms.All()) {
    const float due = swarm->lastActiveTime().value + swarm->cooldown().value;
    if (due > state.time().value) continue;
    swarm->ReplaceLastActiveTime(due);
    SendFlock();
    if (swarm->count().value == 1) {
      swarm->gettingDestroyed(true);
    } else {
      swarm->ReplaceCount(swarm->count().value - 1);
    }
  }
}

void SwarmSpawnSystem::SendFlock() const {
  const std::shared_ptr<EnemyData> kind = state.swarmData().value->GetData();
  const GameStateEntity& wave = *state.waveEntity();
  const double part = Waves::PartOfOne(Waves::Current(state));
  Flocks::Make(ChooseCentre(), [&](GameEntity& enemy, Vec3 place) {
    enemy.isSavable(true);
    enemy.AddInitialPosition(place);
    enemy.AddHealthMultiplier(wave.healthMultiplier().value);
    enemy.AddDamageMultiplier(part * wave.damageMultiplier().value);
    enemy.AddXpAmount(kXp);
    enemy.AddEnemyChapterIndex(0);
    enemy.AddEnemyData(kind);
  });
}

// Flocks begin out of sight. Walls leave no room for that: then they begin anywhere inside, or just off the screen.
Vec3 SwarmSpawnSystem::ChooseCentre() const {
  const Vec3 hero = game.playerEntity()->position().value, away = Flocks::OutOfSight();
  if (!game.isWallSpawn()) return hero + away;
  const auto& screen = state.screenBounds();
  const auto choose = [](bool hasWall, float half, float at, float edge) {
    if (hasWall) return Random::Range(-kInsideWalls * half, kInsideWalls * half);
    return Random::Range(0, 2) == 0 ? at + edge : at - edge;
  };
  const float y =
      choose(game.hasWallHeight(), game.hasWallHeight() ? game.wallHeight().value : 0, hero.y, screen.yBound);
  const float x = choose(game.hasWallWidth(), game.hasWallWidth() ? game.wallWidth().value : 0, hero.x, screen.xBound);
  return {x, y, 0};
}
