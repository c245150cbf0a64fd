#include "base/graphics/FPSCounter.h"

#include <algorithm>
#include <numeric>

#include "engine/core/Time.h"
#include "engine/data/Numbers.h"

COMPONENT(FPSCounter);

std::optional<int> FrameRate() {
  const float delta = engine::Time::UnscaledDelta();
  return delta > 0 ? std::optional(engine::ToInt(1 / delta)) : std::nullopt;
}

void FPSCounter::Update() {
  const std::optional<int> rate = FrameRate();
  if (!rate) return;
  frameRange = std::max(1, frameRange);
  rates.resize(static_cast<size_t>(frameRange));
  next %= rates.size();
  rates[next++] = *rate;
  AverageFPS = std::accumulate(rates.begin(), rates.end(), 0) / frameRange;
  HighestFPS = std::ranges::max(rates);
  LowestFPS = std::ranges::min(rates);
}
