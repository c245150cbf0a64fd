#include <map>

#include "Finger.h"
#include "base/texts/LanguageManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Template.h"
#include "menu/quests/DailyQuestsPopup.h"
#include "menu/rewards/ChestPopup.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/CurrencyData.h"
#include "player/items/MakeGear.h"
#include "player/progress/FeatureUnlockData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using engine::DateTime;
using enum QuestType;

namespace {

constexpr const char* kPopup = "popups/daily-quests";

class DailyQuestsPopupTest : public RunGame {
 protected:
  DailyQuestsPopupTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupInventoryComplete = features.newFeaturePopupShopComplete =
        features.newFeaturePopupUpgradesComplete = features.newFeaturePopupDailyQuestsComplete = true;
    GoTo(5, 12);
    Go(SceneEnum::UI);
    StepSeconds(3);
  }

  static DailyQuestsData& Data() { return Saved<DailyQuestsData>(); }
  static void GoTo(int day, int hour, int minute = 0) {
    const DateTime now = DateTime::Of(2027, 3, day, hour, minute, 0, engine::DateKind::Local);
    ServerTimeController::SetClock(now);
    ServerTimeController::SetServerTime(now.ToUtc());
  }
  // The first of today's quests are done.
  static void Complete(int count) {
    for (const auto& [type, quest] : Data().GetQuests()) {
      if (count-- > 0) Data().GainQuestProgress(type, quest.targetValue);
    }
  }
  static DailyQuestsPopup& Open() {
    auto* popup = Popups::Open<DailyQuestsPopup>(kPopup);
    StepSeconds(1);
    return *popup;
  }
  static engine::Vec2 PlaceOf(const engine::Button& button) { return engine::Vec2(button.Object().Position()); }
};

// However fast he taps: each pays once, and no "Go" that comes to lie below his thumb leads away. Three seconds after
// the last one a calm tap means what is there by now.
TEST_F(DailyQuestsPopupTest, AThumbThatKeepsTappingClaimsAllAndStays) {
  for (const double pace : {0.12, 0.3, 0.9}) {
    Data().quests.Clear();
    const float gems = Saved<CurrencyData>().gem;
    Complete(5);
    DailyQuestsPopup& popup = Open();
    const engine::Vec2 place = PlaceOf(*Finger::Find("claimButton"));
    for (double time = 0; time < 12; time += pace) {
      Tap(place);
      StepSeconds(pace);
    }
    EXPECT_EQ(Saved<CurrencyData>().gem, gems + 5) << pace;
    EXPECT_EQ(popup.isOpen, pace < 0.6) << pace;
    if (!popup.isOpen) return;
    StepSeconds(1.5);
    Tap(place);  // now he means it
    StepSeconds(1);
    EXPECT_FALSE(popup.isOpen) << pace;
    (*NavMenuController::instance)->ChangePanel(NavMenu::kHomePanel);
    StepSeconds(1);
  }
}

TEST_F(DailyQuestsPopupTest, TwoFingersOnOneQuestArePaidOnce) {
  Complete(1);
  Open();
  const float gems = Saved<CurrencyData>().gem;
  const engine::Vec2 place = PlaceOf(*Finger::Find("claimButton"));
  Press(place, 1);
  Press(place + engine::Vec2(10, 0), 2);
  Release(place, 1);
  Release(place + engine::Vec2(10, 0), 2);
  StepSeconds(1);
  EXPECT_EQ(Saved<CurrencyData>().gem, gems + 1);
}

TEST_F(DailyQuestsPopupTest, TheChestOpensForSixClaimedQuests) {
  Complete(6);
  DailyQuestsPopup& popup = *Popups::Open<DailyQuestsPopup>(kPopup);
  Step();
  EXPECT_EQ(popup.bar->fillImage->FillAmount(), 0);
  StepSeconds(1);
  EXPECT_EQ(popup.chest->Playing(), "closed");
  for (int i = 0; i < 6; i++) {
    Finger::Tap("claimButton");
    StepSeconds(1.2);
  }
  EXPECT_EQ(popup.chest->Playing(), "ready");
  const int keys = Saved<CurrencyData>().GetKeyCount(kSilverKey);
  Finger::Tap("chest");
  StepSeconds(0.5);
  EXPECT_FALSE(ChestPopup::IsDone());
  EXPECT_EQ(Saved<CurrencyData>().GetKeyCount(kSilverKey), keys + 1);
  EXPECT_EQ(popup.chest->Playing(), "take");
}

