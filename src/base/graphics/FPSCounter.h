#pragma once
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/data/Record.h"

// Frames a second, as the last frame tells it. Nothing for one that took no time.
std::optional<int> FrameRate();

// The frame rate of late.
class FPSCounter final : public engine::Component {
 public:
  int frameRange = 60;  // average over so many frames; missing ones count as 0
  int AverageFPS = 0, HighestFPS = 0, LowestFPS = 0;

  void Update() override;
  RECORD(FPSCounter, frameRange)

 private:
  std::vector<int> rates;
  size_t next = 0;
};
