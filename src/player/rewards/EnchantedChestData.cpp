#include "player/rewards/EnchantedChestData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/data/Numbers.h"
#include "player/items/Gear.h"
#include "player/rewards/Chests.h"

SAVABLE(EnchantedChestData);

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
  const bool isEpicSure = GetEpicIn() == 1, isEnchantedSure = GetEnchantedIn() == 1;
  epicCounter = engine::LimitedSum(epicCounter, 1);
  enchantedCounter = engine::LimitedSum(enchantedCounter, 1);
  totalChestsOpened = engine::LimitedSum(totalChestsOpened, 1);
  const GearPtr gear = Gear::GetGearFromWeightArray(remoteData.rarityWeights);
  if (gear->rarity > ItemRarity::Epic || isEnchantedSure) {
    gear->rarity = ItemRarity::Epic;
    gear->archetypeIndex = std::clamp(remoteData.archetype - 1, 0, Gear::kEnchantedArchetype);
  }
  if (isEpicSure) gear->rarity = ItemRarity::Epic;
  if (gear->rarity == ItemRarity::Epic) epicCounter = 0;
  if (gear->isEnchanted()) enchantedCounter = 0;
  return {gear};
}

int EnchantedChestData::GetEpicIn() const { return Chests::SureIn(remoteData.epicDropOpenCount, epicCounter); }
int EnchantedChestData::GetEnchantedIn() const {
  return Chests::SureIn(remoteData.enchantedDropOpenCount, enchantedCounter);
}
