#include "player/config/StageData.h"

#include <cmath>

#include "engine/content/Assets.h"
#include "engine/core/Random.h"

ASSET(StageData);

namespace {

constexpr float kRemoteDuration = 8;

const engine::AssetRef& AnyOf(const engine::List<engine::AssetRef>& enemies) {
  return enemies[enemies.Count() < 2 ? 0 : engine::Random::Range(0, enemies.Count())];
}

}  // namespace

const engine::AssetRef& EventData::GetRandomEnemy() const { return AnyOf(enemies); }
const engine::AssetRef& WaveData::GetRandomEnemy() const { return AnyOf(enemies); }

const engine::AssetRef& StageData::BossRef(int milestone) const {
  return milestone == 0 ? boss1Ref : milestone == 1 ? boss2Ref : boss3Ref;
}

float ChapterWaveData::GetDuration(float waveDuration) const {
  return std::abs(duration - kRemoteDuration) < 0.02f ? waveDuration : duration;
}
