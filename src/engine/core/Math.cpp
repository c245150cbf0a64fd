#include "engine/core/Math.h"

#include <glm/glm.hpp>
#include <glm/gtc/constants.hpp>

namespace engine {
namespace {

template <class V>
V NormalizedOf(V v) {
  const float length = glm::length(v);
  return length > 0.00001f ? v / length : V(0);
}

template <class V>
V MoveTowardOf(V from, V to, float step) {
  const V way = to - from;
  const float distance = glm::length(way);
  return distance <= step || distance == 0 ? to : from + way * (step / distance);
}

}  // namespace

Vec2 Normalized(Vec2 v) { return NormalizedOf(v); }
Vec3 Normalized(Vec3 v) { return NormalizedOf(v); }

bool AreEqual(Vec3 a, Vec3 b) { return glm::dot(a - b, a - b) < 1e-10f; }

float MoveToward(float from, float to, float step) { return MoveTowardOf(from, to, step); }
Vec2 MoveToward(Vec2 from, Vec2 to, float step) { return MoveTowardOf(from, to, step); }
Vec3 MoveToward(Vec3 from, Vec3 to, float step) { return MoveTowardOf(from, to, step); }

Vec3 TurnToward(Vec3 from, Vec3 to, float radians, float lengthStep) {
  const float oldLength = glm::length(from), length = MoveToward(oldLength, glm::length(to), lengthStep);
  const Vec3 start = Normalized(from), end = Normalized(to);
  if (start == Vec3(0) || end == Vec3(0)) return (start == Vec3(0) ? end : start) * length;
  const float between = std::acos(glm::clamp(glm::dot(start, end), -1.0f, 1.0f));
  const float turn = glm::clamp(radians, between - glm::pi<float>(), between);
  Vec3 axis = Normalized(glm::cross(start, end));
  if (axis == Vec3(0)) axis = kUp;  // the same or the opposite direction: along the ground
  return glm::angleAxis(turn, axis) * start * length;
}

Quat FromEuler(Vec3 degrees) {
  const Vec3 half = glm::radians(degrees) * 0.5f;
  const Quat x(std::cos(half.x), std::sin(half.x), 0, 0);
  const Quat y(std::cos(half.y), 0, std::sin(half.y), 0);
  const Quat z(std::cos(half.z), 0, 0, std::sin(half.z));
  return y * x * z;
}

Vec3 EulerOf(Quat q) {
  if (q.x == 0 && q.y == 0 && q.z == 0) return Vec3(0);
  const glm::mat3 m = glm::mat3_cast(q);  // m[column][row]
  const float sinX = glm::clamp(-m[2][1], -1.0f, 1.0f);
  Vec3 angles;
  if (std::abs(sinX) < 0.99999f) {
    angles = {std::asin(sinX), std::atan2(m[2][0], m[2][2]), std::atan2(m[0][1], m[1][1])};
  } else {  // looking straight up or down: all turning about y
    angles = {std::asin(sinX), std::atan2(-m[0][2], m[0][0]), 0};
  }
  angles = glm::degrees(angles);
  for (int i = 0; i < 3; i++) {
    if (angles[i] < 0) angles[i] += 360;
    if (angles[i] >= 360) angles[i] -= 360;
  }
  return angles;
}

Quat LookRotation(Vec3 direction, Vec3 up) {
  const Vec3 forward = Normalized(direction);
  if (forward == Vec3(0)) return Quat(1, 0, 0, 0);
  Vec3 right = Normalized(glm::cross(up, forward));
  if (right == Vec3(0)) {  // looking along `up`
    right = Normalized(glm::cross(std::abs(forward.y) < 0.9f ? Vec3(0, 1, 0) : Vec3(1, 0, 0), forward));
  }
  return glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward));
}

Vec3 RotateAround(Vec3 point, Vec3 center, float degrees) {
  const float angle = glm::radians(degrees), sine = std::sin(angle), cosine = std::cos(angle);
  const Vec3 arm = point - center;
  return center + Vec3(arm.x * cosine - arm.y * sine, arm.x * sine + arm.y * cosine, arm.z);
}

}  // namespace engine
