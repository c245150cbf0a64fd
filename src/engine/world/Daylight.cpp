#include "engine/world/Daylight.h"

#include <glm/glm.hpp>

#include "engine/core/SceneObject.h"
#include "engine/draw/Sprite.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(Daylight);

namespace {

// Four places, counter-clockwise from the lower left one.
void Cover(std::string_view picture, const Vec3 (&places)[4], const Color& upper, const Color& lower,
           bool isTurned = false) {
  const Sprite* sprite = Sprites::Find(picture);
  if (!sprite || upper.a == 0) return;
  Quad quad(places[0], places[1], places[2], places[3], sprite->uvLow, sprite->uvHigh);
  if (isTurned) std::rotate(std::begin(quad.uvs), quad.uvs + 1, std::end(quad.uvs));
  Batch::Add(*sprite->texture, quad, upper, lower, {});
}

}  // namespace

void Daylight::Update() {
  Ground::ShowLandmarks();
  if (ground == Ground::Now()) return;
  ground = Ground::Now();
  if (!ground) return air->Stop();
  air->look = ground->air;
  air->Play();
}

void Daylight::Draw() {
  const Camera* camera = Camera::Main();
  if (!ground || !camera) return;
  const float height = std::abs(camera->Object().Position().z);
  const auto seen = [&](float right, float up) { return camera->ViewportToWorld({right, up}, height); };
  const auto area = [&](Vec3 low, Vec3 high, std::string_view picture, const Color& color) {
    Cover(picture, {low, {high.x, low.y, 0}, high, {low.x, high.y, 0}}, color, color);
  };
  const Vec3 middle(Vec2(Shown(Object().Position())), 0), half(reach / 2, reach / 2, 0);
  area(middle - half, middle + half, "ui/soft", ground->glow);
  constexpr float kShaken = 0.02f;  // the view is a little larger while the camera shakes
  area(seen(-kShaken, -kShaken), seen(1 + kShaken, 1 + kShaken), "ui/vignette", ground->edge);
  constexpr Vec2 kBeams[] = {{0.06f, 0.2f}, {0.3f, 0.13f}, {0.48f, 0.28f}};  // where each beam is, and how wide
  for (const Vec2& beam : kBeams) {
    const float left = beam.x, right = beam.x + beam.y;
    const Vec3 places[] = {seen(left + 0.42f, 0.2f), seen(right + 0.42f, 0.2f), seen(right, 1.02f), seen(left, 1.02f)};
    Color end = ground->beams;
    end.a = 0;
    Cover("ui/beam", places, ground->beams, end, true);
  }
}

}  // namespace engine
