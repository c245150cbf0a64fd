#include "run/spells/Targets.h"

#include <limits>

#include "ecs/Contexts.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/physics/Body.h"

using engine::Vec2;
using engine::Vec3;

namespace {

constexpr int kAll = std::numeric_limits<int>::max();
constexpr float kBesideScreen = 10;

GameContext& Game() { return Contexts::sharedInstance().game; }

GameEntity* Choose(AttackStrategy strategy) {
  return Targets::IsAnyNear() ? EnemyTargeter::SelectTarget(strategy, Game().closeEnemies().list, kAll) : nullptr;
}

}  // namespace

namespace Targets {

bool IsAnyNear() {
  return Game().hasCloseEnemies() &&
         EnemyTargeter::IsTargetAvailable(Game().closeEnemies().list, EnemyTargeter::playerAttackRange);
}

bool ShootAt(AttackStrategy strategy, GameEntity& object) {
  const GameEntity* target = Choose(strategy);
  if (!target) return false;
  const Vec3 from = Game().spellSource().transform->Position(), to = target->position().value;
  const Vec3 way = engine::Normalized(Vec3(Vec2(to - from), to.z));  // its height counts, the weapon's doesn't
  object.AddPosition(from);
  object.AddDirection({way.x, way.y, 0});
  return true;
}

bool Strike(AttackStrategy strategy, GameEntity& object) {
  const GameEntity* target = Choose(strategy);
  if (target) object.AddPosition(target->position().value);
  return target;
}

bool EnterFromLeft(GameEntity& object) {
  const auto& screen = Contexts::sharedInstance().gameState.screenBounds();
  const float height = engine::Random::Range(-0.5f, 0.5f) * screen.yBound;
  object.AddPosition(Game().playerEntity()->position().value + Vec3(-0.5f * screen.xBound - kBesideScreen, height, 0));
  object.AddDirection({1, 0, 0});
  return true;
}

void StayWithHero(GameEntity& object) {
  object.rigidbody().value->MovePosition(Vec2(Game().playerEntity()->position().value));
}

}  // namespace Targets
