#include "Finger.h"
#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Template.h"
#include "engine/ui/Canvas.h"
#include "menu/quests/AchievementsData.h"
#include "menu/quests/AchievementsPopup.h"
#include "menu/quests/NewbieQuestData.h"
#include "menu/quests/NewbieQuestPopup.h"
#include "menu/quests/WeeklyQuestsData.h"
#include "menu/rewards/RewardsPopup.h"
#include "menu/shell/HomeIcons.h"
#include "menu/shell/NavMenuController.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"

using engine::DateTime;

namespace {

class QuestPopupsTest : public RunGame {
 protected:
  QuestPopupsTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
    for (const auto& each :
         {&FeatureUnlockData::newFeaturePopupShopComplete, &FeatureUnlockData::newFeaturePopupInventoryComplete,
          &FeatureUnlockData::newFeaturePopupUpgradesComplete, &FeatureUnlockData::newFeaturePopupHeroComplete,
          &FeatureUnlockData::newFeaturePopupNewbieComplete, &FeatureUnlockData::newFeaturePopupAchievementsComplete}) {
      Saved<FeatureUnlockData>().*each = true;
    }
    Saved<TrackingEventData>().stageAttempts = {80};
    Saved<StageProgressData>().lastUnlockedStage = 5;
  }
  static void GoHome(DateTime now) {
    now.kind = engine::DateKind::Local;
    ServerTimeController::SetServerTime(now.ToUtc());
    Go(SceneEnum::UI);
    StepSeconds(3);
  }
  static DateTime Thursday() { return DateTime::Of(2027, 3, 4, 12); }
  template <class T>
  static T* Open(const char* path) {
    T* popup = Popups::Open<T>(path);
    StepSeconds(1);
    return popup;
  }
};

// His thumb stays where the first row's button is.
TEST_F(QuestPopupsTest, AThumbClaimsAllAndStays) {
  GoHome(Thursday());
  auto& all = Saved<AchievementsData>();
  int ready = 0;
  for (const auto& each : all.GetQuests()) {
    if (each->GetStepCount() > 1) continue;  // feats
    each->FillCurrentTarget();
    ready++;
  }
  auto* popup = Open<AchievementsPopup>("popups/achievements");
  for (int i = 0; i < 400 && all.HasAnythingToClaim(); i++) {
    if (Finger::Find("claimButton")) Finger::Tap("claimButton");
    StepSeconds(0.1);
  }
  EXPECT_FALSE(all.HasAnythingToClaim());
  EXPECT_GT(ready, 3);
  EXPECT_TRUE(popup->isOpen);
}

// A right thumb on the first row, a left one on the second.
TEST_F(QuestPopupsTest, TwoThumbsInTurnClaimAllAndStay) {
  GoHome(Thursday());
  auto& all = Saved<AchievementsData>();
  for (const auto& each : all.GetQuests()) {
    if (each->GetStepCount() == 1) each->FillCurrentTarget();
  }
  auto* popup = Open<AchievementsPopup>("popups/achievements");
  std::vector<engine::Vec2> places;
  for (const engine::Button* each : Finger::FindAll()) {
    if (each->Object().Name() == "claimButton" && places.size() < 2) places.emplace_back(each->Object().Position());
  }
  ASSERT_EQ(places.size(), 2);
  for (int i = 0; i < 40; i++) {
    Tap(places[static_cast<size_t>(i % 2)]);
    StepSeconds(0.35);
  }
  EXPECT_FALSE(all.HasAnythingToClaim());
  EXPECT_TRUE(popup->isOpen);
}

TEST_F(QuestPopupsTest, PointsFillTheBarAsTheyLand) {
  GoHome(Thursday());
  auto& week = Saved<WeeklyQuestsData>();
  for (int i = 0; i < 2; i++) week.GetQuests()[i]->FillCurrentTarget();
  auto* popup = Open<AchievementsPopup>("popups/achievements");
  Finger::Tap("weekliesTab");
  StepSeconds(1);
  EXPECT_EQ(popup->chestBar->xpAmountTmp->text, "0");
  Finger::Tap("claimButton");
  StepSeconds(0.2);
  EXPECT_EQ(week.GetXpAmount(), 15);
  EXPECT_EQ(popup->chestBar->xpAmountTmp->text, "0");
  StepSeconds(3);
  EXPECT_EQ(popup->chestBar->xpAmountTmp->text, "15");
  Finger::Tap("claimButton");
  StepSeconds(4);
  EXPECT_EQ(popup->chestBar->xpAmountTmp->text, "30");
  Finger::Tap("chest1");
  StepSeconds(1);
  EXPECT_TRUE(week.IsChestClaimed(0));
  EXPECT_TRUE(Popups::Opened("popups/rewards"));
}

