#include "run/world/CameraSystems.h"

#include <algorithm>
#include <cmath>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "ecs/EntityLink.h"
#include "engine/core/Tweens.h"
#include "engine/world/Camera.h"
#include "engine/world/Screen.h"

using engine::Vec3;

namespace {

constexpr float kHalfHeight = 20, kAtDistance = 30;

// Sets the area around the hero that counts as on the screen. It is never smaller than where enemies appear.
void UpdateBounds(Contexts& contexts, float distance) {
  const auto camera = contexts.game.cameraEntity();
  if (!camera) return;
  const engine::Vec2 screen = engine::Screen::Size();
  const float least = contexts.gameState.spawnRadius().max;
  const float half = distance / kAtDistance * (camera->additionalBound().amount + kHalfHeight);
  contexts.gameState.ReplaceScreenBounds(std::max(least, half * screen.x / screen.y), std::max(least, half));
}

}  // namespace

void CameraInitializeSystem::Initialize() {
  const auto& settings = orvell::OrvellFramework::Settings();
  engine::SceneObject& object = engine::Camera::Main()->Object();
  const Vec3 place = object.Position();
  GameEntity* camera = contexts.game.CreateEntity();
  camera->isCamera(true);
  camera->AddView(&object);
  camera->AddOffset({place.x, place.y, -settings.cameraDistance});
  camera->AddAdditionalBound(0);
  contexts.gameState.ReplaceSpawnRadius(static_cast<float>(settings.minEnemySpawnDistance),
                                        static_cast<float>(settings.maxEnemySpawnDistance));
  UpdateBounds(contexts, settings.cameraDistance);
  ecs::EntityLink::Link(object, *camera);
}

CameraZoomSystem::CameraZoomSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(GameMatcher::ZoomCamera)), contexts(contexts) {}

void CameraZoomSystem::React(const std::vector<GameEntity*>& requests) {
  const ZoomCameraComponent request = requests.front()->zoomCamera();
  contexts.game.RemoveZoomCamera();  // so that another zoom can be requested
  const ecs::EntityRef<GameEntity> camera = contexts.game.cameraEntity();
  engine::SceneObject* object = camera->view().gameObject;
  const engine::TweenId zoom("zoom", camera->creationIndex());
  engine::Tweens::Kill(zoom);
  const float start = camera->offset().value.z;
  const auto get = [camera, start] { return camera ? camera->offset().value.z : start; };
  const auto set = [camera](float z) {
    if (camera) camera->ReplaceOffset({camera->offset().value.x, camera->offset().value.y, z});
  };
  // A camera that moves away needs the larger area at once, one that comes closer keeps the old area to the end.
  const auto update = [all = &contexts, distance = std::abs(request.target)] { UpdateBounds(*all, distance); };
  const engine::Tween tween =
      engine::Tweens::To(object, get, set, request.target, request.duration).Delayed(request.delay).WithId(zoom);
  if (request.target < start) tween.OnStart({object, update});
  if (request.target > start) tween.OnComplete({object, update});
}
