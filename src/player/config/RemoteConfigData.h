#pragma once
#include <string>

#include "base/settings/CommaList.h"
#include "engine/data/Record.h"
#include "player/rewards/RemoteRewards.h"

// What a run yields of a resource: slope per stage and value at stage 0.
struct ConverterValues {
  float Gold_coef = 0, Gold_intercept = 0;
  float Exp_coef = 0, Exp_intercept = 0;
  float Blueprint_coef = 0, Blueprint_intercept = 0;
  float SilverKey_coef = 0, SilverKey_intercept = 0;
  float Rune_coef = 0, Rune_intercept = 0;
  RECORD(ConverterValues, Gold_coef, Gold_intercept, Exp_coef, Exp_intercept, Blueprint_coef, Blueprint_intercept,
         SilverKey_coef, SilverKey_intercept, Rune_coef, Rune_intercept)
};

// The numbers that the economy is tuned by. Their values and what they are for: assets/settings/framework.json.
struct RemoteConfigData {
  float basePower = 0, baseHealth = 0;
  CommaList<float> SlotBasePowers;  // by ItemSlot
  float economyStageIncrease = 0;
  int gameplayBoxGoldEarning = 0;
  float gameplayChestGoldEarnings = 0;
  float wavesPerBlueprint = 0;
  float ChestRewardProgressRequirement = 0;

  float gearUpgradeGoldCost = 0, gearUpgradeGoldCostPow = 0;
  float gearBlueprintCostRepeat = 0, gearBlueprintCostSplit = 0;
  float gearPowerTierDamping = 0, gearPowerLevelImpact = 0, gearPowerIncrease = 0;

  float permanentUpgradeGoldCostPow = 0, PermanentUpgradeNodePriceChange = 0, PermanentUpgradeStartPrice = 0;
  float permanantUpgradePowerIncrease = 0;
  float permanentUpgradePowerBase = 0, permanentUpgradeHealthBase = 0, permanentUpgradeArmorBase = 0;
  std::string permanentUpgradePattern;

  int energyPerPlay = 0, maxEnergy = 0, premiumMaxEnergy = 0, secondsPerEnergy = 0;
  int energyPopupEnergyWithGemAmount = 0, energyPopupEnergyWithAdAmount = 0;
  float levelRequirementIncrease = 0, levelRequirementPower = 0;
  float positiveEnforcerStrength = 0, negativeEnforcerStrength = 0;
  int enemyHealthMultiplier = 0, enemyDamageMultiplier = 0;  // of every wave; 3 and 30 are neutral
  float enemyDamageRise = 0;  // growth of the enemies' damage from stage to stage, as a power of the expected attack
  int nightGuardMinutes = 0, maxEarningsHour = 0;
  float waveDuration = 0;

  CommaList<int> SilverChestGearWeights, GoldChestGearWeights;  // by ItemRarity
  float GuardTokenEnergyValue = 0;
  int GoldKeyGemValue = 0, CommonKeyGemValue = 0, ReviveTokenGemValue = 0, ReRollTokenGemValue = 0;
  int Boss1GoldDrop = 0, Boss2GoldDrop = 0, Boss3GoldDrop = 0;

  float wavesPerRune = 0;
  float eventThingsPerRun = 60;  // of what an event lets players collect; a publisher's configuration may lack it
  float heroRuneCostRepeat = 0, heroRuneCostSplit = 0;
  float heroUpgradeGoldCost = 0, heroUpgradeGoldCostPow = 0;
  float gearUpgradePowerBase = 0, gearTierPowerBase = 0, permaPowerBase = 0;
  float heroPowerBase = 0, heroPowerUpgradeIncrease = 0, heroHealthBase = 0, heroHealthUpgradeIncrease = 0;
  float heroShardCostBase = 0, heroShardCostMultiplier = 0;
  int formulasVersion = 0;  // 2, or the first set of formulas
  int gearUpgradeGoldBase = 0, permaUpgradeGoldBase = 0, heroUpgradeGoldCostBase = 0;
  float heroPowerStarIncrease = 0, heroRuneCostMultiplier = 0;
  CommaList<float> HeroRarityMultipliers, HeroStarMultipliers;  // by HeroRarity; by stars, from 1
  CommaList<int> HeroStarLevelLimits;

  RemoteRewards rewards;
  ConverterValues converterValues;
  engine::List<engine::List<double>> stageDifficulties;  // lowest and highest of each stage

  float GetStageWaveDuration(int stageId) const;
  int GetEnergyPopupGemCost() const;
  void CheckConfig() const;  // throws when nobody could play by it

 private:
  engine::Map<std::string, float> waveDurationOverrides;  // by stage number, from 1

  RECORD(RemoteConfigData, basePower, baseHealth, (SlotBasePowers, Key("slotBasePowers")), economyStageIncrease,
         gameplayBoxGoldEarning, gameplayChestGoldEarnings, wavesPerBlueprint, ChestRewardProgressRequirement,
         gearUpgradeGoldCost, gearUpgradeGoldCostPow, gearBlueprintCostRepeat, gearBlueprintCostSplit,
         gearPowerTierDamping, gearPowerLevelImpact, gearPowerIncrease, permanentUpgradeGoldCostPow,
         PermanentUpgradeNodePriceChange, PermanentUpgradeStartPrice, permanantUpgradePowerIncrease,
         permanentUpgradePowerBase, permanentUpgradeHealthBase, permanentUpgradeArmorBase, permanentUpgradePattern,
         energyPerPlay, maxEnergy, premiumMaxEnergy, secondsPerEnergy, energyPopupEnergyWithGemAmount,
         energyPopupEnergyWithAdAmount, levelRequirementIncrease, levelRequirementPower, positiveEnforcerStrength,
         negativeEnforcerStrength, enemyHealthMultiplier, enemyDamageMultiplier, enemyDamageRise, nightGuardMinutes,
         maxEarningsHour, waveDuration, (SilverChestGearWeights, Key("silverChestGearWeights")),
         (GoldChestGearWeights, Key("goldChestGearWeights")), GuardTokenEnergyValue, GoldKeyGemValue, CommonKeyGemValue,
         ReviveTokenGemValue, ReRollTokenGemValue, Boss1GoldDrop, Boss2GoldDrop, Boss3GoldDrop, wavesPerRune,
         eventThingsPerRun, heroRuneCostRepeat, heroRuneCostSplit, heroUpgradeGoldCost, heroUpgradeGoldCostPow,
         gearUpgradePowerBase, gearTierPowerBase, permaPowerBase, heroPowerBase, heroPowerUpgradeIncrease,
         heroHealthBase, heroHealthUpgradeIncrease, heroShardCostBase, heroShardCostMultiplier, formulasVersion,
         gearUpgradeGoldBase, permaUpgradeGoldBase, heroUpgradeGoldCostBase, heroPowerStarIncrease,
         heroRuneCostMultiplier, (HeroRarityMultipliers, Key("heroRarityMultipliers")),
         (HeroStarMultipliers, Key("heroStarMultipliers")), (HeroStarLevelLimits, Key("heroStarLevelLimits")), rewards,
         converterValues, stageDifficulties, waveDurationOverrides)
};
