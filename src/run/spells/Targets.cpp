#include "run/spells/Targets.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/physics/Body.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr int kNoMore = 0;  // enemies to choose from than the strategy says
constexpr float kBesideScreen = 10;

GameContext& Game() { return Contexts::sharedInstance().game; }
const GameEntity& Hero() { return *Game().playerEntity(); }

ecs::GroupOf<GameEntity> InSight(GameContext& game) {
  return game.GetGroup(M::AllOf({M::Enemy, M::Position, M::CloseToPlayer}));
}

GameEntity* Choose(AttackStrategy strategy) {
  return Targets::IsAnyNear() ? EnemyTargeter::SelectTarget(strategy, Game().closeEnemies().list, kNoMore) : nullptr;
}

}  // namespace

namespace Targets {

bool IsAnyNear() {
  return Game().hasCloseEnemies() &&
         EnemyTargeter::IsTargetAvailable(Game().closeEnemies().list, EnemyTargeter::playerAttackRange);
}

std::function<bool()> IsAnyInSight(GameContext& game) {
  return [seen = InSight(game)] { return seen.Count() > 0; };
}

std::function<int(const GameEntity&)> OneForEach(GameContext& game) {
  return [seen = InSight(game)](const GameEntity& source) {
    return std::min(static_cast<int>(source.projectileCount().value), seen.Count());
  };
}

// ---- All places at once

void PutAtHero(const Spell&, const SpellObjects& objects) {
  for (GameEntity* object : objects) object->AddPosition(Hero().position().value);
}

void PutAhead(const Spell&, const SpellObjects& objects) {
  constexpr float kFirst = 2.5f, kNext = 2.6f;
  const GameEntity& hero = Hero();
  const auto closest = Game().hasAmulet3_2() ? Game().closestEnemyEntity() : nullptr;
  const Vec3 way =
      closest ? engine::Normalized(closest->position().value - hero.position().value) : hero.rotation().value;
  float distance = kFirst;
  for (GameEntity* object : objects) {
    object->AddRotation(way);
    object->AddPosition(hero.position().value + way * distance);
    distance += kNext * object->size().value;
  }
}

void PutAround(const Spell&, const SpellObjects& objects) {
  constexpr float kDistance = 2.5f;  // for each unit of size
  const float part = 360 / static_cast<float>(objects.size());
  float turn = 0;
  for (GameEntity* object : objects) {
    const float distance = Hero().extraRadius().value + kDistance * object->size().value;
    const Vec3 way = engine::RotateAround({0, distance, 0}, Vec3(0), turn);
    object->AddDistanceToPlayer(way);
    object->AddPosition(Hero().position().value + way);
    turn += part;
  }
}

// ---- As an object appears

std::function<bool(GameEntity&)> ShootAt(AttackStrategy strategy) {
  return [strategy](GameEntity& object) {
    const GameEntity* target = Choose(strategy);
    if (!target) return false;
    if (!object.hasPosition()) object.AddPosition(Game().spellSource().transform->Position());
    const Vec3 from = object.position().value, to = target->position().value;
    const Vec3 way = engine::Normalized(Vec3(Vec2(to - from), to.z));  // its height counts, the weapon's doesn't
    object.AddDirection({way.x, way.y, 0});
    return true;
  };
}

std::function<bool(GameEntity&)> Strike(AttackStrategy strategy) {
  return [strategy](GameEntity& object) {
    const GameEntity* target = Choose(strategy);
    if (target) object.AddPosition(target->position().value);
    return target != nullptr;
  };
}

std::function<bool(GameEntity&)> StrikeInSight(GameContext& game) {
  return [seen = InSight(game), left = EnemyTargeter::List(), frame = -1.0f](GameEntity& object) mutable {
    const float now = Contexts::sharedInstance().gameState.time().value;
    if (std::exchange(frame, now) != now) {
      left = EnemyTargeter::List::New();
      for (GameEntity* enemy : seen.All()) left.Add(enemy);
    }
    const GameEntity* target = EnemyTargeter::SelectTarget(AttackStrategy::UNIQUERANDOM, left, kNoMore);
    if (target) object.AddPosition(target->position().value);
    return target != nullptr;
  };
}

bool EnterFromLeft(GameEntity& object) {
  const auto& screen = Contexts::sharedInstance().gameState.screenBounds();
  const float height = engine::Random::Range(-0.5f, 0.5f) * screen.yBound;
  object.AddPosition(Hero().position().value + Vec3(-0.5f * screen.xBound - kBesideScreen, height, 0));
  object.AddDirection({1, 0, 0});
  return true;
}

// ---- In each frame

void StayWithHero(GameEntity& object) { object.rigidbody().value->MovePosition(Vec2(Hero().position().value)); }

void CircleHero(GameEntity& object) {
  constexpr float kTurn = 18;  // degrees a second, for each unit of speed
  const Vec3 way = engine::RotateAround(object.distanceToPlayer().value, Vec3(0),
                                        kTurn * object.speed().value * engine::Time::Delta());
  object.ReplaceDistanceToPlayer(way);
  object.rigidbody().value->MovePosition(Vec2(Hero().position().value + way));
}

void Swell(GameEntity& object, float size) {
  const float half = object.duration().value / 2;
  const float time = Contexts::sharedInstance().gameState.time().value - object.lastActiveTime().value;
  const Vec3 scale(size * std::max(0.0f, 1 - std::abs(time - half) / half));
  object.visual().gameObject->SetLocalScale(scale);
  object.physicsGO().gameObject->SetLocalScale(scale);
}

}  // namespace Targets
