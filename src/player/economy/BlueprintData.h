#pragma once
#include <array>

#include "engine/core/Map.h"
#include "player/items/ItemTypes.h"

// How random blueprints are spread over the gear slots: evenly by chance, or so that slots which are behind catch up.
class BlueprintData {
 public:
  using Drop = std::array<int, 6>;  // by ItemSlot

  static engine::Map<ItemSlot, int> GetCurrentBlueprintAmounts();  // held and already spent on gear
  static Drop GetRandomBlueprintDrop(int amount);
  static Drop GetRandomBlueprintDropWithoutWeights(int amount);
};
