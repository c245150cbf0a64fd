#pragma once
#include <memory>

#include "base/save/Savable.h"
#include "player/config/RemoteFeatures.h"
#include "player/items/ItemKinds.h"

// The shop's hero chests: each holds a shard of a random hero. Every so many mega chests one has a master's for sure.
class HeroShopData : public Savable {
 public:
  RemoteHeroShopData RemoteData;
  int bonusCounter = 0;  // mega chests since the last master

  int GetHeroRarity(bool isMega) const;              // draws a rarity
  float GetChance(int index, bool isMega) const;     // of a rarity, in percent
  int GetBonusIn() const;                            // mega chests until a master is sure
  std::shared_ptr<HeroShard> GetShard(bool isMega);  // the shard of the next chest; counts that chest

  void LoadRemoteData() override;

  RECORD(HeroShopData, RemoteData, bonusCounter)
};
