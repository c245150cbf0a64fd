#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

namespace engine {

// Strews copies of templates over an area around its object, the same ones for the same seed.
class Scatter final : public Component {
 public:
  struct Thing {
    AssetRef thing;
    int count = 0;
    Vec2 scale{1, 1};  // the least and the greatest
    float room = 3;    // to things of the same entry
    RECORD(Thing, thing, count, scale, room)
  };
  int seed = 1;
  Vec2 area{10};
  List<Thing> things;

  void Awake() override;
  RECORD(Scatter, seed, area, things)
};

}  // namespace engine
