#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Shows an effect where the hero takes a pickup.
class PowerUp final : public engine::Component {
 public:
  engine::AssetRef pickupEffect;
  void Pickup();
  RECORD(PowerUp, pickupEffect)
};
