#pragma once
#include <array>

#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "player/progress/AdData.h"

// Tells the menu's cards when what they offer for an advert, or for nothing, can be had again or is used up. Lies in
// the menu's scene.
class RewardedAdManager final : public engine::Component {
 public:
  static inline engine::Static<engine::Event<RewardedType>> OnRewardedStateChanged;  // a second late at most

  void Start() override;
  void Update() override;
  RECORD(RewardedAdManager)

 private:
  std::array<bool, static_cast<size_t>(RewardedType::count)> available{};
  float updateTimer = 0;
};
