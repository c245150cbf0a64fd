#include <map>

#include "base/time/ServerTimeController.h"
#include "menu/shell/GoNow.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shop/StorePanel.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

namespace {

// A popup has told somebody of a quest, and he taps "Go".
class GoNowTest : public RunGame {
 protected:
  GoNowTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupInventoryComplete = features.newFeaturePopupShopComplete =
        features.newFeaturePopupHeroComplete = features.newFeaturePopupUpgradesComplete =
            features.newFeaturePopupDailyQuestsComplete = true;
    Saved<TrackingEventData>().stageAttempts = {3};
  }
  static void Begin() {
    ServerTimeController::SetServerTime(engine::DateTime::Of(2026, 12, 25, 12));
    Go(SceneEnum::UI);
    StepSeconds(3);
    if (CustomPopup* gift = Popups::Opened("popups/daily")) gift->Close();
    StepSeconds(1);
  }
  // Where he is now. What has opened there is closed.
  static std::string LeadFrom(CustomEventType kind) {
    CustomPopup* const quests = Popups::Open("popups/settings");
    GoNow::To(kind, {quests});
    EXPECT_FALSE(quests->isOpen);
    std::string place = (*NavMenuController::instance)->GetCurrentPanelName();
    if (place == "store") place += std::to_string((*StorePanel::instance)->pages->Current());
    for (const char* path : {"popups/daily", "popups/energy", "popups/daily-quests", "popups/watchtower",
                             "popups/night-guard", "popups/boss-rush", "popups/achievements"}) {
      CustomPopup* const popup = Popups::Opened(path);
      if (!popup) continue;
      place = path;
      popup->Close();
    }
    Step();
    return place;
  }
};

TEST_F(GoNowTest, EachQuestLeadsToWhereItIsDone) {
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupIdleEarningsComplete = features.newFeaturePopupDailyModeComplete =
      features.newFeaturePopupDailyOffersComplete = features.newFeaturePopupAchievementsComplete =
          features.newFeaturePopupRouletteComplete = true;
  Saved<TrackingEventData>().stageAttempts = {80};
  Saved<StageProgressData>().lastUnlockedStage = 5;
  Begin();
  std::map<std::string, std::string> kinds;
  for (const auto& [name, number] : EnumInfoOf(CustomEventType{}).Values()) {
    kinds[LeadFrom(static_cast<CustomEventType>(number))] += std::to_string(number) + " ";
  }
  kinds.erase("start");  // battles, and what isn't part of the game
  const std::map<std::string, std::string> expected{{"inventory", "5 18 19 20 21 22 23 24 50 66 "},
                                                    {"store0", "9 10 11 16 17 26 33 34 40 44 65 "},
                                                    {"store1", "28 29 41 "},
                                                    {"heroes", "30 31 42 43 49 "},
                                                    {"upgrades", "25 39 "},
                                                    {"popups/daily", "7 "},
                                                    {"popups/daily-quests", "12 37 "},
                                                    {"popups/energy", "36 "},
                                                    {"popups/watchtower", "13 "},
                                                    {"popups/night-guard", "27 "},
                                                    {"popups/boss-rush", "46 56 57 67 68 "},
                                                    {"popups/achievements", "38 "}};
  EXPECT_EQ(kinds, expected);
  EXPECT_FALSE(GoNow::Knows(CustomEventType::JoinDiscord)) << "nobody has said where the community is";
  EXPECT_TRUE(GoNow::Knows(CustomEventType::DefeatXEnemies));
}

TEST_F(GoNowTest, WhatIsLockedTellsWhatOpensIt) {
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = false;
  Begin();
  EXPECT_EQ(LeadFrom(CustomEventType::MergeXItems), "start");
  ASSERT_TRUE(*ToastManager::instance);
  EXPECT_EQ((*ToastManager::instance)->text->Shown(), "Opens with your first gear");
}

// Quests of the day open after 26 battles, on the second stage.
TEST_F(GoNowTest, WhatComesLaterTellsAfterHowManyBattles) {
  Saved<FeatureUnlockData>().newFeaturePopupDailyQuestsComplete = false;
  Saved<StageProgressData>().UnlockNextStage();
  Begin();
  const auto kind = CustomEventType::CompleteXDailyQuests;
  EXPECT_EQ(GoNow::WhatOpens(kind), "<sprite name=emoji/crossed-swords> 23");
  EXPECT_EQ(LeadFrom(kind), "start");
  EXPECT_EQ((*ToastManager::instance)->text->Shown(), "Battles until it opens: 23");
  EXPECT_EQ(GoNow::WhatOpens(CustomEventType::ClaimNightGuardXTimes), "<sprite name=emoji/crossed-swords> 15");
  EXPECT_EQ(GoNow::WhatOpens(CustomEventType::BeatDailyNormalXTimes), "Reach stage 3");
  EXPECT_EQ(GoNow::WhatOpens(CustomEventType::DefeatXEnemies), "");
}

}  // namespace
