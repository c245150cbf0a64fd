#include "player/rewards/EnchantedChestData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/data/Numbers.h"
#include "player/items/Gear.h"

SAVABLE(EnchantedChestData);

namespace {

// A count below 1 makes nothing sure.
bool IsSure(int counter, int openCount) { return openCount >= 1 && counter >= openCount; }

}  // namespace

void EnchantedChestData::LoadRemoteData() {
  remoteData = orvell::ReadConfig<RemoteEnchantedChestData>(orvell::OrvellFramework::Settings().enchantedChestConfig);
}

int EnchantedChestData::GetPrice(bool several) const {
  if (!remoteData.IsOffered()) return 0;
  if (!several) return remoteData.singleChestGemCost;
  return remoteData.multipleChestAmount < 1 ? 0 : remoteData.multipleChestGemCost;
}

ItemList EnchantedChestData::GetRewards() {
  if (!remoteData.IsOffered()) throw engine::Error("nothing says what an enchanted chest holds");
  epicCounter = engine::LimitedSum(epicCounter, 1);
  enchantedCounter = engine::LimitedSum(enchantedCounter, 1);
  totalChestsOpened = engine::LimitedSum(totalChestsOpened, 1);
  const GearPtr gear = Gear::GetGearFromWeightArray(remoteData.rarityWeights);
  if (gear->rarity > ItemRarity::Epic || IsSure(enchantedCounter, remoteData.enchantedDropOpenCount)) {
    gear->rarity = ItemRarity::Epic;
    gear->archetypeIndex = std::clamp(remoteData.archetype - 1, 0, Gear::kEnchantedArchetype);
  }
  if (IsSure(epicCounter, remoteData.epicDropOpenCount)) gear->rarity = ItemRarity::Epic;
  if (gear->rarity == ItemRarity::Epic) epicCounter = 0;
  if (gear->isEnchanted()) enchantedCounter = 0;
  return {gear};
}

int EnchantedChestData::GetEpicIn() const { return std::max(0, remoteData.epicDropOpenCount - epicCounter); }
int EnchantedChestData::GetEnchantedIn() const {
  return std::max(0, remoteData.enchantedDropOpenCount - enchantedCounter);
}
