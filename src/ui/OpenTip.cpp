#include "ui/OpenTip.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "ui/RewardTile.h"

bool HasOpenTip(const engine::SceneObject& rewards) {
  return std::ranges::any_of(rewards.GetAllInChildren<RewardTile>(),
                             [](const RewardTile* each) { return each->tip && each->tip->GetIsOpen(); });
}
