#include "engine/physics/Overlap.h"

#include <glm/glm.hpp>

namespace engine {
namespace {

Vec2 Across(Vec2 axis) { return {-axis.y, axis.x}; }

Vec2 IntoBox(const Footprint& box, Vec2 point) {
  const Vec2 arm = point - box.center;
  return {glm::dot(arm, box.axis), glm::dot(arm, Across(box.axis))};
}

Vec2 OutOfBox(const Footprint& box, Vec2 local) { return box.axis * local.x + Across(box.axis) * local.y; }

std::optional<Overlap> CircleCircle(const Footprint& a, const Footprint& b) {
  const Vec2 way = b.center - a.center;
  const float reach = a.half.x + b.half.x, squared = glm::dot(way, way);
  if (squared >= reach * reach) return {};
  const float distance = std::sqrt(squared);
  return Overlap{distance > 1e-6f ? way / distance : Vec2(0), reach - distance};
}

std::optional<Overlap> CircleBox(const Footprint& circle, const Footprint& box) {
  const Vec2 center = IntoBox(box, circle.center);
  const Vec2 nearest = glm::clamp(center, -box.half, box.half);
  const Vec2 way = nearest - center;
  const float squared = glm::dot(way, way);
  if (squared >= circle.half.x * circle.half.x) return {};
  if (squared > 1e-12f) {
    const float distance = std::sqrt(squared);
    return Overlap{OutOfBox(box, way / distance), circle.half.x - distance};
  }
  // The center is inside: out through the nearest side.
  const Vec2 room = box.half - glm::abs(center);
  const int side = room.x < room.y ? 0 : 1;
  Vec2 inward{0};
  inward[side] = center[side] < 0 ? 1 : -1;
  return Overlap{OutOfBox(box, inward), room[side] + circle.half.x};
}

std::optional<Overlap> BoxBox(const Footprint& a, const Footprint& b) {
  const Vec2 way = b.center - a.center;
  Overlap best{{0, 0}, INFINITY};
  for (const Vec2 axis : {a.axis, Across(a.axis), b.axis, Across(b.axis)}) {
    const auto reach = [axis](const Footprint& box) {
      return box.half.x * std::abs(glm::dot(box.axis, axis)) + box.half.y * std::abs(glm::dot(Across(box.axis), axis));
    };
    const float distance = glm::dot(way, axis);
    const float depth = reach(a) + reach(b) - std::abs(distance);
    if (depth <= 0) return {};
    if (depth < best.depth) best = {distance < 0 ? -axis : axis, depth};
  }
  return best;
}

float DistanceToSegment(Vec2 point, Vec2 from, Vec2 to) {
  const Vec2 way = to - from;
  const float squared = glm::dot(way, way);
  const float part = squared > 0 ? glm::clamp(glm::dot(point - from, way) / squared, 0.0f, 1.0f) : 0;
  return glm::distance(point, from + way * part);
}

bool SegmentCrossesBox(Vec2 from, Vec2 to, Vec2 half) {
  float enter = 0, leave = 1;
  for (int i = 0; i < 2; i++) {
    const float way = to[i] - from[i];
    if (way == 0) {
      if (std::abs(from[i]) > half[i]) return false;
      continue;
    }
    const float first = (-half[i] - from[i]) / way, second = (half[i] - from[i]) / way;
    enter = std::max(enter, std::min(first, second));
    leave = std::min(leave, std::max(first, second));
  }
  return enter <= leave;
}

}  // namespace

std::optional<Overlap> FindOverlap(const Footprint& a, const Footprint& b) {
  if (a.isCircle && b.isCircle) return CircleCircle(a, b);
  if (a.isCircle) return CircleBox(a, b);
  if (!b.isCircle) return BoxBox(a, b);
  std::optional<Overlap> overlap = CircleBox(b, a);
  if (overlap) overlap->normal = -overlap->normal;
  return overlap;
}

bool SweepMeets(Vec2 from, Vec2 to, float radius, const Footprint& footprint) {
  if (footprint.isCircle) return DistanceToSegment(footprint.center, from, to) < radius + footprint.half.x;
  const Vec2 start = IntoBox(footprint, from), end = IntoBox(footprint, to), half = footprint.half;
  if (SegmentCrossesBox(start, end, half)) return true;
  for (const Vec2 point : {start, end}) {
    if (glm::distance(point, glm::clamp(point, -half, half)) < radius) return true;
  }
  for (const Vec2 corner : {half, -half, Vec2(half.x, -half.y), Vec2(-half.x, half.y)}) {
    if (DistanceToSegment(corner, start, end) < radius) return true;
  }
  return false;
}

}  // namespace engine
