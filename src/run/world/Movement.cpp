#include "run/world/Movement.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Time.h"
#include "engine/data/Numbers.h"
#include "engine/physics/Body.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kEnemyTurn = 4;        // how fast an enemy's direction may change: length a second
constexpr float kPushDecay = 4;        // a push loses its first strength so many times a second
constexpr float kOpenField = 30;       // size of a field where there are no walls
constexpr float kFieldOfWall = 0.66f;  // size of a field, as a part of the arena's half size

}  // namespace

// ---- Followers and enemies

FollowPlayerSystem::FollowPlayerSystem(Contexts& contexts)
    : game(contexts.game), followers(game.GetGroup(M::AllOf({M::FollowPlayer, M::Position}))) {}

void FollowPlayerSystem::Execute() {
  if (followers.Count() == 0) return;
  const Vec3 place = game.playerEntity()->position().value;
  for (GameEntity* follower : followers.All()) {
    if (follower->hasRigidbody()) {
      follower->rigidbody().value->MovePosition(Vec2(place));
    } else {
      follower->ReplacePosition(place);
    }
  }
}

EnemyDirectionSystem::EnemyDirectionSystem(Contexts& contexts)
    : game(contexts.game),
      enemies(game.GetGroup(M::AllOf({M::Enemy, M::Position})
                                .NoneOf({M::UnstableSurgeFrozen, M::Swarm, M::Guardian, M::Runner1, M::Runner2,
                                         M::IgnoreDirection, M::Frozen}))) {}

void EnemyDirectionSystem::Execute() {
  if (enemies.Count() == 0) return;
  const auto hero = game.playerEntity();
  const Vec3 place = hero->position().value;
  const float way = hero->isDead() ? -1 : 1, step = kEnemyTurn * engine::Time::UnscaledDelta();
  for (GameEntity* enemy : enemies.All()) {
    const Vec3 target = engine::Normalized(place - enemy->position().value) * way;
    const Vec3 present = enemy->hasDirection() ? enemy->direction().value : Vec3(0);
    enemy->ReplaceDirection(engine::MoveToward(present, Vec3(target.x, target.y, 0), step));
  }
}

// ---- Velocities

MoveRigidbodySystem::MoveRigidbodySystem(Contexts& contexts)
    : game(contexts.game), movers(contexts.game.GetGroup(M::AllOf({M::Speed, M::Rigidbody, M::Direction}))) {}

void MoveRigidbodySystem::Execute() {
  const auto& settings = orvell::OrvellFramework::Settings();
  const float all = settings.globalMovementSpeed / 100, hero = all * (settings.playerMovementSpeed / 100),
              enemy = all * (settings.enemyMovementSpeed / 100), elite = settings.eliteMovementSpeed / 100,
              boss = settings.bossMovementSpeed / 100;
  for (GameEntity* mover : movers.All()) {
    float speed = mover->speed().value;
    if (mover->isEnemy()) {
      const bool isStanding = mover->isCasting() || mover->isFrozen() || (mover->isRanged() && mover->isInRange());
      speed = isStanding ? 0 : speed * enemy * (mover->isElite() ? elite : 1) * (mover->isBoss() ? boss : 1);
    } else if (mover->isPlayer()) {
      speed *= hero;
    }
    if (mover->hasSlowed()) speed *= 0.5f;
    mover->rigidbody().value->velocity = Vec2(mover->direction().value) * speed;
  }
  // Enemies that push a standing hero leave him a velocity: he would go on gliding.
  const auto player = game.playerEntity();
  if (player && player->hasRigidbody() && !player->hasDirection()) player->rigidbody().value->velocity = Vec2(0);
}

StopRigidbodySystem::StopRigidbodySystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Direction, ecs::GroupEvent::Removed)) {}

void StopRigidbodySystem::React(const std::vector<GameEntity*>& stopped) {
  for (GameEntity* entity : stopped) entity->rigidbody().value->velocity = Vec2(0);
}

KnockbackSystem::KnockbackSystem(Contexts& contexts)
    : pushed(contexts.game.GetGroup(M::AllOf({M::Rigidbody, M::Knockback, M::Magnitude}))) {}

// Moves a push as far as it goes while it fades in this frame: so it carries equally far on slow and fast devices.
void KnockbackSystem::Execute() {
  const float delta = engine::Time::Delta();
  for (GameEntity* entity : pushed.All()) {
    const Vec2 push(entity->knockback().xValue, entity->knockback().yValue), way = engine::Normalized(push);
    const float speed = glm::length(push), fading = kPushDecay * entity->magnitude().value * delta;
    const float next = std::max(0.0f, speed - fading), part = fading > speed ? speed / fading : 1;
    entity->rigidbody().value->velocity = way * ((speed + next) / 2 * part);
    entity->ReplaceKnockback(way.x * next, way.y * next);
  }
}

// ---- The hero

UpdateCoordinateSystem::UpdateCoordinateSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::Position}))), game(contexts.game) {}

void UpdateCoordinateSystem::React(const std::vector<GameEntity*>& heroes) {
  const Vec2 size = FieldSize();
  game.ReplaceCoordinateSize(size);
  for (GameEntity* hero : heroes) {
    const Vec2 place = (Vec2(hero->position().value) + size / 2.0f) / size;
    const int x = engine::FloorToInt(place.x), y = engine::FloorToInt(place.y);
    if (hero->coordinate().x != x || hero->coordinate().y != y) hero->ReplaceCoordinate(x, y);
  }
}

Vec2 UpdateCoordinateSystem::FieldSize() const {
  Vec2 size(kOpenField);
  if (game.hasWallHeight()) size.y = kFieldOfWall * game.wallHeight().value;
  if (game.hasWallWidth()) size.x = kFieldOfWall * game.wallWidth().value;
  if (game.isVerticalWall()) size = {1.5f * game.wallWidth().value, 2 * kOpenField};
  return size;
}

PlayerRotationSystem::PlayerRotationSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Direction, M::Player}))) {}

void PlayerRotationSystem::React(const std::vector<GameEntity*>& heroes) {
  for (GameEntity* hero : heroes) hero->ReplaceRotation(hero->direction().value);
}

void PlayerMovementSystem::Execute() {
  const auto hero = game.playerEntity();
  if (!hero || !hero->hasDirection()) return;
  state.ReplaceLastMoved(state.time().value);
  if (state.isStationary()) state.isStationary(false);
}

// ---- Casting, and shots

CastingSystemAdded::CastingSystemAdded(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Casting)) {}
void CastingSystemAdded::React(const std::vector<GameEntity*>& casters) {
  for (GameEntity* caster : casters) caster->rigidbody().value->isKinematic = true;
}

CastingSystemRemoved::CastingSystemRemoved(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Casting, ecs::GroupEvent::Removed)) {}
void CastingSystemRemoved::React(const std::vector<GameEntity*>& casters) {
  for (GameEntity* caster : casters) caster->rigidbody().value->isKinematic = false;
}

FixDirectionSystem::FixDirectionSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Projectile, M::Direction}))) {}
void FixDirectionSystem::React(const std::vector<GameEntity*>& shots) {
  for (GameEntity* shot : shots) {
    const Vec3 direction = shot->direction().value;
    if (direction.z != 0) shot->ReplaceDirection(Vec3(engine::Normalized(Vec2(direction)), 0));
  }
}
