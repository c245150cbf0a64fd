#pragma once
#include "base/time/EverySecond.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Lets both step offers open and close in time while the player is in the menu. Their icons at home show that.
class EndlessRewardIcon final : public engine::Component {
 public:
  void Update() override;
  RECORD(EndlessRewardIcon)

 private:
  EverySecond second;
};
