#include "base/save/SaveLoadManager.h"
#include "engine/data/Json.h"
#include "engine/data/Numbers.h"
#include "player/config/GameSettings.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/RemoteFeatures.h"
#include "player/economy/MetaConverter.h"
#include "player/heroes/Hero.h"
#include "player/progress/StageProgressData.h"

namespace {

void CheckCount(const char* name, int count, int needed) {
  if (count < needed) throw engine::JsonError(fmt::format("{} has {} values instead of {}", name, count, needed));
}

// Whether anything can be drawn by these weights.
bool AreWeights(const engine::List<int>& weights) {
  return std::any_of(weights.begin(), weights.end(), [](int weight) { return weight > 0; });
}
void CheckWeights(const char* name, const engine::List<int>& weights) {
  if (!AreWeights(weights)) throw engine::JsonError(fmt::format("{} has no value above 0", name));
}

}  // namespace

void RemoteConfigData::CheckConfig() const {
  CheckCount("slotBasePowers", SlotBasePowers.Count(), static_cast<int>(ItemSlot::count));
  CheckWeights("silverChestGearWeights", SilverChestGearWeights);
  CheckCount("heroRarityMultipliers", HeroRarityMultipliers.Count(), static_cast<int>(HeroRarity::Locked));
  CheckCount("heroStarMultipliers", HeroStarMultipliers.Count(), Hero::maxStars);
  CheckCount("heroStarLevelLimits", HeroStarLevelLimits.Count(), Hero::maxStars);
  CheckCount("stageDifficulties", stageDifficulties.Count(), std::max(1, SaveLoadManager::Refs().GetStageCount()));
  for (const engine::List<double>& each : stageDifficulties) CheckCount("stageDifficulties", each.Count(), 2);
  if (energyPerPlay > maxEnergy) throw engine::JsonError("a run costs more energy than anybody can have");
  if (!(converterValues.SilverKey_coef >= 0 &&
        converterValues.SilverKey_coef + converterValues.SilverKey_intercept > 0)) {
    throw engine::JsonError("runs bring no keys, by which all else is priced");
  }
  rewards.CheckConfig();
}

void RemoteHeroShopData::CheckConfig() const {
  for (const auto& [name, weights] :
       {std::pair{"smallChestWeight", smallChestWeight}, {"megaChestWeight", megaChestWeight}}) {
    CheckWeights(name, weights);
    const int rarities = static_cast<int>(HeroRarity::Locked);
    if (weights.Count() > rarities) throw engine::JsonError(fmt::format("{} has more than {} values", name, rarities));
  }
  CheckCount("shardCostsForStarUp", shardCostsForStarUp.Count(), Hero::maxStars);
}

bool RemoteEnchantedChestData::IsOffered() const {
  return active && singleChestGemCost > 0 && AreWeights(rarityWeights);
}

void RemoteEnchantedChestData::CheckConfig() const {
  if (!active) return;
  CheckWeights("rarityWeights", rarityWeights);
  CheckCount("rarityWeights", rarityWeights.Count(), static_cast<int>(ItemRarity::Epic) + 2);
  for (const int number : {singleChestGemCost, multipleChestGemCost, multipleChestAmount, archetype}) {
    if (number < 1) throw engine::JsonError("a price, the number of several chests or the archetype is below 1");
  }
}

void BossRushDataSetting::CheckConfig() const { CheckCount("xpGainCurve", xpGainCurve.Count(), 4); }

float RemoteConfigData::GetStageWaveDuration(int stageId) const {
  return waveDurationOverrides.Get(std::to_string(stageId + 1), waveDuration);
}

int RemoteConfigData::GetEnergyPopupGemCost() const {
  const int stage = Saved<StageProgressData>().GetLastUnlockedStageIndex();
  const float price =
      1 / MetaConverter::ConvertGemToEnergy(1, stage) * static_cast<float>(energyPopupEnergyWithGemAmount) / 5;
  return engine::WrapMultiply(engine::RoundToInt(price), 5);
}

void RemoteSpellConfigData::CheckConfig() const {
  const auto* first = spells.Find("1");
  if (!first || first->IsEmpty()) throw engine::JsonError("a new player has no spells");
}

void RemoteWallConfigData::CheckConfig() const {
  constexpr float kLeast = 5;  // half of the narrowest arena in which a hero can get out of the way
  for (const WallInfo& each : WallInfos) {
    const bool isWide = each.StageWallType == StageWallType::HORIZONTAL || each.HalfWidth >= kLeast;
    const bool isHigh = each.StageWallType == StageWallType::VERTICAL || each.HalfHeight >= kLeast;
    if (!isWide || !isHigh) throw engine::JsonError(fmt::format("stage {} has no room", each.StageIndex));
  }
}

const WallInfo* RemoteWallConfigData::GetWallInfo(int level) const {
  for (WallInfo& each : WallInfos) {
    if (each.StageIndex == level) return &each;
  }
  return nullptr;
}
