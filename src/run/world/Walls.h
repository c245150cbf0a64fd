#pragma once
#include <optional>
#include <vector>

#include "engine/core/Math.h"
#include "engine/data/Enum.h"

class GameContext;
struct StageData;
struct WallInfo;

// A rectangle on the ground: an arena, a field of the grid, a place where something may appear.
class Wall {
 public:
  MEMBER_ENUM(Side, UP, RIGHT, DOWN, LEFT);
  static constexpr float kCage = 15;  // half the width of a boss's cage of size 1

  float HalfWidth = 0, HalfHeight = 0;
  engine::Vec2 Center{0};

  float xMin() const { return Center.x - HalfWidth; }
  float xMax() const { return Center.x + HalfWidth; }
  float yMin() const { return Center.y - HalfHeight; }
  float yMax() const { return Center.y + HalfHeight; }
  engine::Vec2 Min() const { return {xMin(), yMin()}; }
  engine::Vec2 Max() const { return {xMax(), yMax()}; }
  engine::Vec2 TopLeft() const { return {xMin(), yMax()}; }
  engine::Vec2 TopRight() const { return Max(); }
  engine::Vec2 BottomRight() const { return {xMax(), yMin()}; }
  engine::Vec2 BottomLeft() const { return Min(); }

  // A point on the edge is outside.
  bool Contains(engine::Vec2 point) const { return ContainsHorizontal(point.x) && ContainsVertical(point.y); }
  bool Contains(const Wall& wall) const { return Contains(wall.Min()) && Contains(wall.Max()); }
  bool ContainsVertical(float y) const { return yMin() < y && y < yMax(); }
  bool ContainsHorizontal(float x) const { return xMin() < x && x < xMax(); }

  Wall Union(const Wall& wall) const;  // what lies in both rectangles; half sizes are negative if nothing does
  float GetSideLength(Side side) const;
  engine::Vec2 GetRandomPointOnSide(Side side) const;
  engine::Vec2 GetRandomPointOnWallSide() const;  // a random point on the edge

  // Where an enemy can appear in the arena if `pos` may be outside: in a corridor `spawnRadius` ahead of the hero or
  // behind him, in a closed arena in front of the wall or on his other side, whichever is farther from him.
  static engine::Vec3 ReflectVectorInsideWall(GameContext& game, engine::Vec3 pos, float spawnRadius);
};

namespace WallUtils {

// The arena of the present run, from its stage's file or from remote settings. Null on open ground.
const WallInfo* ArenaOf(const StageData& stage);

Wall PutWallInsideWall(const Wall& wall, const Wall& insideWall, engine::Vec2 offsetVector = engine::Vec2(0));
engine::Vec2 PickRandomPointInWall(const Wall& wall);
std::optional<Wall> Cage(GameContext& game);  // the cage around a boss and the hero, while they fight
// Moves a square with that middle and half size into the arena. One that is too wide for it lies in the arena's middle.
engine::Vec3 MoveInside(GameContext& game, engine::Vec3 middle, float half);

}  // namespace WallUtils

// Where to put the pieces that make up a side of a closed arena.
class ClosedWallSpawner {
 public:
  explicit ClosedWallSpawner(float wallSize) : wallSize(wallSize) {}
  std::vector<engine::Vec2> GetSpawnPositions(float length, engine::Vec2 startPos, engine::Vec2 dir) const;

 private:
  const float wallSize;
};
