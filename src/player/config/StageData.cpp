#include "player/config/StageData.h"

#include <cmath>

#include "engine/content/Assets.h"

ASSET(StageData);

namespace {

constexpr float kRemoteDuration = 8;

}  // namespace

const engine::AssetRef& StageData::BossRef(int milestone) const {
  return milestone == 0 ? boss1Ref : milestone == 1 ? boss2Ref : boss3Ref;
}

float ChapterWaveData::GetDuration(float waveDuration) const {
  return std::abs(duration - kRemoteDuration) < 0.02f ? waveDuration : duration;
}
