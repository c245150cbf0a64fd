#include "partners/ads/RewardedAdManager.h"

#include "base/save/SaveLoadManager.h"

COMPONENT(RewardedAdManager);

namespace {

bool IsAvailable(size_t type) {
  return Saved<AdData>().GetRewardedAdData(static_cast<RewardedType>(type)).IsAvailable();
}

}  // namespace

void RewardedAdManager::Start() {
  for (size_t i = 0; i < available.size(); i++) available[i] = IsAvailable(i);
}

void RewardedAdManager::Update() {
  updateTimer += engine::Time::Delta();
  if (updateTimer <= 1) return;
  updateTimer = 0;
  for (size_t i = 0; i < available.size(); i++) {
    const bool now = IsAvailable(i);
    if (std::exchange(available[i], now) == now) continue;
    OnRewardedStateChanged->RaiseSafely("RewardedAdManager", static_cast<RewardedType>(i));
  }
}
