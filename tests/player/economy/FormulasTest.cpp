#include "Golden.h"
#include "engine/core/Random.h"
#include "player/PlayerTest.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/economy/MetaConverter.h"
#include "player/economy/Utils.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"

using engine::Json;
using Formulas = EconomyFormulas;
using Convert = MetaConverter;

namespace {

// All values differ and none is 1, so that each has an effect of its own.
constexpr const char* kNumbers = R"({
  "basePower": 30, "baseHealth": 100, "slotBasePowers": "2, 3, 5, 7, 11, 13", "economyStageIncrease": 0.3,
  "gearUpgradePowerBase": 1.06, "gearTierPowerBase": 1.15, "gearPowerTierDamping": 2.5, "gearPowerLevelImpact": 3,
  "gearPowerIncrease": 1.05, "gearUpgradeGoldBase": 17, "gearUpgradeGoldCost": 110, "gearUpgradeGoldCostPow": 60,
  "gearBlueprintCostRepeat": 2, "gearBlueprintCostSplit": 40, "permaPowerBase": 1.03, "permaUpgradeGoldBase": 19,
  "PermanentUpgradeStartPrice": 150, "permanentUpgradeGoldCostPow": 300, "PermanentUpgradeNodePriceChange": 50,
  "heroPowerBase": 1.02, "heroPowerUpgradeIncrease": 0.01, "heroHealthBase": 0.2, "heroHealthUpgradeIncrease": 0.03,
  "heroUpgradeGoldCostBase": 23, "heroUpgradeGoldCost": 200, "heroUpgradeGoldCostPow": 90, "heroRuneCostMultiplier": 5,
  "heroRuneCostRepeat": 4, "heroRuneCostSplit": 12, "heroRarityMultipliers": "1.1, 1.2, 1.3, 1",
  "heroStarMultipliers": "1.4, 1.5, 1.6, 1.7, 1.8", "heroStarLevelLimits": "20, 40, 60, 80, 100",
  "levelRequirementIncrease": 0.15, "levelRequirementPower": 1.9, "energyPerPlay": 6, "CommonKeyGemValue": 60,
  "GoldKeyGemValue": 310, "ReviveTokenGemValue": 29, "ReRollTokenGemValue": 15, "GuardTokenEnergyValue": 14,
  "energyPopupEnergyWithGemAmount": 500,
  "silverChestGearWeights": "4, 3, 2, 1", "maxEarningsHour": 24, "converterValues": {
    "Gold_intercept": 10, "Gold_coef": 150, "Exp_intercept": 25, "Exp_coef": 2, "Blueprint_intercept": 9,
    "Blueprint_coef": 0.5, "SilverKey_intercept": 0.1, "SilverKey_coef": 0.004, "Rune_intercept": 6, "Rune_coef": 0.2 },
  "permanentUpgradePattern": "1,1,2,2,2,3,3,4", "permanentUpgradePowerBase": 3, "permanentUpgradeHealthBase": 11,
  "permanentUpgradeArmorBase": 0.3, "permanantUpgradePowerIncrease": 1.05, "stageDifficulties": [[30, 60]] })";

