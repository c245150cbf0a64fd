#include "player/config/Limits.h"

#include <algorithm>
#include <charconv>

#include "engine/content/Assets.h"
#include "engine/data/Record.h"
#include "engine/data/Text.h"

using engine::Json;

namespace {

struct Limits {
  double least, most;
  std::vector<std::string_view> names;  // names of numbers; each covers all that it holds
};

// No price pays the player, no count overflows.
const Limits kUsual{0, 1e9, {}};

// What can't be 0 or has other limits. They are wide: what is merely unusual may be an event.
const Limits kOthers[] = {
    {10, 1e6, {"baseHealth"}},
    {1, 1e6, {"basePower", "energyPerPlay", "maxEnergy", "secondsPerEnergy", "nightGuardMinutes"}},
    {1, 600, {"waveDuration", "waveDurationOverrides"}},
    {1, 1000, {"enemyHealthMultiplier", "enemyDamageMultiplier", "heroStarLevelLimits"}},
    {0, 1, {"enemyDamageRise"}},
    {0.001, 1000, {"damageMultiplier", "hpMultiplier", "bossDamageMultiplier", "bossHpMultiplier"}},
    {0.1, 10, {"cageStartingScale", "cageTargetScale", "bossBasicAttackCdMultiplier"}},
    {0.1, 100, {"slotBasePowers", "heroRarityMultipliers", "heroStarMultipliers"}},
    {0.5,
     2,
     {"gearUpgradePowerBase", "gearTierPowerBase", "permaPowerBase",
      "heroPowerBase"}},  // the cost of a level, divided by that of the one before
    {1, 1e15, {"stageDifficulties"}},
    // The first level would be free, or the tenth cost more than anybody can gain.
    {0.001, 1, {"levelRequirementIncrease"}},
    {1, 3, {"levelRequirementPower"}},
    // Prices and divisors.
    {1, 1e6, {"CommonKeyGemValue", "GoldKeyGemValue", "ReviveTokenGemValue", "ReRollTokenGemValue"}},
    {1, 1e6, {"smallChestPrice", "smallChest10Price", "megaChestPrice", "megaChest10Price", "shardCostsForStarUp"}},
    {1, 1e6, {"ChestRewardProgressRequirement", "eventThingsPerRun"}},
    {0, 100, {"multipleChestAmount"}},  // so many chests are opened in one moment
    {0.1, 1e6, {"gearBlueprintCostRepeat", "gearBlueprintCostSplit", "GuardTokenEnergyValue"}},
    {0, 100, {"splitPercentage", "directXpGainAmount"}},
    {0, 1000, {"HalfHeight", "HalfWidth"}},                   // walls are built piece by piece
    {-1e6, 1e6, {"converterValues", "WallCamOffset"}},        // lines that may begin below 0
    {-1, 100, {"slot", "archetype"}},                         // -1: drawn by lot
    {-1, 1e9, {"CooldownSeconds", "CooldownSecondsBought"}},  // -1: it doesn't come back
};

const Limits& LimitsOf(std::string_view name, const Limits& ofWhole) {
  const auto found = std::ranges::find_if(
      kOthers, [name](const Limits& each) { return std::ranges::find(each.names, name) != each.names.end(); });
  return found != std::end(kOthers) ? *found : ofWhole;
}

void Check(double number, const Limits& limits) {
  if (number >= limits.least && number <= limits.most) return;
  throw engine::JsonError(fmt::format("{} is not from {} to {}", number, limits.least, limits.most));
}

// Checks the numbers of a list that is stored as text.
void CheckText(std::string_view text, const Limits& limits) {
  for (const std::string_view piece : engine::Split(text, ',')) {
    double number = 0;
    const auto [end, error] = std::from_chars(piece.data(), piece.data() + piece.size(), number);
    if (error == std::errc() && end == piece.data() + piece.size()) Check(number, limits);
  }
}

void CheckValue(const Json& value, const Limits& limits) {
  if (value.IsNumber()) Check(value.AsNumber(), limits);
  if (value.IsText()) CheckText(value.AsText(), limits);
  if (value.IsList()) {
    int index = 0;
    for (const Json& each : value.AsList()) engine::json::At(index++, [&] { CheckValue(each, limits); });
  }
  if (value.IsObject()) {
    for (const auto& [name, each] : value.AsObject()) {
      engine::json::At(name, [&] { CheckValue(each, LimitsOf(name, limits)); });
    }
  }
}

}  // namespace

void CheckNumbers(const Json& configuration) { CheckValue(configuration, kUsual); }

std::vector<std::string> CheckAllNumbers() {
  std::vector<std::string> faults;
  for (const char* folder : {"settings", "services"}) {
    for (const std::string& path : engine::Assets::Below(folder)) {
      const engine::AssetReading reading;
      try {
        CheckNumbers(engine::Assets::ReadFields(path));
      } catch (const engine::Error&) {
        continue;  // the check of single files tells why it can't be read
      }
      for (const std::string& fault : reading.faults) faults.push_back(path + ": " + fault);
    }
  }
  return faults;
}
