#include "run/encounters/EncounterMap.h"

#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/core/Random.h"
#include "run/encounters/Places.h"
#include "run/pickups/Pickups.h"
#include "run/state/GameStateSaveData.h"
#include "run/world/Walls.h"

using engine::Random;
using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kNear = 60;    // squared distance to the hero
constexpr float kRoom = 6.5f;  // to each side of the place: guardians stand around a chest
constexpr int kNearest = 50, kFarthest = 150;

float Sign(float value) { return value >= 0 ? -1.0f : 1.0f; }  // points to the other half of the arena

}  // namespace

DropMapSystem::DropMapSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(
          M::AllOf({M::DistanceToPlayerSqr, M::Enemy, M::EnemyData, M::Destroyed}).NoneOf({M::Boss, M::Elite}))),
      game(contexts.game),
      state(contexts.gameState) {}

bool DropMapSystem::Filter(GameEntity& enemy) const {
  return enemy.isEnemy() && enemy.hasEnemyData() && enemy.gettingDestroyed() && enemy.hasDistanceToPlayerSqr() &&
         enemy.distanceToPlayerSqr().value < kNear;
}

void DropMapSystem::React(const std::vector<GameEntity*>& enemies) {
  if (!state.hasEncounterWave() || state.wave().value < state.encounterWave().value) return;
  const Vec3 from = enemies.front()->position().value;
  const Vec3 away = engine::Normalized(from - game.playerEntity()->position().value);
  GameEntity& map = *game.CreateEntity();
  Places::MakeMap(map);
  Pickups::Throw(map, from, from + away * Random::Range(2.0f, 3.0f));
  state.RemoveEncounterWave();
}

EventMapHitSystem::EventMapHitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::EventMap, M::Destroyed}))),
      game(contexts.game),
      state(contexts.gameState) {}

void EventMapHitSystem::React(const std::vector<GameEntity*>& maps) {
  if (!state.hasEncounterType()) return;
  for (GameEntity* map : maps) {
    map->isStopTracking(true);
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(WallUtils::MoveInside(game, ChoosePlace(), kRoom));
    auto& run = Saved<GameStateSaveData>();
    run.mapTaken = true;
    run.encounterTypeStr = Places::Make(place, state.encounterType().value);
  }
  SfxManager::PlayItemLoot(ItemLootType::Map, OnWhen::DEFAULT);
}

// The place lies far away: in a closed arena on the opposite side of the hero, in a corridor along it.
Vec3 EventMapHitSystem::ChoosePlace() const {
  const Vec3 hero = game.playerEntity()->position().value;
  if (game.isClosedWall()) {
    Wall field;
    field.HalfWidth = field.HalfHeight = 5;
    field.Center = Vec2(Sign(hero.x) * game.wallWidth().value, Sign(hero.y) * game.wallHeight().value) * 0.45f;
    return {WallUtils::PickRandomPointInWall(field), 0};
  }
  const float x = game.isWallSpawn() && game.hasWallWidth() ? 0 : Random::Range(-1.0f, 1.0f),
              y = game.isWallSpawn() && game.hasWallHeight() ? 0 : Random::Range(-1.0f, 1.0f);
  return hero + engine::Normalized(Vec3(x, y, 0)) * static_cast<float>(Random::Range(kNearest, kFarthest));
}
