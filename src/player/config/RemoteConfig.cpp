#include "base/save/SaveLoadManager.h"
#include "engine/data/Numbers.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/RemoteFeatures.h"
#include "player/economy/MetaConverter.h"
#include "player/progress/StageProgressData.h"

float RemoteConfigData::GetStageWaveDuration(int stageId) const {
  return waveDurationOverrides.Get(std::to_string(stageId + 1), waveDuration);
}

int RemoteConfigData::GetEnergyPopupGemCost() const {
  const int stage = Saved<StageProgressData>().GetLastUnlockedStageIndex();
  const float price =
      1 / MetaConverter::ConvertGemToEnergy(1, stage) * static_cast<float>(energyPopupEnergyWithGemAmount) / 5;
  return engine::WrapMultiply(engine::RoundToInt(price), 5);
}

const WallInfo* RemoteWallConfigData::GetWallInfo(int level) const {
  for (WallInfo& each : WallInfos) {
    if (each.StageIndex == level) return &each;
  }
  return nullptr;
}