class FormulasTest : public PlayerTest {
 protected:
  // Gear, talents and a hero who all give something.
  static void Equip(int stars) {
    auto settings = std::make_shared<GameSettings>(SaveLoadManager::Refs());
    settings->itemSettings.rarityPower = {{ItemRarity::Rare, 12}, {ItemRarity::Legendary, 25}};
    settings->itemSettings.enchantedRarityPower = {{ItemRarity::Rare, 17}};
    settings->majorTalents = {{0, TalentType::DASH, 3}, {1, TalentType::GREED, 7}};
    settings->heroSettings.startingHeroData.starBonusStats = {{StatType::Dodge, 4}};
    SaveLoadManager::SetRefs(settings);
    SaveLoadManager::Initialize();
    auto& gears = Saved<GearsData>();
    for (int slot = 0; slot < GearsData::kSlots; slot++) {
      const auto gear = std::make_shared<Gear>();
      gear->slot = static_cast<ItemSlot>(slot);
      gear->rarity = static_cast<ItemRarity>(slot);
      gear->level = slot + 1;
      gear->archetypeIndex = slot == 2 ? Gear::kEnchantedArchetype : 0;
      gears.equippedGears[static_cast<size_t>(slot)] = gear;
    }
    Saved<ConvertedPlayerData>().level = 3;
    for (const int group : {0, 1}) {
      for (TalentData& talent : Saved<TalentsData>().talentGroupData[group]->talents) talent.purchased = true;
    }
    auto& heroes = Saved<HeroesData>();
    heroes.heroesDict[HeroType::Dived] = std::make_shared<Hero>(HeroType::Dived, true, stars, 6);
    heroes.GetCurrentHero()->LoadData();
  }
};

