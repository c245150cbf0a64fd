/*
 * Places random copies of templates under its object when it awakes, keeping copies of one entry
 * apart from each other but not from those of other entries.
 */
#include "engine/world/Scatter.h"

#include <glm/glm.hpp>

#include "engine/content/Template.h"
#include "engine/core/Random.h"

namespace engine {

COMPONENT(Scatter);

void Scatter::Awake() {
  constexpr int kMost = 2000;  // of an entry: each is compared with all others
  RandomGenerator chance(seed);
  for (const Thing& each : things) {
    const int count = std::min(each.count, kMost);
    const auto original = Assets::Load<Template>(each.thing);
    std::vector<Vec2> taken;
    const auto isFree = [&](Vec2 place) {
      return std::ranges::none_of(taken, [&](Vec2 other) { return glm::distance(place, other) < each.room; });
    };
    // Four tries for each wanted copy, 40 for a count of 10: a crowded area ends up with fewer
    // copies instead of looping for ever.
    for (int tries = count * 4; tries > 0 && static_cast<int>(taken.size()) < count; tries--) {
      const Vec2 place = Vec2(chance.Range(-0.5f, 0.5f), chance.Range(-0.5f, 0.5f)) * area;
      if (!isFree(place)) continue;
      taken.push_back(place);
      SceneObject* copy = original->Copy(&Object());
      copy->SetLocalPosition(Vec3(place, 0));
      copy->SetLocalScale(copy->LocalScale() * chance.Range(each.scale.x, each.scale.y));
    }
  }
}

}  // namespace engine
