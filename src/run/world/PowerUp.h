#pragma once
#include "engine/content/AssetRef.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// What is seen where the hero takes something that lay about.
class PowerUp final : public engine::Component {
 public:
  engine::AssetRef pickupEffect;
  void Pickup();
  RECORD(PowerUp, pickupEffect)
};
