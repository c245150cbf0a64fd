#pragma once
#include "engine/core/Map.h"
#include "player/items/ItemTypes.h"
#include "player/rewards/RemoteRewardData.h"

class Item;

// What everything is worth in everything else. Two things tie all prices together: the gem price of a silver key, and
// what one run at a stage yields of each resource ("gameplay"). Amounts are not whole numbers; one that can't be had
// comes out as infinity.
class MetaConverter {
 public:
  static constexpr int gameplayUniqueRewardCount = 5;

  static float ConvertGameplayToGold(float amount, int stage);
  static float ConvertGameplayToXp(float amount, int stage);
  static float ConvertGameplayToBlueprint(float amount, int stage);
  static float ConvertGameplayToSilverKey(float amount, int stage);
  static float ConvertGameplayToRune(float amount, int stage);
  static float ConvertGoldToGameplay(float amount, int stage);
  static float ConvertXpToGameplay(float amount, int stage);
  static float ConvertBlueprintToGameplay(float amount, int stage);
  static float ConvertSilverKeyToGameplay(float amount, int stage);
  static float ConvertRuneToGameplay(float amount, int stage);

  static float ConvertGemToSilverKey(float amount);
  static float ConvertSilverKeyToGem(float amount);
  static float ConvertGameplayToGem(float amount, int stage);
  static float ConvertGemToGameplay(float amount, int stage);
  static float ConvertGemToGold(float amount, int stage);
  static float ConvertGoldToGem(float amount, int stage);
  static float ConvertGemToBlueprint(float amount, int stage);
  static float ConvertBlueprintToGem(float amount, int stage);
  static float ConvertGemToXP(float amount, int stage);
  static float ConvertXPToGem(float amount, int stage);
  static float ConvertGemToRune(float amount, int stage);
  static float ConvertRuneToGem(float amount, int stage);

  static float ConvertGemToReviveToken(float amount);
  static float ConvertReviveTokenToGem(float amount);
  static float ConvertGemToRerollToken(float amount);
  static float ConvertRerollTokenToGem(float amount);
  static float ConvertGemToGoldKey(float amount);
  static float ConvertGoldKeyToGem(float amount);
  static float ConvertGemToSmallHeroKey(float amount);
  static float ConvertSmallHeroKeyToGem(float amount);
  static float ConvertGemToMegaHeroKey(float amount);
  static float ConvertMegaHeroKeyToGem(float amount);
  static float ConvertGemToEnchantedKey(float amount);
  static float ConvertEnchantedKeyToGem(float amount);

  static float ConvertGemToEnergy(float amount, int stage);
  static float ConvertEnergyToGem(float amount, int stage);
  static float ConvertGemToGuardToken(float amount, int stage);
  static float ConvertGuardTokenToGem(float amount, int stage);
  static float ConvertOfflineTimeToGameplay(float minutes);
  static float ConvertGemToCommonGear(float amount);
  static float ConvertCommonGearToGem(float amount);
  static float ConvertGemToShard(float amount);
  static float ConvertShardToGem(float amount);
  static int ConvertTierToGem(int tier, int stage);
  static int ConvertHeroTierToGem(int tier, int stage);

  static float ConvertItemsToGem(const engine::List<std::shared_ptr<Item>>& items, int stage);  // all of them together

  static int GetRandomFloatToInt(float value);  // 2.25 is 3 in one case of four

  // What idle time earns. The other two take seconds by stage index, ascending; what doesn't make a whole piece is
  // carried on from one claim to the next.
  static RemoteRewardData GetIdleEarnings(int stage, int minutes = 1440);
  static engine::Map<ItemType, double> GetIdleEarningsFloat(const engine::Map<int, double>& stages,
                                                            const engine::Map<ItemType, double>& remainings);
  static engine::Map<ItemType, double> GetRemainingIdleRewards(const engine::Map<int, double>& stages);
};
