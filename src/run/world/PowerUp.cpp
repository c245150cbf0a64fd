#include "run/world/PowerUp.h"

#include "engine/core/SceneObject.h"
#include "run/world/PoolManager.h"

COMPONENT(PowerUp);

void PowerUp::Pickup() {
  const auto show = [](engine::SceneObject* effect) { effect->SetActive(true); };
  (*PoolManager::instance)->InstantiateAsync(pickupEffect, Object().Position(), nullptr, {1, 0, 0, 0}, false, show);
}
