#include "player/progress/FeatureUnlockData.h"

#include "base/save/SaveLoadManager.h"
#include "player/items/GearsData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

SAVABLE(FeatureUnlockData);

// Opens what a player of long standing has. What still has to be presented to him waits for that: he may have closed
// the game just before.
void SaveLoadManager::CheckFeatureUnlocks() {
  auto& features = Saved<FeatureUnlockData>();
  const auto open = [&](bool& isOpen, bool condition) {
    if (!condition || isOpen) return;
    isOpen = true;
    features.SetDirty();
  };
  const auto& stages = Saved<StageProgressData>();
  // His last run may have brought the first key, and earlier versions stored of the talents only that a level was new.
  const bool mayShopBeNew = features.showNewFeatureShop || stages.showEndGameFlow;
  const bool areTalentsNew = features.showNewFeaturePopupUpgrades || features.showLevelupPopup;
  const auto& worn = Saved<GearsData>().equippedGears;
  open(features.newFeaturePopupShopComplete, stages.GetLastUnlockedStageIndex() > 0 && !mayShopBeNew);
  open(features.newFeaturePopupInventoryComplete,
       std::any_of(worn.begin(), worn.end(), [](const GearPtr& gear) { return gear != nullptr; }));
  open(features.newFeaturePopupUpgradesComplete, Saved<ConvertedPlayerData>().unflowedLevel > 1 && !areTalentsNew);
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
