#pragma once
#include "base/save/Savable.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/StageNeighbours.h"

// The chest at home that waves fill: so many of them are a silver key, and so is each new stage. Its keys are none of
// the wallet's.
class MetaChestData : public Savable, public IMetaChest {
 public:
  KeyList keys = KeyList::New();
  int progress = 0;  // waves towards the next key
  bool unlocked = false;
  int lastProgress = 0, lastKeys = 0;  // what home shows until the rest has flown in

  bool IsUnlocked() const override { return unlocked; }
  void Unlock() override;  // called with the player's first key
  void GainProgress(int waveProgress) override;
  void ResetProgress() override;  // a new stage: its key instead of what was filled

  static int Requirement();  // how many waves bring a key
  int GetTotalKeyCount() const { return CurrencyData::CountKeys(keys); }
  KeyList OpenChests();  // takes the keys out

  bool CanFlow() const { return UnflowedProgressAmount() > 0 || UnflowedKeyAmount() > 0; }
  float UnflowedProgressAmount() const;
  int UnflowedKeyAmount() const { return GetTotalKeyCount() - lastKeys; }
  void FlowComplete();

  void OnEveryLoad() override;

  RECORD(MetaChestData, keys, progress, unlocked, lastProgress, lastKeys)

 private:
  void AddKeys(int amount);
};
