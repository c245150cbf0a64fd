#include "run/waves/Hordes.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/enemies/Placement.h"
#include "run/state/EnemyData.h"
#include "run/waves/Waves.h"
#include "run/world/Walls.h"

using engine::Random;
using engine::Vec3;

namespace {

constexpr float kTurn = 360, kTurnASecond = 137.5f;
constexpr int kTries = 20;

// Where the ring is open. It follows from the time at which the wave began: whoever continues the run finds it there.
// In a corridor one of its ends stays free.
float DirectionOfGap(Contexts& contexts) {
  const float way = std::fmod(contexts.gameState.stateEntity()->lastActiveTime().value * kTurnASecond, kTurn);
  if (!contexts.game.isWallSpawn() || contexts.game.isClosedWall()) return way;
  const float oneEnd = contexts.game.hasWallWidth() ? 90 : 0;
  return way < kTurn / 2 ? oneEnd : oneEnd + kTurn / 2;
}

// All of them stand on one ring, which closes: those that come later appear where the first ones are by then.
float RadiusOfRing(GameStateContext& state) {
  const auto& radius = state.spawnRadius();
  const float pace = state.waveEntity()->enemyData().value->baseMovementSpeed * Placement::kSpeed;
  const float seconds = state.time().value - state.stateEntity()->lastActiveTime().value;
  return std::max(radius.min, radius.max - pace * seconds);
}

Vec3 FindPlaceOnRing(Contexts& contexts, float gap) {
  const Vec3 hero = contexts.game.playerEntity()->position().value;
  const float radius = RadiusOfRing(contexts.gameState), open = DirectionOfGap(contexts);
  const auto isInGap = [&](Vec3 place) {
    const float way = glm::degrees(std::atan2(place.y - hero.y, place.x - hero.x));
    return std::abs(std::remainder(way - open, kTurn)) < gap / 2;
  };
  Vec3 place(0);
  for (int i = 0; i < kTries; i++) {  // a wall may send somebody into the gap
    const float way = glm::radians(Random::Range(0.0f, kTurn));
    place = hero + radius * Vec3(std::cos(way), std::sin(way), 0);
    if (contexts.game.isWallSpawn()) place = Wall::ReflectVectorInsideWall(contexts.game, place, radius);
    if (!isInGap(place)) break;
  }
  return place;
}

}  // namespace

int Hordes::ChooseKind(const ChapterWaveData& wave, int left) {
  const int all = std::accumulate(wave.enemyCount.begin(), wave.enemyCount.end(), 0);
  for (int i = 1; i < wave.enemies.Count(); i++) {
    const int count = wave.enemyCount[i];
    if (left * count / all != (left - 1) * count / all) return i;
  }
  return 0;
}

std::optional<Vec3> Hordes::FindPlace(Contexts& contexts) {
  const HordeData& horde = Waves::Current(contexts.gameState).hordeData;
  switch (horde.from) {
    case HordeWay::AROUND:
      return std::nullopt;
    case HordeWay::RING:
      return FindPlaceOnRing(contexts, horde.gap);
  }
  return std::nullopt;
}
