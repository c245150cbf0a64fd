#include "player/PlayerTest.h"

#include <cctype>
#include <cmath>

#include "base/texts/LanguageManager.h"

namespace {

constexpr int kGerman = 5;

// Each word grows by itself, so that lines still break. Tags and places for values stay.
std::string Lengthen(const std::string& text) {
  std::string longer;
  float missing = 0;
  char closing = 0;
  const auto endWord = [&] {
    longer.append(static_cast<size_t>(missing), 'n');
    missing -= std::floor(missing);
  };
  for (const char letter : text) {
    if (!closing && (letter == '<' || letter == '{')) closing = letter == '<' ? '>' : '}';
    const bool isLetter = !closing && !std::isspace(static_cast<unsigned char>(letter));
    isLetter ? void(missing += 0.4f) : endWord();
    if (letter == closing) closing = 0;
    longer += letter;
  }
  endWord();
  return longer;
}

constexpr const char* kEconomy = R"({
  "formulasVersion": 2, "basePower": 30, "baseHealth": 100, "slotBasePowers": "2, 2, 2, 2, 2, 2",
  "gearUpgradePowerBase": 1, "gearTierPowerBase": 1, "gearBlueprintCostRepeat": 1, "gearBlueprintCostSplit": 1000,
  "gearUpgradeGoldBase": 10, "permaUpgradeGoldBase": 100, "permaPowerBase": 1, "permanentUpgradeArmorBase": 0.5,
  "permanentUpgradePattern": "1,1,2,2,2,3,3,4", "heroUpgradeGoldCostBase": 100, "heroRuneCostMultiplier": 5,
  "heroStarLevelLimits": "20, 40, 60, 80, 100", "levelRequirementIncrease": 0.1, "levelRequirementPower": 2,
  "energyPerPlay": 5, "maxEnergy": 30, "premiumMaxEnergy": 60, "secondsPerEnergy": 300, "wavesPerBlueprint": 10,
  "wavesPerRune": 12, "ChestRewardProgressRequirement": 100, "silverChestGearWeights": "0, 1",
  "goldChestGearWeights": "0, 0, 1", "CommonKeyGemValue": 60, "rewards": {
    "gameplayRewards": { "default": { "experience": 40, "gold": 200 } },
    "smallChestRewards": { "default": { "gold": 150, "blueprintArray": [0, 1, 2], "gearChest": 1 } },
    "megaChestRewards": { "default": { "gold": 1500, "gear": "0, 0, 1" } },
    "levelUpRewards": { "default": { "gem": 15, "energy": 5 }, "4": { "silverKey": 1, "reviveToken": 2 } },
    "milestoneRewards": [{ "default": { "gold": 600 } }, { "default": { "gem": 20, "heroSmallKey": 1 } },
                         { "default": { "rune": 7, "gearDataList": [{ "slot": 4, "rarity": 3, "level": 1 }] } }] } })";

constexpr const char* kHeroShop = R"({ "smallChestPrice": 80, "smallChest10Price": 720, "smallChestWeight": [1, 0, 0],
  "megaChestPrice": 300, "megaChest10Price": 2700, "megaChestWeight": [0, 1, 0], "inXOpens": 5,
  "shardCostsForStarUp": [10, 20, 30, 40, 50] })";
constexpr const char* kEnchantedChest = R"({ "active": true, "singleChestGemCost": 300, "multipleChestGemCost": 500,
  "multipleChestAmount": 2, "epicDropOpenCount": 5, "enchantedDropOpenCount": 15, "archetype": 5,
  "rarityWeights": [0, 0, 1, 0, 0] })";

}  // namespace

void PlayerTest::UseRoundNumbers() {
  Configure(engine::Json::Parse(kEconomy));
  orvell::OrvellFrameworkSettings& settings = orvell::OrvellFramework::Settings();
  settings.heroShopConfig = kHeroShop;
  settings.enchantedChestConfig = kEnchantedChest;
  settings.spellConfig = R"({ "spells": { "1": ["FROSTBOLT"], "2": ["METEOR", "TORNADO"] } })";
  settings.smallChestRewardedMaxAttempt = settings.smallHeroChestRewardedMaxAttempt = settings.goldFreeMaxAttempt = 1;
  settings.megaChestRewardedMaxAttempt = 0;
  settings.goldFreeCooldown = settings.megaChestRewardedCooldown = 3600;
}

void PlayerTest::UseLongTexts() {
  engine::Json file = engine::Json::Parse(engine::Assets::ReadText("texts/enUS"), true);
  for (auto& [key, text] : file.Find("texts")->AsObject()) text = Lengthen(text.AsText());
  CopyAssets();
  WriteAsset("texts/deDE.json", file.ToText());
  LanguageManager::ChangeLanguage(kGerman);
}
