#pragma once
#include "TestGame.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/content/Assets.h"
#include "player/config/GameSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/items/MakeGear.h"

// A new player in a small economy: 30 attack and 100 health without gear, 10 gold and some blueprints for each level.
class ItemTestGame : public TestGame {
 protected:
  using enum ItemSlot;
  using ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Epic, ItemRarity::Legendary,
      ItemRarity::Artifact;

  ItemTestGame() { Start(1); }

  // `formulas`: the set of formulas, 1 or 2.
  static void Start(int formulas) {
    orvell::OrvellFramework::UseShippedSettings();
    orvell::OrvellFramework::Settings().maxPermaLevel = 0;
    orvell::OrvellFramework::Settings().statsDisplayType = std::nullopt;
    orvell::OrvellFramework::Settings().simConfigJson = fmt::format(R"({{
      "formulasVersion": {}, "basePower": 30, "baseHealth": 100, "slotBasePowers": "10,20,20,20,10,10",
      "gearUpgradeGoldCost": 10, "gearBlueprintCostRepeat": 5, "gearBlueprintCostSplit": 10, "gearUpgradeGoldBase": 10,
      "gearPowerTierDamping": 2, "gearPowerLevelImpact": 1, "gearPowerIncrease": 1, "gearUpgradePowerBase": 1,
      "gearTierPowerBase": 1, "permaPowerBase": 1, "heroPowerBase": 1.02, "heroHealthBase": 1.01, "heroStarMultipliers": "1,1,1,1,1", "heroRarityMultipliers": "1,1,1,1",
      "heroStarLevelLimits": "10,20,30,40,50", "secondsPerEnergy": 300, "energyPerPlay": 5, "maxEnergy": 30,
      "premiumMaxEnergy": 60, "levelRequirementIncrease": 1, "levelRequirementPower": 2,
      "stageDifficulties": [[1, 10]] }})",
                                                                    formulas);
    const auto settings = std::make_shared<GameSettings>();
    settings->itemSettings = *engine::Assets::Load<ItemSettings>("items/ItemSettings");
    settings->heroSettings.walkingSpeed = 5;
    settings->heroSettings.lootRadius = 50;
    SaveLoadManager::SetRefs(settings);
    SaveLoadManager::Initialize();
  }

  static GearsData& gears() { return Saved<GearsData>(); }
  static CurrencyData& wallet() { return Saved<CurrencyData>(); }

  static GearPtr Make(ItemSlot slot, ItemRarity rarity = Common, int archetype = 0, int level = 1, int subRarity = 0) {
    return MakeGear(slot, rarity, level, archetype, subRarity);
  }
  static GearPtr Own(ItemSlot slot, ItemRarity rarity = Common, int archetype = 0, int level = 1, int subRarity = 0) {
    return OwnGear(slot, rarity, level, archetype, subRarity);
  }
};
