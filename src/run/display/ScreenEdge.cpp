#include "run/display/ScreenEdge.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "engine/world/Screen.h"

using engine::Vec2;
using engine::Vec3;

COMPONENT(ScreenEdge);

namespace {

constexpr float kMarker = 64;     // half a marker's size, with some air
constexpr float kSideStep = 160;  // how early a marker begins to move aside, in units
constexpr float kFadeSeconds = 0.2f;

float Sign(float value) { return value < 0 ? -1.0f : 1.0f; }

}  // namespace

// For a point straight above the middle the slope is infinite, and the result is still right.
Vec2 ScreenEdge::AtEdge(Vec2 point, Vec2 halfScreen) {
  const float slope = point.y / point.x;
  const Vec2 corner = Vec2(Sign(point.x), Sign(point.y)) * halfScreen;
  if (std::abs(slope) < halfScreen.y / halfScreen.x) return {corner.x, point.y + slope * (corner.x - point.x)};
  return {point.x + (corner.y - point.y) / slope, corner.y};
}

ScreenEdge::Way ScreenEdge::To(Vec3 target) const {
  const engine::Camera* camera = engine::Camera::Main();
  if (!camera) return {true, Vec2(0), Vec2(0)};  // no camera: the run is being left
  const Vec2 half = engine::Screen::Size() / 2.0f;
  const Vec2 point = Vec2(camera->WorldToScreen(target)) - half;
  if (std::abs(point.x) <= half.x && std::abs(point.y) <= half.y) return {true, engine::Normalized(point), Vec2(0)};
  const engine::Rect& rect = *Get<engine::Rect>();
  Vec2 place = glm::clamp(rect.FromWorld(half + AtEdge(point, half)), rect.Low(), rect.High());
  for (const auto& other : beside) {
    if (other) place = MoveAside(place, *other);
  }
  return {false, engine::Normalized(point), place};
}

// Moves a marker around a part of the display: below one that reaches across the screen's middle, otherwise to its
// side. Markers begin to move before they touch it, so that they slide instead of jumping.
Vec2 ScreenEdge::MoveAside(Vec2 place, const engine::Rect& other) const {
  const auto* group = other.Get<engine::Group>();
  const float size = std::min(other.Size().x, other.Size().y), seen = group ? group->alpha : 1;
  if (!other.Object().IsActiveInTree() || size <= 0) return place;
  const engine::Rect& rect = *Get<engine::Rect>();
  const auto corners = other.WorldCorners();
  const Vec2 low = rect.FromWorld(Vec2(corners.points[0])) - kMarker,
             high = rect.FromWorld(Vec2(corners.points[2])) + kMarker;
  const int along = low.x < 0 && high.x > 0 ? 0 : 1, side = 1 - along;
  const float away = std::max({low[along] - place[along], place[along] - high[along], 0.0f});
  const float part = std::max(0.0f, 1 - away / kSideStep) * std::min(1.0f, size / kMarker) * seen;
  if (low[side] + high[side] < 0) {
    place[side] = std::max(place[side], glm::mix(rect.Low()[side], high[side], part));
  } else {
    place[side] = std::min(place[side], glm::mix(rect.High()[side], low[side], part));
  }
  return place;
}

ScreenEdge::Way EdgeMarker::Point(Vec3 target) {
  const ScreenEdge::Way way = Object().GetInParents<ScreenEdge>()->To(target);
  if (way.isInSight) return way;
  rectTransform->SetAnchoredPosition(way.place);
  arrow->SetLocalEuler({0, 0, glm::degrees(std::atan2(way.direction.y, way.direction.x))});
  return way;
}

void EdgeMarker::FadeTo(float alpha) {
  cg->alpha = engine::MoveToward(cg->alpha, alpha, engine::Time::Delta() / kFadeSeconds);
}
