#pragma once
#include <array>

#include "player/items/GearsData.h"

// What comes back when pieces lose their levels: it belongs to the player at once, and flies to where it is kept when
// he can see that.
class Refund {
 public:
  void Begin();  // takes stock before it happens
  void End();    // and after that
  void Fly(engine::SceneObject* from);
  static void Fly(engine::SceneObject* from, int gold, const std::array<int, GearsData::kSlots>& blueprints);

 private:
  int gold = 0;
  std::array<int, GearsData::kSlots> blueprints{};
};
