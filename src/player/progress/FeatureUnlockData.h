#pragma once
#include "base/save/Savable.h"
#include "engine/data/Record.h"
#include "player/config/RemoteFeatures.h"

// The features that open during play: of each, whether its popup is due and whether the player has gone through it.
class FeatureUnlockData : public Savable {
 public:
  bool showNewFeaturePopupUpgrades = false, newFeaturePopupUpgradesComplete = false;
  bool showNewFeatureIdleEarnings = false, newFeaturePopupIdleEarningsComplete = false;
  bool showNewFeatureDailyQuests = false, newFeaturePopupDailyQuestsComplete = false;
  bool showNewFeatureDailyOffers = false, newFeaturePopupDailyOffersComplete = false;
  bool showNewFeatureShop = false, newFeaturePopupShopComplete = false;
  bool showNewFeatureInventory = false, newFeaturePopupInventoryComplete = false;
  bool showNewFeaturePopupHero = false, newFeaturePopupHeroComplete = false;
  bool showLevelupPopup = false;
  bool rewardRoadTutorialComplete = false, metaChestTutorialComplete = false;
  bool showNewFeatureDailyMode = false, newFeaturePopupDailyModeComplete = false;
  bool showNewFeatureNewbie = false, newFeaturePopupNewbieComplete = false;
  bool showNewFeatureAchievements = false, newFeaturePopupAchievementsComplete = false;
  bool showDailyModePopup = false;
  bool showNewFeatureRoulette = false, newFeaturePopupRouletteComplete = false;

  static bool FeatureUnlockCondition(FeatureType featureType);
  static int GetFeatureUnlockStage(FeatureType featureType);  // the stage's number, from 1; -1 when it never opens
  static int GetFeaturePriority(FeatureType featureType);
  bool IsPermanentUpgradeFeatureUnlocked() const;
  bool IsHeroFeatureUnlocked() const { return newFeaturePopupHeroComplete; }

  RECORD(FeatureUnlockData, showNewFeaturePopupUpgrades, newFeaturePopupUpgradesComplete, showNewFeatureIdleEarnings,
         newFeaturePopupIdleEarningsComplete, showNewFeatureDailyQuests, newFeaturePopupDailyQuestsComplete,
         showNewFeatureDailyOffers, newFeaturePopupDailyOffersComplete, showNewFeatureShop, newFeaturePopupShopComplete,
         showNewFeatureInventory, newFeaturePopupInventoryComplete, showNewFeaturePopupHero,
         newFeaturePopupHeroComplete, showLevelupPopup, rewardRoadTutorialComplete, metaChestTutorialComplete,
         showNewFeatureDailyMode, newFeaturePopupDailyModeComplete, showNewFeatureNewbie, newFeaturePopupNewbieComplete,
         showNewFeatureAchievements, newFeaturePopupAchievementsComplete, showDailyModePopup, showNewFeatureRoulette,
         newFeaturePopupRouletteComplete)
};
