#include "run/world/Walls.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "player/config/StageData.h"
#include "player/progress/StageProgressData.h"
#include "run/state/RunKind.h"

using engine::Random;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kUsedPart = 0.8f;  // of a corridor's width: where enemies appear
constexpr float kBodyRoom = 2;     // units between an enemy and the wall

// How far to move something along one axis so that it lies between `low` and `high`.
float WayInside(float low, float high, float placeLow, float placeHigh) {
  return placeLow < low ? low - placeLow : placeHigh > high ? high - placeHigh : 0;
}

// An enemy that would appear beyond a wall appears before it, or on the hero's other side if that is farther from him.
float Mirrored(float place, float hero, float half) {
  const float most = std::max(0.0f, half - kBodyRoom);
  const float here = std::clamp(place, -most, most), there = std::clamp(2 * hero - place, -most, most);
  const bool isInside = -half < place && place < half;
  return isInside || std::abs(here - hero) >= std::abs(there - hero) ? here : there;
}

}  // namespace

Wall Wall::Union(const Wall& wall) const {
  const Vec2 low = glm::max(Min(), wall.Min()), high = glm::min(Max(), wall.Max());
  return {(high.x - low.x) / 2, (high.y - low.y) / 2, (low + high) / 2.0f};
}

float Wall::GetSideLength(Side side) const {
  switch (side) {
    case Side::UP:
    case Side::DOWN:
      return 2 * HalfWidth;
    case Side::RIGHT:
    case Side::LEFT:
      return 2 * HalfHeight;
  }
  throw std::out_of_range("side");
}

Vec2 Wall::GetRandomPointOnSide(Side side) const {
  const float way = Random::Range(0.0f, GetSideLength(side));
  switch (side) {
    case Side::UP:
      return {xMin() + way, yMax()};
    case Side::RIGHT:
      return {xMax(), yMax() - way};
    case Side::DOWN:
      return {xMax() - way, yMin()};
    default:
      return {xMin(), yMin() + way};
  }
}

Vec2 Wall::GetRandomPointOnWallSide() const {
  const float all = 4 * (HalfWidth + HalfHeight);
  float left = Random::Value();
  for (const Side side : {Side::UP, Side::RIGHT, Side::DOWN, Side::LEFT}) {
    left -= GetSideLength(side) / all;
    if (left <= 0) return GetRandomPointOnSide(side);
  }
  return GetRandomPointOnSide(Side::UP);
}

Vec3 Wall::ReflectVectorInsideWall(GameContext& game, Vec3 pos, float spawnRadius) {
  const Vec3 hero = game.playerEntity()->position().value;
  if (game.isClosedWall()) {
    return {Mirrored(pos.x, hero.x, game.wallWidth().value), Mirrored(pos.y, hero.y, game.wallHeight().value), pos.z};
  }
  const float way = static_cast<float>(2 * Random::Range(0, 2) - 1) * spawnRadius;
  const float half = kUsedPart * (game.hasWallWidth() ? game.wallWidth().value : game.wallHeight().value);
  const float across = Random::Range(-half, half);
  return game.hasWallWidth() ? Vec3(across, hero.y + way, 0) : Vec3(hero.x + way, across, 0);
}

const WallInfo* WallUtils::ArenaOf(const StageData& stage) {
  const RunKind& run = RunKind::Current();
  if (run.IsBossRush()) return nullptr;  // a boss rush has a cage instead
  if (stage.arena) return stage.arena.get();
  return Saved<StageProgressData>().HasWall(run.stage) ? SaveLoadManager::remoteWallConfigData().GetWallInfo(run.stage)
                                                       : nullptr;
}

std::optional<Wall> WallUtils::Cage(GameContext& game) {
  const auto cage = game.bossCageEntity();
  if (!cage || !cage->hasPosition()) return std::nullopt;
  const float half = Wall::kCage * cage->size().value;
  return Wall{half, half, Vec2(cage->position().value)};
}

Vec3 WallUtils::MoveInside(GameContext& game, Vec3 middle, float half) {
  const auto moved = [half](float place, float arena) {
    return arena < half ? 0 : std::clamp(place, half - arena, arena - half);
  };
  if (game.isWallSpawn() && game.hasWallWidth()) middle.x = moved(middle.x, game.wallWidth().value);
  if (game.isWallSpawn() && game.hasWallHeight()) middle.y = moved(middle.y, game.wallHeight().value);
  return middle;
}

Wall WallUtils::PutWallInsideWall(const Wall& wall, const Wall& insideWall, Vec2 offsetVector) {
  if (wall.Contains(insideWall)) return insideWall;
  const Vec2 low = wall.Min() + offsetVector, high = wall.Max() - offsetVector;
  Wall moved = insideWall;
  moved.Center += Vec2(WayInside(low.x, high.x, insideWall.xMin(), insideWall.xMax()),
                       WayInside(low.y, high.y, insideWall.yMin(), insideWall.yMax()));
  return moved;
}

Vec2 WallUtils::PickRandomPointInWall(const Wall& wall) {
  const float x = Random::Range(wall.xMin(), wall.xMax());
  return {x, Random::Range(wall.yMin(), wall.yMax())};
}

std::vector<Vec2> ClosedWallSpawner::GetSpawnPositions(float length, Vec2 startPos, Vec2 dir) const {
  std::vector<Vec2> places(static_cast<size_t>(std::max(0, engine::FloorToInt(length / wallSize))));
  for (size_t i = 0; i < places.size(); i++) places[i] = startPos + static_cast<float>(i) * wallSize * dir;
  return places;
}
