#pragma once
#include <array>

#include "player/items/GearsData.h"

// What comes back when pieces lose their levels: it belongs to the player at once, and flies to where it is kept when
// he can see that.
class Refund {
 public:
  using Blueprints = std::array<int, GearsData::kSlots>;  // by slot

  void Begin();  // takes stock, before something gives blueprints back
  void End();    // notes what the player has now
  void FlyGold(engine::SceneObject* from);
  void FlyBlueprints(engine::SceneObject* from);  // lets all blueprints fly that came back until now
  static void Fly(engine::SceneObject* from, int gold, const Blueprints& blueprints);

 private:
  struct Stock {
    int gold = 0;
    Blueprints blueprints{};
  };
  static Stock Now();

  Stock before, due;
};