// Clocks that jump while he reads: a day back, eight days ahead, and to the same day of another month.
TEST_F(DailyQuestsPopupTest, OddClocksBringTheirQuestsAtOnce) {
  const DateTime now = DateTime::Of(2027, 3, 5, 12, 0, 0, engine::DateKind::Local);
  for (const DateTime& other : {now.AddDays(-1), now.AddDays(8), now.AddDays(31)}) {
    SCOPED_TRACE(other.ToIso());
    ServerTimeController::SetClock(now);
    Data().quests.Clear();
    Complete(3);
    DailyQuestsPopup& popup = Open();
    ASSERT_TRUE(Finger::Find("claimButton"));
    ServerTimeController::SetClock(other);
    StepSeconds(1);
    EXPECT_FALSE(Finger::Find("claimButton"));
    EXPECT_EQ(Data().activeQuestsDay, DailyQuestsData::GetDay());
    const int left = popup.remainingText->RemainingTime;
    EXPECT_TRUE(left > 0 && left <= 86400) << left;
    StepSeconds(3);
    EXPECT_NEAR(popup.remainingText->RemainingTime, left - 3, 1);
    popup.Close();
    StepSeconds(1);
  }
}

TEST_F(DailyQuestsPopupTest, NewQuestsComeWhileItIsOpen) {
  Complete(3);
  GoTo(6, 5, 59);
  DailyQuestsPopup& popup = Open();
  EXPECT_TRUE(Finger::Find("claimButton"));
  EXPECT_EQ(popup.remainingText->text->Shown(), "New quests in 01:00");
  GoTo(6, 6, 1);
  StepSeconds(1);
  EXPECT_FALSE(Finger::Find("claimButton"));
  EXPECT_EQ(popup.remainingText->text->Shown(), "New quests in 23h 59m");
}

// After each pause the time is away for a moment.
TEST_F(DailyQuestsPopupTest, OnlyWhoStaysOfflineHearsOfIt) {
  Complete(1);
  DailyQuestsPopup& popup = Open();
  const std::string before = popup.remainingText->text->Shown();
  ServerTimeController::ForgetServerTime();
  StepSeconds(2);
  EXPECT_EQ(popup.remainingText->text->Shown(), before);
  StepSeconds(2);
  EXPECT_EQ(popup.remainingText->text->Shown(), "No connection");
  Finger::Tap("claimButton");
  Step(3);
  EXPECT_EQ(Data().claimedQuestCount, 1);
  GoTo(5, 12);
  StepSeconds(1);
  EXPECT_EQ(popup.remainingText->text->Shown(), "New quests in 18h 00m");
}

// Each of them is shown alone, with its button below the thumb. Three pieces fit together, and one has levels to spare.
TEST_F(DailyQuestsPopupTest, EachQuestLeadsToWhereItIsDone) {
  for (int i = 0; i < 3; i++) OwnGear(ItemSlot::Boot);
  OwnGear(ItemSlot::Ring, ItemRarity::Common, 3);
  const std::map<QuestType, std::string> places{{SmallChestRewarded, "store"}, {ClaimBossReward, "popups/reward-road"},
                                                {UpgradeGear, "inventory"},    {FuseGear, "popups/fuse"},
                                                {SalvageItem, "popups/gear"},  {PermanentUpgrade, "upgrades"}};
  for (const QuestType each : {PlayAStage, SmallChestRewarded, ReviveWithToken, ClaimBossReward, KillEnemies, Revive,
                               CheckStatistics, UpgradeGear, FuseGear, SalvageItem, PermanentUpgrade}) {
    Data().quests.Clear();
    Data().quests[each] = {.type = each, .targetValue = 1};
    Data().activeQuestsDay = DailyQuestsData::GetDay();
    Open();
    Finger::Tap("goToButton");
    StepSeconds(1);
    EXPECT_FALSE(Popups::Opened(kPopup));
    std::string place = (*NavMenuController::instance)->GetCurrentPanelName();
    for (const char* path : {"popups/reward-road", "popups/fuse", "popups/gear"}) {
      if (CustomPopup* there = Popups::Opened(path)) place = path, there->Close();
    }
    EXPECT_EQ(place, places.contains(each) ? places.at(each) : "start") << engine::EnumName(each);
    StepSeconds(1);
  }
}

// Whatever a quest asks for stands in its row in two lines, without getting smaller.
TEST_F(DailyQuestsPopupTest, AllTitlesFitIntoTheirRow) {
  const auto* row = engine::Assets::Load<engine::Template>("popups/quest-row")
                        ->Make<QuestMenuItem>(engine::SceneObject::Find("canvas"));
  engine::Text& title = *row->descriptionText;
  const engine::Vec2 room = title.Get<engine::Rect>()->sizeDelta;
  const auto expectFit = [&](const std::string& key) {
    const std::string words = engine::FillIn(LanguageManager::GetString(key), "250K");
    title.SetText(words);
    EXPECT_LE(title.HeightIn(room.x), room.y) << key << ": " << words;
  };
  for (const int language : LanguageManager::SupportedLanguages()) {
    LanguageManager::ChangeLanguage(language);
    for (const auto& [name, number] : EnumInfoOf(QuestType{}).Values()) expectFit("quest_desc_" + std::string(name));
    for (const auto& [name, number] : EnumInfoOf(CustomEventType{}).Values())
      expectFit("quest_title_" + std::string(name));
  }
}

}  // namespace
