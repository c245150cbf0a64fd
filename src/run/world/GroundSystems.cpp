#include "run/world/GroundSystems.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/physics/Collider.h"

using engine::SceneObject;
using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kPastMiddle = 5;  // units past a piece's middle at which the pieces behind the hero move ahead
constexpr float kPastMiddleWall = 50;
constexpr float kWallMargin = 2.25f;  // times the half size: closed walls overlap at the corners

// Flags that tell on which side a piece lies, along one axis.
struct Sides {
  bool (GameEntity::*isFar)() const;
  void (GameEntity::*setFar)(bool);
  void (GameEntity::*setNear)(bool);
};
const Sides kSides[] = {{&GameEntity::isRight, &GameEntity::isRight, &GameEntity::isLeft},
                        {&GameEntity::isTop, &GameEntity::isTop, &GameEntity::isBottom}};

void Shift(GameEntity& entity, int axis, float way) {
  Vec3 place = entity.position().value;
  place[axis] += way;
  entity.ReplacePosition(place);
}

}  // namespace

// ---- Ground

GroundMovementSystem::GroundMovementSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::Position}))),
      game(contexts.game),
      chunks(game.GetGroup(M::AllOf({M::GroundChunk, M::Position}))) {}

void GroundMovementSystem::React(const std::vector<GameEntity*>& heroes) {
  const auto current = game.currentChunkEntity();
  if (!current) return;
  const Vec3 hero = heroes.front()->position().value, past = hero - current->position().value;
  for (int axis = 0; axis < 2; axis++) {
    const Sides& sides = kSides[axis];
    const bool isFar = (current->*sides.isFar)();
    if (isFar ? past[axis] <= kPastMiddle : past[axis] >= -kPastMiddle) continue;
    for (GameEntity* chunk : chunks.All()) {
      const bool wasFar = (chunk->*sides.isFar)();
      if (wasFar != isFar) Shift(*chunk, axis, isFar ? 2 * kChunkSize : -2 * kChunkSize);
      (chunk->*sides.setFar)(!wasFar);
      (chunk->*sides.setNear)(wasFar);
    }
  }
  FindCurrent(Vec2(hero));
}

void GroundMovementSystem::FindCurrent(Vec2 hero) {
  for (GameEntity* chunk : chunks.All()) {
    const Vec2 way = glm::abs(Vec2(chunk->position().value) - hero);
    if (std::max(way.x, way.y) >= kChunkSize / 2 || chunk->isCurrentChunk()) continue;
    game.currentChunkEntity()->isCurrentChunk(false);
    chunk->isCurrentChunk(true);
    return;
  }
}

// ---- Walls of a corridor

WallMovementSystem::WallMovementSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Player, M::Position}))),
      game(contexts.game),
      middle(game.GetGroup(M::AllOf({M::Wall, M::Position, M::Middle}))),
      top(game.GetGroup(M::AllOf({M::Wall, M::Position, M::Top}))),
      bottom(game.GetGroup(M::AllOf({M::Wall, M::Position, M::Bottom}))),
      physics(game.GetGroup(M::AllOf({M::Wall, M::Position, M::PhysicsGO}))) {}

void WallMovementSystem::React(const std::vector<GameEntity*>& heroes) {
  if (game.isClosedWall() || (!game.hasWallWidth() && !game.hasWallHeight()) || middle.Count() == 0) return;
  const int axis = game.hasWallWidth() ? 1 : 0;
  GameEntity &m = *middle.Single(), &t = *top.Single(), &b = *bottom.Single();
  const float past = heroes.front()->position().value[axis] - m.position().value[axis];
  if (past > kPastMiddleWall) {
    Shift(b, axis, t.position().value[axis] + kChunkSize - b.position().value[axis]);
    b.isTop(true), b.isBottom(false);
    m.isBottom(true), m.isMiddle(false);
    t.isMiddle(true), t.isTop(false);
  } else if (past < -kPastMiddleWall) {
    Shift(t, axis, b.position().value[axis] - kChunkSize - t.position().value[axis]);
    t.isBottom(true), t.isTop(false);
    m.isTop(true), m.isMiddle(false);
    b.isMiddle(true), b.isBottom(false);
  } else {
    return;
  }
  if (physics.Count() > 0) physics.Single()->physicsGO().gameObject->SetPosition(middle.Single()->position().value);
}

// ---- The arena's size

WallSizeSystem::WallSizeSystem(Contexts& contexts, Axis axis)
    : game(contexts.game),
      isWidth(axis == Axis::Width),
      sizes(game.GetGroup(isWidth ? M::WallWidth : M::WallHeight)),
      pieces(game.GetGroup(M::AllOf({M::Wall, M::Position})
                               .AnyOf({M::Middle, M::Top, M::Bottom, isWidth ? M::LeftRightWall : M::UpDownWall}))),
      physics(game.GetGroup(M::AllOf({M::Wall, M::PhysicsGO, M::Position}))) {}

void WallSizeSystem::Execute() {
  if (sizes.Count() == 0) return;
  const float half = isWidth ? game.wallWidth().value : game.wallHeight().value;
  if (half == placed || physics.Count() == 0) return;
  for (GameEntity* piece : pieces.All()) {
    if (!piece->hasVisual()) return;
  }
  for (GameEntity* piece : pieces.All()) {
    SceneObject* visual = piece->visual().gameObject;
    if (!isWidth) visual->SetLocalEuler({0, 0, 90});
    for (const int side : {0, 1}) {
      SceneObject* wall = visual->Child(side);
      Vec3 place = wall->LocalPosition();
      place.x = side == 0 ? -half : half;
      wall->SetLocalPosition(place);
    }
  }
  PlacePhysics(half);
  placed = half;
}

void WallSizeSystem::PlacePhysics(float half) {
  const bool isClosed = isWidth ? game.hasWallHeight() : game.hasWallWidth();
  const SceneObject& walls = *physics.Single()->physicsGO().gameObject;
  for (const int side : {0, 1}) {
    SceneObject* wall = walls.Child(isWidth ? side : 2 + side);
    wall->SetActive(true);
    Vec3 place = wall->Position();
    if (isWidth) {
      place.x = side == 0 ? -half : half;  // left and right wall
    } else {
      place.y = side == 0 ? half : -half;  // upper and lower wall
    }
    wall->SetPosition(place);
    auto* box = wall->Get<engine::BoxCollider>();
    if (isClosed) box->size.y = kWallMargin * (isWidth ? game.wallHeight().value : game.wallWidth().value);
  }
}
