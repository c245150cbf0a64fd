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

// A random direction that stays the same when the run is continued: it follows from the time at which the wave began.
float AnyDirection(Contexts& contexts) {
  return std::fmod(contexts.gameState.stateEntity()->lastActiveTime().value * kTurnASecond, kTurn);
}

bool IsCorridor(GameContext& game) { return game.isWallSpawn() && !game.isClosedWall(); }
bool LiesAcross(GameContext& game) { return game.isWallSpawn() && !game.hasWallWidth(); }

// The side on which a ring of enemies is open. In a corridor it is one of the two ends.
float DirectionOfGap(Contexts& contexts) {
  const float way = AnyDirection(contexts);
  if (!IsCorridor(contexts.game)) return way;
  const float oneEnd = LiesAcross(contexts.game) ? 0 : 90;
  return way < kTurn / 2 ? oneEnd : oneEnd + kTurn / 2;
}

// A horde stands on one ring, which closes in: later enemies appear where the first ones are by then.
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
  for (int i = 0; i < kTries; i++) {  // a wall may have moved the place into the gap
    const float way = glm::radians(Random::Range(0.0f, kTurn));
    place = hero + radius * Vec3(std::cos(way), std::sin(way), 0);
    if (contexts.game.isWallSpawn()) place = Wall::ReflectVectorInsideWall(contexts.game, place, radius);
    if (!isInGap(place)) break;
  }
  return place;
}

// Enemies come from two opposite sides, and nobody from between them: in an arena from its far ends.
Vec3 FindPlaceOfFront(Contexts& contexts, float width) {
  GameContext& game = contexts.game;
  const float turn = !game.isWallSpawn() ? AnyDirection(contexts) : LiesAcross(game) ? 0 : 90;
  const Vec3 ahead = engine::RotateAround(Vec3(1, 0, 0), Vec3(0), turn), aside(-ahead.y, ahead.x, 0);
  const auto& radius = contexts.gameState.spawnRadius();
  const float side = static_cast<float>(2 * Random::Range(0, 2) - 1);
  const Vec3 place = game.playerEntity()->position().value + ahead * side * Random::Range(radius.min, radius.max) +
                     aside * (width * (Random::Value() - 0.5f));
  return game.isWallSpawn() ? Wall::ReflectVectorInsideWall(contexts.game, place, radius.min) : place;
}

// The end from which a row comes: each in turn, but never out of a wall right in front of the hero.
float EndOfRow(GameContext& game, int row) {
  constexpr float kNear = 12;
  const float end = row % 2 == 0 ? 1 : -1;
  if (!game.isClosedWall()) return end;
  const float hero = game.playerEntity()->position().value.y;
  return std::abs(end * game.wallHeight().value - hero) < kNear ? -end : end;
}

// How far from the row's middle an enemy stands, for `part` of the way along the row. The gaps differ from row to row.
float PlaceInRow(float width, float gap, float part, float turn) {
  constexpr float kParts = 4;
  const float gaps = std::clamp(std::floor(part * kParts + 0.4f * std::sin(turn)), 0.0f, kParts - 1);
  return part * (width - gap * (kParts - 1)) + gaps * gap - width / 2;
}

// Each burst is a row with three gaps that marches straight on: up or down the screen, or from the ends of a corridor
// that lies across it.
void JoinRow(Contexts& contexts, GameEntity& enemy, const HordeData& horde, int number) {
  constexpr float kRoom = 1.35f;  // the width that each enemy of a row takes
  GameContext& game = contexts.game;
  const bool liesAcross = LiesAcross(game);
  float width = horde.width;
  if (game.isWallSpawn()) {
    width = std::min(width, 2 * ((liesAcross ? game.wallHeight().value : game.wallWidth().value) - 1));
  }
  const int row = number / horde.burst, place = number % horde.burst;
  const int columns = std::max(4, static_cast<int>((width - 3 * horde.gap) / kRoom));
  const float part = (static_cast<float>(place % columns) + 0.5f) / static_cast<float>(columns);
  const float aside = PlaceInRow(width, horde.gap, part, AnyDirection(contexts) + 2 * static_cast<float>(row));
  const float end = EndOfRow(game, row),
              ahead = end * (contexts.gameState.spawnRadius().min + kRoom * static_cast<float>(place / columns));
  const Vec3 hero = game.playerEntity()->position().value, middle = game.isWallSpawn() ? Vec3(0) : hero;
  Vec3 start = liesAcross ? Vec3(hero.x + ahead, middle.y + aside, 0) : Vec3(middle.x + aside, hero.y + ahead, 0);
  if (game.isClosedWall()) start.y = std::clamp(start.y, 1 - game.wallHeight().value, game.wallHeight().value - 1);
  enemy.AddInitialPosition(start);
  enemy.AddLoadDirection(liesAcross ? Vec3(-end, 0, 0) : Vec3(0, -end, 0));
  enemy.isIgnoreDirection(true);  // RowSystem ends it once the enemy has passed the hero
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

bool Hordes::MayCome(Contexts& contexts, int number) {
  const HordeData& horde = Waves::Current(contexts.gameState).hordeData;
  if (horde.burst == 0) return true;
  const float seconds = contexts.gameState.time().value - contexts.gameState.stateEntity()->lastActiveTime().value;
  return number < horde.burst * (1 + static_cast<int>(seconds / horde.every));
}

void Hordes::Place(Contexts& contexts, GameEntity& enemy, int number) {
  const HordeData& horde = Waves::Current(contexts.gameState).hordeData;
  switch (horde.from) {
    case HordeWay::AROUND:
      return;  // the horde appears where all enemies do
    case HordeWay::RING:
      return enemy.AddInitialPosition(FindPlaceOnRing(contexts, horde.gap));
    case HordeWay::FRONTS:
      return enemy.AddInitialPosition(FindPlaceOfFront(contexts, horde.width));
    case HordeWay::ROWS:
      return JoinRow(contexts, enemy, horde, number);
  }
}