// He looks at the achievements while the points that fill the bar still fly.
TEST_F(QuestPopupsTest, BothPagesKnowWhatTheOtherHasBrought) {
  GoHome(Thursday());
  auto& all = Saved<AchievementsData>();
  const auto& weeks = *std::ranges::find(all.GetQuests(), CustomEventType::CompleteAllWeeklyQuestsXTimes,
                                         &QuestData::GetCustomEventType);
  CustomEventTracker::GainProgress(CustomEventType::CompleteAllWeeklyQuestsXTimes, 1);
  auto& week = Saved<WeeklyQuestsData>();
  week.GainProgress(95);
  week.GetQuests()[0]->FillCurrentTarget();
  all.Open();
  for (const auto& each : all.GetQuests()) {
    while (each->CollectReward(ContextCategory::Achievement)) {
    }
  }
  auto* popup = Open<AchievementsPopup>("popups/achievements");
  EXPECT_FALSE(Finger::Find("claimButton"));
  Finger::Tap("weekliesTab");
  StepSeconds(1);
  Finger::Tap("claimButton");
  StepSeconds(0.2);
  Finger::Tap("achievementsTab");
  StepSeconds(4);
  EXPECT_TRUE(weeks->HasReward());
  EXPECT_TRUE(Finger::Find("claimButton"));
  Finger::Tap("weekliesTab");
  StepSeconds(1);
  EXPECT_EQ(popup->chestBar->xpAmountTmp->text, "110");
}

TEST_F(QuestPopupsTest, ANewWeekComesWhileTheyAreRead) {
  GoHome(DateTime::Of(2027, 3, 8, 5, 59, 50));  // a Monday
  auto* popup = Open<AchievementsPopup>("popups/achievements");
  Finger::Tap("weekliesTab");
  const Quests before = Saved<WeeklyQuestsData>().GetQuests();
  for (int i = 0; i < 120; i++) {
    StepSeconds(0.1);
    EXPECT_EQ(popup->mainTmp->Get<UITimer>()->text->text.find('-'), std::string::npos);
  }
  EXPECT_FALSE(Saved<WeeklyQuestsData>().GetQuests().IsSame(before));
  EXPECT_GT(popup->mainTmp->Get<UITimer>()->RemainingTime, 6 * 86400);
}

TEST_F(QuestPopupsTest, TheFirstWeekOpensOnItsNewestDay) {
  GoHome(Thursday());
  auto& week = Saved<NewbieQuestData>();
  ASSERT_TRUE(week.IsSeen());
  EXPECT_TRUE(HomeIcons::ObjectOf(HomeIconPlace::FirstWeek));
  GoHome(Thursday().AddDays(1.1));
  for (const auto& each : week.GetDayQuests(0)) each->FillCurrentTarget();
  for (const auto& each : week.GetDayQuests(2)) each->FillCurrentTarget();
  auto* popup = Open<NewbieQuestPopup>("popups/first-week");
  EXPECT_TRUE(popup->days[0]->notificationGo->IsActive());
  EXPECT_FALSE(popup->days[2]->notificationGo->IsActive());
  EXPECT_FALSE(Finger::Find("claimButton"));  // it is the second day
  Finger::Tap("day3");
  StepSeconds(1);
  EXPECT_FALSE(Finger::Find("claimButton"));
  Finger::Tap("day1");
  StepSeconds(1);
  for (int i = 0; i < 5; i++) {
    Finger::Tap("claimButton");
    StepSeconds(2.5);
  }
  EXPECT_EQ(week.GetXpAmount(), 50);
  EXPECT_EQ(popup->chestBar->mainTmp->Shown(), "50 points collected");
  EXPECT_FALSE(popup->days[0]->notificationGo->IsActive());
}

