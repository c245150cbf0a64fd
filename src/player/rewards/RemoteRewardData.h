#pragma once
#include <memory>
#include <string>

#include "base/settings/CommaList.h"
#include "engine/data/Record.h"
#include "player/items/ItemTypes.h"

class Gear;
class Item;
struct RewardData;
class IBaseIAPProduct;

// Shards of a hero in a reward.
struct HeroShardData {
  HeroType heroType = HeroType::Dived;
  int amount = 0;
  HeroRarity GetRarity() const;  // the hero's own; that of a random hero isn't known before he is drawn
  RECORD(HeroShardData, heroType, amount)
};

// A piece of gear in a reward. A negative slot or archetype is drawn.
struct GearData {
  int slot = 0, archetype = 0, level = 0, rarity = 0, amount = 0;
  HideType hideType = HideType::NONE;
  RECORD(GearData, slot, archetype, level, rarity, amount, hideType)
};

// What a source of rewards grants, as plain amounts. It becomes items only through GetRewardData. Absent lists and
// empty ones differ: one that is there has its share in the draws.
struct RemoteRewardData {
  int energy = 0, gem = 0, gold = 0;
  int blueprint = 0;                 // spread over the slots at random
  engine::List<int> blueprintArray;  // by ItemSlot
  int hiddenBlueprint = 0;
  CommaList<int> gearRarityWeights;  // weights for the rarity of one piece
  int gearChest = 0;                 // pieces drawn like those of a silver chest
  int gearCommon = 0;
  engine::List<GearData> gearDataList;
  int experience = 0;
  int rerollToken = 0, reviveToken = 0, guardToken = 0;
  int silverKey = 0, goldKey = 0, enchantedKey = 0, heroSmallKey = 0, heroMegaKey = 0;
  int bossRushEnergy = 0, rune = 0, newbieXp = 0, weeklyXp = 0;
  engine::List<HeroShardData> heroShardList;
  engine::Map<std::string, int> eventCollectableList, towerOfFortuneTickets;
  bool ignoreScale = false;  // gold and experience don't grow with the stage

  static RewardData GetRewardData(const RemoteRewardData& data, int stageNo, bool isRandom);
  RewardData GetRewardData(int stageNo, bool isRandom) const;
  RewardData GetRewardData() const;  // at the last open stage, at random
  bool HoldsNothing() const;         // whatever the stage
  int GetSeed() const;               // for what is drawn the same each time
  RemoteRewardData Copy() const;
  // The same at the last open stage, with all drawn that is seen: so it stays, whatever is merged with it.
  RemoteRewardData Settled() const;
  void Merge(const RemoteRewardData& newData);  // whether gold grows with the stage stays as it was: settle both first
  static engine::List<std::shared_ptr<Item>> SortGear(const engine::List<std::shared_ptr<Item>>& gearList);
  static RemoteRewardData GetRewardDataFromIapProduct(const IBaseIAPProduct* product);

  void SetCommonAmount(int value) {
    if (value >= 1) gearChest = 1;
  }
  int GetCommonAmount() const { return 0; }

  RECORD(RemoteRewardData, (energy, AlsoKey("energyAmount")), (gem, AlsoKey("gemAmount")),
         (gold, AlsoKey("goldAmount")), (blueprint, AlsoKey("blueprintAmount"), AlsoKey("blueprintCount")),
         blueprintArray, hiddenBlueprint, (gearRarityWeights, Key("gear")), gearChest,
         (gearChest, Key("commonAmount"),
          Through<&RemoteRewardData::SetCommonAmount, &RemoteRewardData::GetCommonAmount>()),
         gearCommon, gearDataList, (experience, AlsoKey("xpAmount")), (rerollToken, AlsoKey("rerollTokenAmount")),
         (reviveToken, AlsoKey("reviveTokenAmount")), (guardToken, AlsoKey("nightGuardTokenAmount")),
         (silverKey, AlsoKey("smallKeyAmount")), (goldKey, AlsoKey("megaKeyAmount")), enchantedKey, heroSmallKey,
         heroMegaKey, bossRushEnergy, rune, newbieXp, weeklyXp, heroShardList, eventCollectableList,
         towerOfFortuneTickets, ignoreScale)
};
