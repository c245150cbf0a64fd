#pragma once
#include "engine/core/Component.h"
#include "engine/core/Map.h"
#include "engine/ui/Image.h"
#include "player/progress/CustomEventTracker.h"

// A picture of what opens the tiers of this season.
class SeasonTask final : public engine::Component {
 public:
  using Needs = engine::Image;
  engine::Map<CustomEventType, engine::AssetRef> pictures;

  void OnEnable() override;
  RECORD(SeasonTask, pictures)
};
