#include "player/config/StageData.h"

#include <cmath>

#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "player/config/WaveList.h"

ASSET(StageData);

namespace {

constexpr float kRemoteDuration = 8;

const engine::AssetRef& AnyOf(const engine::List<engine::AssetRef>& enemies) {
  return enemies[enemies.Count() < 2 ? 0 : engine::Random::Range(0, enemies.Count())];
}

}  // namespace

const engine::AssetRef& EventData::GetRandomEnemy() const { return AnyOf(enemies); }
const engine::AssetRef& WaveData::GetRandomEnemy() const { return AnyOf(enemies); }

void StageData::OnLoaded() {
  if (waveListRef.IsValid()) {
    const auto list = engine::Assets::Load<WaveList>(waveListRef);
    if (!stageWaveData) stageWaveData = engine::List<ChapterWaveData>::New();
    while (stageWaveData.Count() < kWaves) stageWaveData.Add(list->Make(stageWaveData.Count(), *this));
  }
  if (stageWaveData.Count() != 0 && stageWaveData.Count() != kWaves) {
    throw engine::Error(engine::FillIn("stageWaveData: a stage has {0} waves, not {1}", kWaves, stageWaveData.Count()));
  }
  for (int i = 0; i < stageWaveData.Count(); i++) {
    const ChapterWaveData& wave = stageWaveData[i];
    if (wave.enemyCount.Count() == wave.enemies.Count()) continue;
    throw engine::Error(engine::FillIn("stageWaveData[{0}]: each of its enemies needs its enemyCount", i));
  }
}

float ChapterWaveData::GetDuration(float waveDuration) const {
  return std::abs(duration - kRemoteDuration) < 0.02f ? waveDuration : duration;
}
