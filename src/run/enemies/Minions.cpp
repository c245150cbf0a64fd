#include "run/enemies/Minions.h"

GameEntity& Minions::Make(const GameEntity& parent, std::shared_ptr<EnemyData> kind, engine::Vec3 place) {
  GameEntity& e = *Contexts::sharedInstance().game.CreateEntity();
  e.isSavable(true);
  e.AddEnemyData(std::move(kind));
  e.AddDamageMultiplier(parent.damageMultiplier().value);
  e.AddHealthMultiplier(parent.healthMultiplier().value);
  e.AddInitialPosition(place);
  return e;
}
