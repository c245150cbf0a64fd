#pragma once
#include "base/time/EverySecond.h"
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Opens and closes the black market in time while the player is in the menu. Its icon at home shows that.
class BlackMarketIcon final : public engine::Component {
 public:
  void Update() override;
  RECORD(BlackMarketIcon)

 private:
  EverySecond second;
};
