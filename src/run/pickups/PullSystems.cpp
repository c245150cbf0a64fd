#include "run/pickups/PullSystems.h"

#include <algorithm>

#include "ecs/EntityLink.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Tweens.h"
#include "run/world/PowerUp.h"

using engine::Ease;
using engine::Random;
using engine::SceneObject;
using engine::Tweens;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kFarthest = 40, kNearest = 20;  // a pickup from beyond `kFarthest` starts between these distances
constexpr float kSpeed = 30, kLeastSeconds = 0.5f;
constexpr float kRecoil = 1 / 1.5f, kRecoilSeconds = 0.15f;
constexpr float kReached = 0.5f;

void RemoveBody(GameEntity& pickup) {
  SceneObject& body = *pickup.physicsGO().gameObject;
  ecs::EntityLink::Unlink(body);
  body.Destroy();
  pickup.RemovePhysicsGO();
  if (pickup.hasRigidbody()) pickup.RemoveRigidbody();
  if (pickup.hasCollider()) pickup.RemoveCollider();
}

// The pickup recoils from the hero, its parent, a little, then flies to him wherever he goes.
void FlyToParent(SceneObject& view, bool turns) {
  Vec3 place = view.LocalPosition();
  const Vec3 away = engine::Normalized(place);
  float distance = glm::length(place);
  if (distance > kFarthest) {
    const float start = Random::Range(kNearest, kFarthest);
    place = away * start;
    view.SetLocalPosition(place);
    distance = start / 3;
  }
  const float seconds = std::max(distance / kSpeed, kLeastSeconds);
  Tweens::MoveLocal(&view, place + away * kRecoil, kRecoilSeconds)
      .Eased(Ease::InOutSine)
      .OnComplete(&view, [&view, seconds] { Tweens::MoveLocal(&view, Vec3(0), seconds).Eased(Ease::InOutSine); });
  if (turns) Tweens::Rotate(&view, {0, 0, Random::Range(-360.0f, 360.0f)}, 1).Eased(Ease::InOutSine);
}

// The hero has run into the chest: it opens where it lies, while its skills fly to him.
void OpenChest(SceneObject& chest) {
  if (auto* opening = chest.Get<PowerUp>()) opening->Pickup();
  chest.SetActive(false);
}

}  // namespace

PullStartSystem::PullStartSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Pulled, M::PhysicsGO, M::Position, M::View}))),
      game(contexts.game) {}

void PullStartSystem::React(const std::vector<GameEntity*>& pickups) {
  SceneObject* hero = game.playerEntity()->view().gameObject;
  for (GameEntity* pickup : pickups) {
    pickup->ReplaceLastPosition(pickup->position().value);
    pickup->RemovePosition();  // or the pickup's view would be put back there
    RemoveBody(*pickup);
    SceneObject& view = *pickup->view().gameObject;
    view.SetParent(hero);
    FlyToParent(view, !pickup->isChest());
    if (pickup->isChest()) OpenChest(*pickup->visual().gameObject);
  }
}

PullEndSystem::PullEndSystem(Contexts& contexts)
    : pulled(contexts.game.GetGroup(M::AllOf({M::Pulled, M::View}).NoneOf({M::Destroyed}))) {}

void PullEndSystem::Execute() {
  for (GameEntity* pickup : pulled.All()) {
    SceneObject* view = pickup->view().gameObject;
    if (glm::length(view->LocalPosition()) >= kReached) continue;
    Tweens::Kill(view);
    pickup->gettingDestroyed(true);
  }
}
