#pragma once
#include <span>
#include <string>
#include <vector>

#include "engine/content/AssetRef.h"
#include "engine/world/Renderer.h"

namespace engine {

// A line through points on the ground: beams, lightning, chains.
class LineRenderer final : public Renderer {
 public:
  AssetRef picture{"ui/beam"};  // its upper and lower sides run along the line
  Color color;
  float width = 0.5f;
  float light = 0;            // 0 to 1: adds to what is behind instead of covering it
  bool usesOwnSpace = false;  // points count from its object's place, whatever its rotation
  bool isClosed = false;      // the last point is joined to the first
  List<Vec3> course;          // its first points

  int Count() const { return static_cast<int>(points.size()); }
  void SetCount(int count) { points.resize(static_cast<size_t>(std::max(count, 0))); }  // keeps earlier points
  void SetPoint(int index, Vec3 point);
  Vec3 Point(int index) const { return points.at(static_cast<size_t>(index)); }

  void Awake() override { points.assign(course.begin(), course.end()); }
  void OnRenew() override { Renderer::OnRenew(), Awake(); }
  void Draw() override;
  RECORD_OF(LineRenderer, Renderer, picture, color, width, light, usesOwnSpace, isClosed, course)

 private:
  FreeListVector<Vec3> points;
};

// One copy of the sprite from each place to the next, bent where they meet. What is off the screen is left out.
void DrawStrip(const Sprite& sprite, std::span<const Vec2> places, float width, bool isClosed, const Color& color,
               const Effect& effect);

}  // namespace engine