// What is ready waits for another day.
TEST_F(QuestPopupsTest, TheFirstWeekEndsWhileItIsRead) {
  GoHome(Thursday());
  for (const auto& each : Saved<NewbieQuestData>().GetDayQuests(0)) each->FillCurrentTarget();
  ServerTimeController::SetServerTime(Saved<NewbieQuestData>().GetEnd().AddSeconds(-3));
  auto* popup = Open<NewbieQuestPopup>("popups/first-week");
  EXPECT_EQ(popup->timeTmp->text->Shown(), "00:03");
  StepSeconds(3);
  EXPECT_EQ(popup->timeTmp->text->Shown(), "Finished");
  Finger::Tap("day1");
  StepSeconds(1);
  Finger::Tap("claimButton");
  StepSeconds(3);
  EXPECT_EQ(Saved<NewbieQuestData>().GetXpAmount(), 10);
}

// The last quest of a day is claimed, and the player looks at another one.
TEST_F(QuestPopupsTest, WhoChoosesAnotherDayMeansItsQuests) {
  GoHome(Thursday());
  GoHome(Thursday().AddDays(1.1));
  Saved<NewbieQuestData>().GetDayQuests(1)[0]->FillCurrentTarget();
  auto* popup = Open<NewbieQuestPopup>("popups/first-week");
  Finger::Tap("claimButton");
  StepSeconds(0.8);
  Finger::Tap("day1");
  StepSeconds(0.4);
  Finger::Tap("goToButton");
  StepSeconds(0.5);
  EXPECT_FALSE(popup->isOpen);
}

TEST_F(QuestPopupsTest, WhatIsLeftOfTheFirstWeekIsShown) {
  GoHome(Thursday());
  for (int i = 0; i < 2; i++) Saved<NewbieQuestData>().GetDayQuests(0)[i]->FillCurrentTarget();
  GoHome(Thursday().AddDays(8.1));
  ASSERT_TRUE(Popups::Opened("popups/rewards"));
  const ItemList shown = Popups::Get<RewardsPopup>("popups/rewards")->Held();
  std::vector<ItemType> kinds;  // one tile for each
  for (const ItemPtr& each : shown) kinds.push_back(each->type);
  EXPECT_EQ(kinds, (std::vector{ItemType::Token, ItemType::Energy, ItemType::Gem}));
  EXPECT_FALSE(Saved<NewbieQuestData>().IsAvailable());
}

// In two lines, with room for a long word at the end of the first.
TEST_F(QuestPopupsTest, TitlesFitIntoTheirRow) {
  GoHome(Thursday());
  ServerTimeController::SetServerTime(Thursday().AddDays(6.5));
  const auto row = engine::Assets::Load<engine::Template>("popups/quest-row");
  engine::Text& text = *row->Copy(&Popups::Layer().Object())->Need<QuestMenuItem>()->descriptionText;
  Quests all = Saved<AchievementsData>().GetQuests().Copy();
  all.AddAll(Saved<WeeklyQuestsData>().GetQuests());
  all.AddAll(Saved<NewbieQuestData>().GetOpenQuests());
  for (const int language : LanguageManager::SupportedLanguages()) {
    LanguageManager::ChangeLanguage(language);
    for (const auto& each : all) {
      text.SetText(each->GetTitle());
      EXPECT_LE(text.PreferredSize().x, 1.75f * text.GetRect().sizeDelta.x) << each->GetTitle();
    }
  }
}

// Each leads to a place, and leaves no quests in the way.
TEST_F(QuestPopupsTest, EachButtonLeadsThere) {
  GoHome(Thursday());
  for (const char* tab : {"achievementsTab", "weekliesTab"}) {
    for (int row = 0;; row++) {
      auto* popup = Open<AchievementsPopup>("popups/achievements");
      Finger::Tap(tab);
      StepSeconds(1);
      std::vector<engine::Button*> ways;
      for (engine::Button* each : Finger::FindAll()) {
        if (each->Object().Name() == "goToButton") ways.push_back(each);
      }
      if (row >= static_cast<int>(ways.size())) {
        popup->Close();
        StepSeconds(1);
        break;
      }
      Finger::Tap(*ways[static_cast<size_t>(row)]);
      StepSeconds(1);
      EXPECT_FALSE(popup->isOpen) << tab << " " << row;
      for (const char* path : {"popups/daily-quests", "popups/community"}) {
        if (CustomPopup* there = Popups::Opened(path)) there->Close();
      }
      StepSeconds(1);
    }
  }
}

}  // namespace
