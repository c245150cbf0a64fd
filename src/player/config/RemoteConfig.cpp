#include "base/save/SaveLoadManager.h"
#include "engine/data/Json.h"
#include "engine/data/Numbers.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/RemoteFeatures.h"
#include "player/economy/MetaConverter.h"
#include "player/heroes/Hero.h"
#include "player/progress/StageProgressData.h"

void RemoteConfigData::CheckConfig() const {
  const auto check = [](const char* name, int count, int needed) {
    if (count < needed) throw engine::JsonError(fmt::format("{} has {} values instead of {}", name, count, needed));
  };
  check("slotBasePowers", SlotBasePowers.Count(), static_cast<int>(ItemSlot::count));
  check("silverChestGearWeights", SilverChestGearWeights.Count(), 1);
  check("heroRarityMultipliers", HeroRarityMultipliers.Count(), static_cast<int>(HeroRarity::Locked));
  check("heroStarMultipliers", HeroStarMultipliers.Count(), Hero::maxStars);
  check("heroStarLevelLimits", HeroStarLevelLimits.Count(), Hero::maxStars);
  check("stageDifficulties", stageDifficulties.Count(), std::max(1, SaveLoadManager::Refs().GetStageCount()));
  for (const engine::List<double>& each : stageDifficulties) check("stageDifficulties", each.Count(), 2);
}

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
