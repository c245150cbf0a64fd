#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Asks once for each homecoming whether the meter of adverts may open by itself.
class RewardMeterManager final : public engine::Component {
 public:
  void Start() override;
  RECORD(RewardMeterManager)
};
