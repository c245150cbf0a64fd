#pragma once
#include "base/save/Savable.h"
#include "player/config/RemoteFeatures.h"
#include "player/items/Item.h"

// The chest of enchanted gear: each holds one piece. After so many an epic one is sure, after more an enchanted one.
class EnchantedChestData : public Savable {
 public:
  RemoteEnchantedChestData remoteData;
  int epicCounter = 0, enchantedCounter = 0;  // chests since the last such piece
  int totalChestsOpened = 0;

  int GetPrice(bool several) const;  // in gems; 0 when it isn't for sale
  ItemList GetRewards();             // the content of the next chest; counts that chest
  int GetEpicIn() const;             // chests until an epic piece is sure
  int GetEnchantedIn() const;

  void LoadRemoteData() override;

  RECORD(EnchantedChestData, remoteData, epicCounter, enchantedCounter, totalChestsOpened)
};
