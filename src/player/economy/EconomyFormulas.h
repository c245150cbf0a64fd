#pragma once
#include <array>

#include "engine/core/List.h"
#include "player/items/ItemTypes.h"

struct RemoteConfigData;

// The curves of the game's economy: what things cost, how strong they are, how experience grows. Their parameters come
// from the configuration, whose `formulasVersion` chooses between two sets of formulas: 2, or else the first.
class EconomyFormulas {
 public:
  static const RemoteConfigData& config();
  static bool IsSecondSet();

  // A place drawn by weights; the last one when nothing weighs anything, so -1 for an empty list.
  static int GetIndexFromWeightArray(const engine::List<int>& weights, int totalWeight = 0);
  static float GetDropMultiplier(int stage, bool rng = true);

  // Gear. A rarity and the grades within it make one scale from 0 to 11, the cumulative rarity.
  static constexpr std::array<int, 6> subRarities{0, 0, 0, 2, 3, 1};  // the highest grade of each rarity
  // By the cumulative rarity of the piece that is fused one step up: how many further pieces it takes, and whether they
  // must share its archetype and its grade.
  static constexpr std::array<int, 11> mergeItemCount{2, 2, 2, 1, 2, 1, 1, 1, 1, 2, 1};
  static constexpr std::array<bool, 11> mergeRequiresSameArchetype{true,  true,  true,  false, false, true,
                                                                   false, false, false, true,  false};
  static constexpr std::array<bool, 11> mergeRequiresSameGrade{false, false, false, false, false, true,
                                                               false, false, false, false, false};
  static float GetBaseValue(ItemSlot slot);
  static int GetCumRarity(ItemRarity rarity, int subRarity);
  static int GetMaxCumRarity();
  static int GetJokerAmount(ItemRarity rarity, int subRarity);  // pieces that the grades have taken
  static int GetMaxLevel(ItemRarity rarity, int subRarity);
  static double GetMainStatValue(int level, ItemSlot slot, ItemRarity rarity, int subRarity, bool isEnchanted);
  static int GetBlueprintCountToLevelUp(int level);
  static int GetGoldAmountToLevelUpGear(int level);

  // Talents: their group, their step in the pattern, their place in the group.
  static int GetGoldAmountToLevelUpTalent(int level, int step, int index);
  static float GetTalentValue(float index, float index2, float cumulativeIncrease);

  static double GetMinStageDifficulty(int stage);
  static double GetMaxStageDifficulty(int stage);
  static int GetXpRequiredForNextLevel(int level);

  static int GetGoldAmountToLevelUpHero(int level);
  static int GetRuneAmountToHeroLevelUp(int level);
  static int GetShardAmountToHeroStarUp(int stars);
  static int SumOfLevels(int level, int (*costOf)(int level));  // the cost of all levels up to that one
  static double GetHeroMultiplier(int level, int star, HeroRarity rarity);
  static double GetHeroHpMultiplier(int level, int star, HeroRarity rarity);
  static double GetHeroAttackMultiplier(int level, int star, HeroRarity rarity);
  static float GetHeroStarMultiplier(int stars);
  static float GetHeroRarityMultiplier(HeroRarity rarity);
  static int GetHeroMaxLevel(int stars);
};
