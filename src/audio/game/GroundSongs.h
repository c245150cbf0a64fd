#pragma once
#include <string>

#include "engine/core/Component.h"
#include "engine/data/Record.h"

// On the ground of a stage: whose songs are heard there.
class GroundSongs final : public engine::Component {
 public:
  std::string songs = "Day";  // or "Night": a state of Day_Night in sounds/music

  void OnEnable() override;
  RECORD(GroundSongs, songs)
};
