#include "player/progress/MetaChestData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Services.h"
#include "engine/data/Numbers.h"
#include "player/config/RemoteConfigData.h"
#include "player/progress/StageProgressData.h"

SAVABLE(MetaChestData);

int MetaChestData::Requirement() {
  return std::max(1, engine::ToInt(SaveLoadManager::remoteConfigData().ChestRewardProgressRequirement));
}

void MetaChestData::Unlock() {
  unlocked = true;
  GainProgress(Requirement());
}

void MetaChestData::GainProgress(int waveProgress) {
  progress = engine::LimitedSum(progress, waveProgress);
  if (const int filled = progress / Requirement(); filled > 0) AddKeys(filled);
  progress %= Requirement();
  SetDirty();
}

void MetaChestData::ResetProgress() {
  progress = lastProgress = 0;
  AddKeys(1);
  SetDirty();
}

void MetaChestData::AddKeys(int amount) {
  const auto key = std::make_shared<ItemKey>();
  key->stageIndex = Saved<StageProgressData>().GetLastUnlockedStageIndex();
  key->amount = amount;
  keys.Add(key);
}

KeyList MetaChestData::OpenChests() {
  SetDirty();
  return std::exchange(keys, KeyList::New());
}

float MetaChestData::UnflowedProgressAmount() const {
  return static_cast<float>(Requirement()) * static_cast<float>(UnflowedKeyAmount()) +
         static_cast<float>(progress - lastProgress);
}

void MetaChestData::FlowComplete() {
  lastProgress = progress;
  lastKeys = GetTotalKeyCount();
  SetDirty();
}

void MetaChestData::OnEveryLoad() {
  Savable::OnEveryLoad();
  CurrencyData::DropOddKeys(keys, kSilverKey);
  progress = std::max(progress, 0);
  if (progress >= Requirement()) {  // a key needs fewer waves than it did
    GainProgress(0);
    CurrencyData::DropOddKeys(keys, kSilverKey);  // a save might hold millions of keys
  }
  lastProgress = progress;
  lastKeys = GetTotalKeyCount();
  engine::Services::Set<IMetaChest>(std::static_pointer_cast<MetaChestData>(shared_from_this()));
}
