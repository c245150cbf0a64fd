#include "player/progress/FeatureUnlockData.h"

#include "base/save/SaveLoadManager.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

SAVABLE(FeatureUnlockData);

void SaveLoadManager::CheckFeatureUnlocks() {
  auto& features = Saved<FeatureUnlockData>();
  const auto open = [&](bool& isOpen, bool condition) {
    if (!condition || isOpen) return;
    isOpen = true;
    features.SetDirty();
  };
  const auto& worn = Saved<GearsData>().equippedGears;
  open(features.newFeaturePopupShopComplete, Saved<StageProgressData>().GetLastUnlockedStageIndex() > 0);
  open(features.newFeaturePopupInventoryComplete,
       std::any_of(worn.begin(), worn.end(), [](const GearPtr& gear) { return gear != nullptr; }));
  open(features.newFeaturePopupUpgradesComplete, Saved<ConvertedPlayerData>().level > 1);
  // The roulette was there before it had a popup: whoever has spun it keeps it.
  open(features.newFeaturePopupRouletteComplete,
       Saved<TrackingEventData>().categoryDict.Has(ContextCategory::Roulette));
}

bool FeatureUnlockData::FeatureUnlockCondition(FeatureType featureType) {
  const FeatureData* feature = SaveLoadManager::remoteFeatureData().features.Find(featureType);
  auto& attempts = Saved<TrackingEventData>();
  if (!feature || attempts.GetTotalAttempts() < feature->cumAttempt) return false;
  const int last = Saved<StageProgressData>().GetLastUnlockedStageIndex(), wanted = feature->stage - 1;
  if (feature->stageAttempt <= 0) return last >= wanted;
  return last > wanted || attempts.GetStageAttempts(wanted) >= feature->stageAttempt;
}

int FeatureUnlockData::GetFeatureUnlockStage(FeatureType featureType) {
  const FeatureData* feature = SaveLoadManager::remoteFeatureData().features.Find(featureType);
  return feature ? feature->stage : -1;
}

int FeatureUnlockData::GetFeaturePriority(FeatureType featureType) {
  return SaveLoadManager::remoteFeaturePriorityData().FeaturePriorities.Get(featureType, 0);
}

bool FeatureUnlockData::IsPermanentUpgradeFeatureUnlocked() const {
  return Saved<ConvertedPlayerData>().level >= 2 && newFeaturePopupUpgradesComplete;
}
