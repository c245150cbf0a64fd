#pragma once
#include <memory>

#include "base/save/Savable.h"
#include "player/config/RemoteFeatures.h"
#include "player/items/ItemKinds.h"

ENUM(SpendType, Key, Diamond, MetaChestReward, Ad);  // how a chest was paid

// Shards of a kind of chest that was opened, the rarest first, one entry a hero.
struct OpenedHeroChests {
  ItemList shards;
  bool isMega = false;
  ContextCategory category = ContextCategory::Null;
  int amount = 0;
};

// The shop's hero chests: each holds a shard of a random hero. Every so many mega chests one has a master's for sure.
class HeroShopData : public Savable {
 public:
  RemoteHeroShopData RemoteData;
  int bonusCounter = 0;  // mega chests since the last master

  int GetHeroRarity(bool isMega) const;           // drawn
  float GetChance(int index, bool isMega) const;  // of a rarity, in percent
  int GetBonusIn() const;                         // mega chests until a master is sure
  int GetSmall10Price() const { return RemoteData.smallChest10Price; }
  int GetMega10Price() const { return RemoteData.megaChest10Price; }
  std::shared_ptr<HeroShard> GetShard(bool isMega);

  void Open(ContextCategory category, bool isMega, int amount, SpendType spendType);  // chests that are paid for
  void OpenWithKeys(ContextCategory category, bool isMega, const engine::List<std::shared_ptr<ItemKey>>& keys);
  bool TryOpen(ContextCategory category, bool isMega, int amount, SpendType spendType);  // for gems

  static inline engine::Static<engine::Event<OpenedHeroChests>> OnOpened;  // the shop shows them

  void LoadRemoteData() override;

  RECORD(HeroShopData, RemoteData, bonusCounter)
};
