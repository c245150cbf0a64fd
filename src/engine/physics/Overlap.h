#pragma once
#include <optional>

#include "engine/physics/Collider.h"

namespace engine {

// How far `a` must move, and which way, to leave `b`.
struct Overlap {
  Vec2 normal;  // from a to b; zero when their centers coincide
  float depth;
};

std::optional<Overlap> FindOverlap(const Footprint& a, const Footprint& b);
// Whether a circle that goes from one point to another meets the footprint on its way.
bool SweepMeets(Vec2 from, Vec2 to, float radius, const Footprint& footprint);

}  // namespace engine
