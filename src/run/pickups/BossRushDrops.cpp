#include "run/pickups/BossRushDrops.h"

#include "run/pickups/Pickups.h"

CarriedDropSystem::CarriedDropSystem(Contexts& contexts, ecs::MatcherOf<GameEntity> carriers, Flag isCarrier,
                                     PowerupKind kind)
    : ReactiveSystem(contexts.game.CreateCollector(carriers.AllOf({GameMatcher::Destroyed}))),
      game(contexts.game),
      isCarrier(isCarrier),
      kind(kind) {}

void CarriedDropSystem::React(const std::vector<GameEntity*>& enemies) {
  for (const GameEntity* enemy : enemies) {
    GameEntity& drop = *game.CreateEntity();
    drop.AddPosition(enemy->position().value);
    Pickups::Make(drop, kind);
  }
}
