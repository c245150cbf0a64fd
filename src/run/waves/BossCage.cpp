#include "run/waves/BossCage.h"

#include <algorithm>

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kSize = 1.4f, kEnlarged = 1.7f;
constexpr Vec3 kFromHero(0.05f, 7, 0);
constexpr float kBodyRoom = 3.5f;             // between a boss's company and the cage's walls
constexpr float kFromBoss = 8, kToHero = 11;  // how far the company should be from the boss and the hero
constexpr int kTries = 100;

}  // namespace

float BossCage::GetSize(GameContext& game) { return game.hasTalentEnlarge() ? kEnlarged : kSize; }

Wall BossCage::Around(GameContext& game, float size) {
  const float half = Wall::kCage * size;
  const Vec3 middle = WallUtils::MoveInside(game, game.playerEntity()->position().value + kFromHero, half);
  return {half, half, Vec2(middle)};
}

// The arena can be smaller than a cage.
Vec3 BossCage::FindPlace(GameContext& game) {
  Wall room = WallUtils::Cage(game).value_or(Around(game, GetSize(game)));
  if (game.isWallSpawn() && game.hasWallWidth()) room.HalfWidth = std::min(room.HalfWidth, game.wallWidth().value);
  if (game.isWallSpawn() && game.hasWallHeight()) room.HalfHeight = std::min(room.HalfHeight, game.wallHeight().value);
  room.HalfWidth -= kBodyRoom, room.HalfHeight -= kBodyRoom;
  const Vec2 hero(game.playerEntity()->position().value);
  // A small arena may have no place that is far from both hero and boss: then the best of those tried.
  Vec2 best = room.Center;
  float farthest = 0;
  for (int i = 0; i < kTries && farthest < 1; i++) {
    const Vec2 place = WallUtils::PickRandomPointInWall(room);
    const float distance =
        std::min(glm::distance(place, hero) / kToHero, glm::distance(place, room.Center) / kFromBoss);
    if (distance > farthest) farthest = distance, best = place;
  }
  return {best, 0};
}
