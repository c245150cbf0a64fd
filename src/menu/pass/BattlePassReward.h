#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "ui/items/RewardTile.h"

// A tier's reward on one of the two tracks. How it looks is a timeline: "locked", "waits" (only the Magic Pass is
// missing), "claimable" or "claimed".
class BattlePassReward final : public engine::Component {
 public:
  engine::Ref<RewardTile> reward;

  void Initialize(const ItemPtr& item, const char* state);
  void PlayAnimation(const char* movement);  // "unlock" or "take", which lead to the last two states
  RECORD(BattlePassReward, reward)

 private:
  engine::Tween moving;
};