// What everything costs, is worth and gives: golden/formulas.txt, by both sets of formulas.
TEST_F(FormulasTest, GiveWhatTheyGave) {
  UseSteadyNumbers();
  SaveLoadManager::Initialize();
  const std::pair<const char*, std::function<double(int)>> ofLevels[] = {
      {"blueprints for gear", &Formulas::GetBlueprintCountToLevelUp},
      {"gold for gear", &Formulas::GetGoldAmountToLevelUpGear},
      {"gold for a hero", &Formulas::GetGoldAmountToLevelUpHero},
      {"runes for a hero", &Formulas::GetRuneAmountToHeroLevelUp},
      {"all gold for him", [](int n) { return Formulas::SumOfLevels(n, &Formulas::GetGoldAmountToLevelUpHero); }},
      {"experience", &Formulas::GetXpRequiredForNextLevel},
      {"gold for a talent", [](int n) { return Formulas::GetGoldAmountToLevelUpTalent(n, 3, 4); }},
      {"what gear gives",
       [](int n) { return Formulas::GetMainStatValue(n, ItemSlot::Glove, ItemRarity::Epic, 1, false); }},
      {"enchanted", [](int n) { return Formulas::GetMainStatValue(n, ItemSlot::Weapon, ItemRarity::Rare, 0, true); }},
      {"a hero's attack", [](int n) { return Formulas::GetHeroAttackMultiplier(n, 3, HeroRarity::Adept); }},
      {"a hero's health", [](int n) { return Formulas::GetHeroHpMultiplier(n, 2, HeroRarity::Master); }}};
  using Rate = float (*)(float, int);
  const std::pair<const char*, Rate> rates[] = {{"runs to gold", &Convert::ConvertGameplayToGold},
                                                {"runs to experience", &Convert::ConvertGameplayToXp},
                                                {"runs to blueprints", &Convert::ConvertGameplayToBlueprint},
                                                {"runs to silver keys", &Convert::ConvertGameplayToSilverKey},
                                                {"runs to runes", &Convert::ConvertGameplayToRune},
                                                {"gold to runs", &Convert::ConvertGoldToGameplay},
                                                {"experience to runs", &Convert::ConvertXpToGameplay},
                                                {"blueprints to runs", &Convert::ConvertBlueprintToGameplay},
                                                {"silver keys to runs", &Convert::ConvertSilverKeyToGameplay},
                                                {"runes to runs", &Convert::ConvertRuneToGameplay},
                                                {"runs to gems", &Convert::ConvertGameplayToGem},
                                                {"gems to runs", &Convert::ConvertGemToGameplay},
                                                {"gems to gold", &Convert::ConvertGemToGold},
                                                {"gems to blueprints", &Convert::ConvertGemToBlueprint},
                                                {"gems to experience", &Convert::ConvertGemToXP},
                                                {"gems to runes", &Convert::ConvertGemToRune},
                                                {"gems to energy", &Convert::ConvertGemToEnergy},
                                                {"gems to night guards", &Convert::ConvertGemToGuardToken}};
  const std::pair<const char*, float (*)(float)> prices[] = {{"a silver key", &Convert::ConvertSilverKeyToGem},
                                                             {"a revival", &Convert::ConvertReviveTokenToGem},
                                                             {"other skills", &Convert::ConvertRerollTokenToGem},
                                                             {"a mega key", &Convert::ConvertGoldKeyToGem},
                                                             {"a hero key", &Convert::ConvertSmallHeroKeyToGem},
                                                             {"a grand hero key", &Convert::ConvertMegaHeroKeyToGem},
                                                             {"an enchanted key", &Convert::ConvertEnchantedKeyToGem},
                                                             {"common gear", &Convert::ConvertCommonGearToGem},
                                                             {"a shard", &Convert::ConvertShardToGem},
                                                             {"an hour away", &Convert::ConvertOfflineTimeToGameplay}};
  std::string lines;
  for (const int set : {1, 2}) {
    Configure(Json::Parse(kNumbers));
    Configure(Json::Object{{"formulasVersion", set}});
    lines += fmt::format("set {}\n", set);
    const auto add = [&lines](const char* name, std::initializer_list<double> values) {
      lines += std::string("  ") + name + ":";
      for (const double value : values) lines += fmt::format(" {:.5g}", value);
      lines += "\n";
    };
    for (const auto& [name, formula] : ofLevels) add(name, {formula(1), formula(2), formula(7), formula(30)});
    for (const auto& [name, rate] : rates) add(name, {double{rate(60, 0)}, double{rate(60, 7)}});
    for (const auto& [name, price] : prices) add(name, {double{price(60)}});
    for (const int tier : {0, 1, 3}) {
      add("a tier of gear, of heroes",
          {double(Convert::ConvertTierToGem(tier, 2)), double(Convert::ConvertHeroTierToGem(tier, 2))});
    }
    for (const int stage : {0, 7}) {
      Saved<StageProgressData>().lastUnlockedStage = stage;
      add("a refill of energy", {double(SaveLoadManager::remoteConfigData().GetEnergyPopupGemCost())});
    }
    Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;  // without heroes there are no runes
    const engine::Random::Scope luck(1);
    const RemoteRewardData idle = Convert::GetIdleEarnings(3, 600);
    add("idle", {double(idle.gold), double(idle.experience), double(idle.blueprint), double(idle.gearCommon),
                 double(idle.rune)});
    for (const int stars : {0, 2}) {
      Equip(stars);
      const BaseStats& stats = Saved<GearsData>().RecalculateAndGetBaseStats();
      add("attack and health", {stats.attackPower, stats.maxHealth});
      add("speed, reach, armor, dodge",
          {double{stats.movementSpeed}, double{stats.lootRadius}, double{stats.damageReduction}, double{stats.dodge}});
      add("compared with the stage", {Saved<GearsData>().GetPowerRatio()});
    }
    Saved<FeatureUnlockData>().newFeaturePopupHeroComplete = true;  // set again, since Equip has started a new player
    const engine::Map<int, double> away{{0, 3600.0}, {2, 7200.0}};
    const engine::Map<ItemType, double> rest = Convert::GetRemainingIdleRewards(away),
                                        earned = Convert::GetIdleEarningsFloat(away, rest);
    for (const auto& [item, amount] : earned) add(engine::EnumName(item).c_str(), {amount, rest.Get(item)});
    for (const char* type : {"Direct", "Log2", "Percentage", "PseudoLineer", "TrueLineer"}) {
      orvell::OrvellFramework::Settings().statsDisplayType = type;
      add(type, {Utils::GetDisplayValue(200, true, true, false), Utils::GetDisplayValue(300, false, true, false),
                 Utils::GetDisplayValue(1.5, true, false, false), Utils::GetDisplayValue(0.25, false, false, true)});
    }
  }
  ExpectGolden("formulas", lines);
}

}  // namespace
