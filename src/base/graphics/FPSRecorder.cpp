#include "base/graphics/FPSRecorder.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/graphics/FPSCounter.h"
#include "engine/core/Time.h"

COMPONENT(FPSRecorder);

namespace {
constexpr int kFramesToIgnore = 200;
}

void FPSRecorder::Awake() {
  if (*instance) (*instance)->Destroy();
  instance = this;
  startFrameCount = engine::Time::Frame();
}

void FPSRecorder::Reset() {
  rates = kNone;
  frameCount = totalFps = 0;
}

void FPSRecorder::Update() {
  if (engine::Time::Frame() < startFrameCount + kFramesToIgnore) return;
  const std::optional<int> rate = FrameRate();
  if (!rate) return;
  totalFps += *rate;
  rates = {totalFps / ++frameCount, std::max(rates.highest, *rate), std::min(rates.lowest, *rate)};
}

std::optional<FPSRecorder::Rates> FPSRecorder::GetFpsInfo() {
  const std::optional<Rates> ended = frameCount > 0 ? std::optional(rates) : std::nullopt;
  Reset();
  return ended;
}

std::string FPSRecorder::GetDeviceFpsString() {
  const std::optional<Rates> info = *instance ? (*instance)->GetFpsInfo() : std::nullopt;
  return info ? fmt::format("{}|{}|{}", info->average, info->highest, info->lowest) : "null|null|null";
}
