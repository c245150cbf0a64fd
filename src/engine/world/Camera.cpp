#include "engine/world/Camera.h"

#include <algorithm>
#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/core/Tweens.h"
#include "engine/device/Device.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Target.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"

namespace engine {

COMPONENT(Camera);

namespace {

Static<std::vector<Camera*>> cameras;
constexpr float kNear = 0.1f, kFar = 500;
constexpr float kCoarse = 0.5f;  // sharpness of the world at the lowest quality

}  // namespace

void Camera::OnEnable() { cameras->push_back(this); }
void Camera::OnDisable() { std::erase(*cameras, this); }

Ordered<Camera> Camera::All() { return ByOrder(*cameras); }

Camera* Camera::Main() {
  for (Camera* camera : All()) {
    if (!camera->drawsPicture) return camera;
  }
  return nullptr;
}

Vec2 Camera::ViewSize() const {
  const bool hasShape = drawsPicture && pictureShape.x > 0 && pictureShape.y > 0;
  return hasShape ? Vec2(Screen::kWidth, Screen::kWidth * pictureShape.y / pictureShape.x) : Screen::Size();
}

glm::mat4 Camera::ToClip() const {
  const SceneObject& object = Object();
  const glm::mat3 toCamera = glm::transpose(glm::mat3_cast(object.Rotation()));
  glm::mat4 view(toCamera);
  view[3] = glm::vec4(toCamera * -(object.Position() + shake), 1);
  const Vec2 size = ViewSize();
  const float height = 1 / std::tan(glm::radians(fieldOfView) / 2);
  glm::mat4 projection(0);
  projection[0][0] = height * size.y / size.x;
  projection[1][1] = height;
  projection[2][2] = (kFar + kNear) / (kFar - kNear);
  projection[2][3] = 1;  // the axes are left-handed: what is seen has a positive depth
  projection[3][2] = -2 * kFar * kNear / (kFar - kNear);
  return projection * view;
}

Color Camera::Background() const {
  const SceneLight& light = GetSceneLight();
  if (!light.hasFog) return background;
  Color colored = tween::Between(background, light.fog, light.fog.a);
  colored.a = background.a;
  return colored;
}

Vec3 Camera::ViewportToWorld(Vec2 part, float depth) const {
  const Vec2 size = ViewSize();
  const float half = depth * std::tan(glm::radians(fieldOfView) / 2);
  const Vec2 place = (part * 2.0f - Vec2(1)) * Vec2(half * size.x / size.y, half);
  return Object().Position() + Object().Rotation() * Vec3(place, depth);
}

Vec3 Camera::WorldToScreen(Vec3 point) const {
  const glm::vec4 clip = ToClip() * glm::vec4(point, 1);
  const float depth = clip.w;
  const Vec2 part = Vec2(clip) / (std::abs(depth) > 1e-6f ? depth : 1e-6f);
  return Vec3((part + Vec2(1)) / 2.0f * ViewSize(), depth);
}

void Camera::Shake(float seconds, float strength, int vibrato, float randomness, bool fadesOut) {
  Tweens::Shake(
      this, [this] { return shake; }, [this](Vec3 v) { shake = v; }, seconds,
      {strength, vibrato, randomness, fadesOut});
}

void Camera::DrawWorld() const {
  const glm::mat4 toClip = ToClip();
  Batch::Begin(toClip);
  Renderer::DrawAll(static_cast<uint32_t>(layers), [&] {
    for (Canvas* canvas : Canvas::All()) {
      const bool isSeen = static_cast<uint32_t>(layers) >> canvas->Object().layer & 1;
      if (isSeen && canvas->space == CanvasSpace::World) canvas->DrawInWorld(toClip, ViewSize());
    }
  });
}

void Camera::DrawNow() {
  Target::Fit(picture, ViewSize());
  const Target target(*picture, Background());
  DrawWorld();
}

void Camera::DrawAll() {
  const Ordered<Camera> all = All();
  for (Camera* camera : all) {
    if (camera->drawsPicture) camera->DrawNow();
  }
  Camera* main = Main();
  Batch::BeginFrame(main ? main->Background() : Color{0, 0, 0, 1});
  if (!main) return;
  const auto drawWorld = [&all] {
    for (const Camera* camera : all) {
      if (!camera->drawsPicture) camera->DrawWorld();
    }
  };
  if (Device::Quality() > 0) return drawWorld();

  // A quarter of the pixels helps weak machines most; the interface on top stays sharp.
  Target::Fit(main->picture, Screen::Size(), kCoarse);
  const Sprite& coarse = *main->picture;
  {
    const Target target(coarse, main->Background());
    drawWorld();
  }
  Batch::Begin(glm::mat4(1));
  Batch::Add(*coarse.texture, {{-1, -1, 0}, {1, -1, 0}, {1, 1, 0}, {-1, 1, 0}, coarse.uvLow, coarse.uvHigh}, Color());
}

}  // namespace engine
