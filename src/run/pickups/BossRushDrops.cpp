#include "run/pickups/BossRushDrops.h"

#include "run/pickups/Pickups.h"
#include "run/state/RunKind.h"
#include "run/world/Walls.h"

using engine::Vec3;

namespace {

// Enemies that run away leave the shrinking ring: what they carry falls inside, where the hero can still get it later.
Vec3 InRing(GameContext& game, Vec3 place) {
  const auto rush = RunKind::Current().Rush();
  const auto ring = game.bossCageEntity();
  if (!rush || !ring) return place;
  const Vec3 middle = ring->position().value, way = place - middle;
  const float most = Wall::kCage * rush->cageTargetScale - Pickups::kRoom, distance = glm::length(way);
  return distance > most ? middle + way * (most / distance) : place;
}

}  // namespace

CarriedDropSystem::CarriedDropSystem(Contexts& contexts, ecs::MatcherOf<GameEntity> carriers, Flag isCarrier,
                                     PowerupKind kind)
    : ReactiveSystem(contexts.game.CreateCollector(carriers.AllOf({GameMatcher::Destroyed}))),
      game(contexts.game),
      isCarrier(isCarrier),
      kind(kind) {}

void CarriedDropSystem::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    GameEntity& drop = *game.CreateEntity();
    drop.AddPosition(InRing(game, enemy->position().value));
    Pickups::Make(drop, kind);
  }
}
