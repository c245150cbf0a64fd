#pragma once
#include <glm/gtc/quaternion.hpp>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>

namespace engine {

using Vec2 = glm::vec2;
using IVec2 = glm::ivec2;
using Vec3 = glm::vec3;
using Quat = glm::quat;

struct Color {
  float r = 1, g = 1, b = 1, a = 1;
  bool operator==(const Color&) const = default;
  Color operator*(const Color& other) const { return {r * other.r, g * other.g, b * other.b, a * other.a}; }
};

constexpr Vec3 kUp{0, 0, -1};  // away from the ground

Vec2 Normalized(Vec2 v);  // zero at a length of 0.00001 or less
Vec3 Normalized(Vec3 v);
bool AreEqual(Vec3 a, Vec3 b);  // squared distance below 1e-10
float MoveToward(float from, float to, float step);
Vec2 MoveToward(Vec2 from, Vec2 to, float step);
Vec3 MoveToward(Vec3 from, Vec3 to, float step);  // reaches the target exactly; a negative step goes away from it
// Turns by at most so many radians (away from it when negative, until it points the other way) and changes the length
// by at most so much.
Vec3 TurnToward(Vec3 from, Vec3 to, float radians, float lengthStep);

Quat FromEuler(Vec3 degrees);  // about z, then x, then y
Vec3 EulerOf(Quat rotation);   // 0 to 360; all-zero rotations count as none
// Forward (z) along the direction, up as near to `up` as that allows. A zero direction gives no rotation.
Quat LookRotation(Vec3 direction, Vec3 up = kUp);
Vec3 RotateAround(Vec3 point, Vec3 center, float degrees);  // counter-clockwise as seen on the screen

}  // namespace engine
