#include "Finger.h"
#include "base/time/ServerTimeController.h"
#include "engine/content/Template.h"
#include "engine/core/Log.h"
#include "menu/home/MetaChestManager.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shell/NotificationManager.h"
#include "menu/shop/StorePanel.h"
#include "menu/tutorials/TutorialManager.h"
#include "player/economy/CurrencyData.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/TalentsData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// A chest with two buttons, of which the lesson means the second.
SceneObject* Chest() { return SceneObject::Find("lessonChest"); }
SceneObject* Target() { return SceneObject::Find("lessonTarget"); }
Static<bool> isTidy;
LESSON(
    PermanentUpgrade, .event = "open_chest", .isDue = &TutorialData::showKeyTutorial,
    .isDone = &TutorialData::keyTutorialDone, .panel = 0,
    .steps = {{&Target},
              {.target = &Target, .isNeeded = [] { return false; }},
              {.target = &Chest, .hand = {100, -300}, .button = "lessonTarget"}},
    .tidyUp = [] { isTidy = true; });

class ShopOfTest final : public CustomPanel {
 public:
  void Activate() override {
    CustomPanel::Activate();
    isReady = true;
  }
};

// With a shop in which a button counts its clicks, and a key to open a chest with.
class TutorialManagerTest : public RunGame {
 protected:
  TutorialManagerTest() {
    Go(SceneEnum::UI);
    SceneObject& shop = *Menu().panelParent->Object().Child(0);
    shop.Need<StorePanel>()->Destroy();  // the real lesson finds nothing there
    for (SceneObject* each : shop.Children()) each->Destroy();
    Step();
    shop.Add<ShopOfTest>();
    SceneObject& chest = *SceneObject::Make("lessonChest", &shop);
    chest.Add<Rect>()->SetSize({400, 400});
    Assets::Load<Template>("kit/button")->Make<CustomButton>(&chest);
    button = Assets::Load<Template>("kit/button")->Make<CustomButton>(&chest);
    button->Object().SetName("lessonTarget");
    button->clicked.Add({}, [this] { clicks++; });
    Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
    Menu().UpdatePanelPositions();
    Menu().UpdateLocks();
    StepSeconds(1);
  }
  static NavMenuController& Menu() { return **NavMenuController::instance; }
  static void GainKey() { std::make_shared<ItemKey>()->Gain(ContextCategory::Null); }
  static bool IsTeaching() { return (*TutorialManager::instance)->tutorialCanvas->IsActive(); }
  void Follow() {  // taps where the hand points
    StepSeconds(2.2);
    Finger::Tap("press");
    StepSeconds(0.5);
  }

  Ref<CustomButton> button;
  int clicks = 0;
};

TEST_F(TutorialManagerTest, AHandLeadsThroughItOnce) {
  EXPECT_FALSE(IsTeaching());
  GainKey();
  StepSeconds(1);
  EXPECT_TRUE(IsTeaching());
  Tap({540, 1200});  // a tap beside the target does nothing
  Follow();
  EXPECT_EQ(Menu().currentPanelIndex, 0);
  Follow();
  EXPECT_EQ(clicks, 1);
  EXPECT_FALSE(Saved<TutorialData>().keyTutorialDone);
  Follow();
  EXPECT_EQ(clicks, 2);
  EXPECT_TRUE(Saved<TutorialData>().keyTutorialDone);
  EXPECT_TRUE(*isTidy);
  StepSeconds(2);
  EXPECT_FALSE(IsTeaching());
  EXPECT_FALSE(Menu().IsInputBlocked());
  CloseAndStartAgain();
  EXPECT_TRUE(Saved<TutorialData>().keyTutorialDone);
}

// Its lock has just burst: a second without an answer felt like a dead button.
TEST_F(TutorialManagerTest, TheTabItLeadsToAnswersWhileTheScreenDarkens) {
  GainKey();
  for (int i = 0; i < 60 && !IsTeaching(); i++) Step();
  StepSeconds(0.1);
  Finger::Tap("press");
  StepSeconds(0.5);
  EXPECT_EQ(Menu().currentPanelIndex, 0);
}

// The first key of home's chest waits until the lesson has pointed.
TEST_F(TutorialManagerTest, TwoHandsNeverPointAtOnce) {
  Saved<MetaChestData>().Unlock();
  StepSeconds(5);
  const SceneObject& home = *(*MetaChestManager::instance)->hint;
  EXPECT_TRUE(home.IsActive());
  GainKey();
  StepSeconds(1.2);
  EXPECT_TRUE(IsTeaching());
  for (int i = 0; i < 3; i++) {
    EXPECT_FALSE(home.IsActive());
    Follow();
  }
  StepSeconds(2);
  EXPECT_FALSE(IsTeaching());
  EXPECT_TRUE(home.IsActive());
}

// Their gifts may make one due: he takes the others first.
TEST_F(TutorialManagerTest, ItWaitsUntilHeHasClosedWhatGivesPresents) {
  Saved<FeatureUnlockData>().newFeaturePopupNewbieComplete = true;
  ServerTimeController::SetServerTime(DateTime::UtcNow());
  StepSeconds(1.1);  // the first week begins
  for (const char* name : {"popups/daily-quests", "popups/achievements", "popups/first-week", "popups/inbox",
                           "popups/mail", "popups/snitch", "popups/reward-meter"}) {
    SCOPED_TRACE(name);
    CustomPopup& popup = *Popups::Get(name);
    popup.CustomPopup::Open();  // whether there is anything in it or not
    StepSeconds(0.5);
    Saved<TutorialData>().showKeyTutorial = true;
    StepSeconds(1);
    EXPECT_TRUE(popup.isOpen);
    EXPECT_FALSE(IsTeaching());
    Saved<TutorialData>().showKeyTutorial = false;
    popup.Close();
    StepSeconds(1);
  }
}

// From his first level to the first talent, by nothing but taps.
TEST_F(TutorialManagerTest, TheFirstLevelLeadsToTheFirstTalent) {
  Saved<TutorialData>().keyTutorialDone = true;
  auto& player = Saved<ConvertedPlayerData>();
  player.GainXp(ContextCategory::LevelUp, player.GetXpRequiredForNextLevel());
  for (const char* popup : {"popups/new-level", "popups/new-feature"}) {
    StepSeconds(4.5);
    ASSERT_TRUE(Popups::Opened(popup)) << popup;
    Tap({540, 300});
  }
  StepSeconds(2);
  for (int i = 0; i < 3; i++) Follow();  // the tab, the talent, its price
  EXPECT_EQ(Menu().currentPanelIndex, 4);
  EXPECT_TRUE(Saved<TalentsData>().talentGroupData[0]->IsTalentPurchased(0));
  StepSeconds(1);
  EXPECT_FALSE(IsTeaching());
  EXPECT_FALSE(Menu().IsInputBlocked());
}

TEST_F(TutorialManagerTest, AHandLeadsToAFusedPieceButTakesNoEpicOne) {
  auto& lessons = Saved<TutorialData>();
  lessons.keyTutorialDone = lessons.gearEquipTutorialDone = lessons.gearUpgradeTutorialDone = true;
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Menu().UpdatePanelPositions();
  Menu().UpdateLocks();
  const auto give = [](ItemRarity rarity, int count) {
    for (int i = 0; i < count; i++) {
      const GearPtr gear = Gear::GetBaseSetItem(ItemSlot::Ring, 0);
      gear->rarity = rarity;
      Saved<GearsData>().AddGear(gear, true);
    }
    StepSeconds(1);
  };
  give(ItemRarity::Epic, 2);
  EXPECT_TRUE(Saved<GearsData>().CanFuseItems());
  EXPECT_FALSE(IsTeaching());
  Saved<GearsData>().RemoveGear(Saved<GearsData>().unequippedGears[0]);
  give(ItemRarity::Rare, 3);
  for (int i = 0; i < 6; i++) Follow();  // the tab, the forge, its pieces, the blow
  EXPECT_TRUE(lessons.gearFuseTutorialDone);
  EXPECT_TRUE(Popups::Opened("popups/fused"));
  StepSeconds(8);
  for (const char* popup : {"popups/fused", "popups/fuse"}) {
    if (CustomPopup* open = Popups::Opened(popup)) open->Close();
    StepSeconds(1);
  }
  EXPECT_FALSE(Menu().IsInputBlocked());
}

// How to level a piece is due as soon as one is worn. But he may put on another first, or go home and play.
TEST_F(TutorialManagerTest, AfterALessonHeDoesWhatHeWants) {
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Menu().UpdatePanelPositions();
  Menu().UpdateLocks();
  const GearPtr staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
  Saved<CurrencyData>().gold = 1e6f;
  Saved<GearsData>().GainBluePrint(ItemSlot::Weapon, 100);
  Saved<GearsData>().AddGear(staff, true);
  StepSeconds(1);
  for (int i = 0; i < 3; i++) Follow();  // the tab, the staff, "Equip"
  EXPECT_TRUE(staff->equipped);
  StepSeconds(3);
  EXPECT_FALSE(IsTeaching() || Menu().IsInputBlocked());
  Finger::Tap("battle");
  StepSeconds(3);
  EXPECT_FALSE(IsTeaching() || Menu().IsInputBlocked());
  GainKey();  // the shop has news by now
  StepSeconds(2);
  EXPECT_TRUE(IsTeaching());
  for (int i = 0; i < 3; i++) Follow();
  EXPECT_TRUE(Saved<TutorialData>().keyTutorialDone);
  StepSeconds(3);
  EXPECT_FALSE(IsTeaching());
  Finger::Tap("inventory");
  StepSeconds(1);
  for (int i = 0; i < 2; i++) Follow();  // taps on the staff and on "Level up"
  EXPECT_EQ(staff->level, 2);
}

// The first chest opens the bag, and the hand leads there at once: another key is still in the shop.
TEST_F(TutorialManagerTest, WhatHeWasLedAwayFromCallsAgain) {
  const auto calls = [] { return Menu().tabs->tabs[0]->Object().FindDescendant("notifGo")->IsActive(); };
  Menu().Get<NotificationManager>()->SetEnabled(false);  // this shop has no keys to tell of
  for (int tab = 0; tab < 5; tab++) Menu().ToggleMenuHighlight(tab, tab == 0, true);
  GainKey();
  StepSeconds(1);
  for (int i = 0; i < 3; i++) Follow();
  ASSERT_TRUE(Saved<TutorialData>().keyTutorialDone);
  Saved<GearsData>().AddGear(Gear::GetBaseSetItem(ItemSlot::Weapon, 0), true);
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Menu().UpdatePanelPositions();
  Menu().UpdateLocks();
  StepSeconds(1);
  for (int i = 0; i < 3; i++) Follow();  // the tab, the staff, "Equip"
  EXPECT_EQ(Menu().currentPanelIndex, 1);
  EXPECT_TRUE(calls());
  Menu().ChangePanel(0);
  Menu().ChangePanel(1);
  EXPECT_FALSE(calls());
}

TEST_F(TutorialManagerTest, WhatHeHasFoundHimselfIsNotTaught) {
  auto& lessons = Saved<TutorialData>();
  const GearPtr ring = Gear::GetBaseSetItem(ItemSlot::Ring, 0), staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
  for (const GearPtr& each : {ring, staff}) Saved<GearsData>().AddGear(each, true);
  lessons.CheckAllTutorials();
  EXPECT_TRUE(lessons.showGearEquipTutorial);
  Saved<GearsData>().EquipGear(ring);
  staff->level = 2;
  lessons.CheckAllTutorials();
  EXPECT_TRUE(lessons.gearEquipTutorialDone && lessons.gearUpgradeTutorialDone);
  EXPECT_FALSE(lessons.showGearEquipTutorial || lessons.showGearUpgradeTutorial);
}

// A level costs gold, and a ring that he has won nothing.
TEST_F(TutorialManagerTest, NoLevelIsTaughtWhileBetterGearLiesInTheBag) {
  auto& gears = Saved<GearsData>();
  auto& lessons = Saved<TutorialData>();
  const GearPtr ring = Gear::GetBaseSetItem(ItemSlot::Ring, 0), staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
  for (const GearPtr& each : {ring, staff}) gears.AddGear(each, true);
  Saved<CurrencyData>().gold = 1e6f;
  gears.GainBluePrint(ItemSlot::Weapon, 100);
  staff->Equip();
  lessons.CheckAllTutorials();
  EXPECT_FALSE(lessons.showGearUpgradeTutorial);
  ring->Equip();
  lessons.CheckAllTutorials();
  EXPECT_TRUE(lessons.showGearUpgradeTutorial);
}

// However many finer rings he has won: at the lower edge of the screen and far below it, too.
TEST_F(TutorialManagerTest, TheFirstPieceThatHePutsOnIsAWeapon) {
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Saved<TutorialData>().gearUpgradeTutorialDone = Saved<TutorialData>().gearFuseTutorialDone = true;
  Menu().UpdatePanelPositions();
  Menu().UpdateLocks();
  auto& gears = Saved<GearsData>();
  for (const int finer : {1, 15, 20, 25, 30, 60}) {
    Menu().ChangePanel(2);
    StepSeconds(1);
    Saved<TutorialData>().gearEquipTutorialDone = false;
    for (int i = 0; i < finer; i++) gears.AddGear(Gear::GetBaseSetItem(ItemSlot::Ring, 0), true);
    const GearPtr staff = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
    staff->rarity = ItemRarity::Common;
    gears.AddGear(staff, true);
    StepSeconds(1);
    finer == 1 ? Follow() : void(Menu().ChangePanel(1));  // he opens the tab himself before the hand leads him there
    StepSeconds(1);
    for (int i = 0; i < 2; i++) Follow();  // the staff, "Equip"
    EXPECT_TRUE(staff->equipped) << finer;
    StepSeconds(1);
    for (const GearPtr& gear : gears.GetAllGear()) gears.RemoveGear(gear);
  }
}

TEST_F(TutorialManagerTest, WhatIsGoneDoesntKeepTheMenuDark) {
  GainKey();
  StepSeconds(2);
  Follow();
  StepSeconds(1);
  button->Object().SetActive(false);  // while the hand points at it
  StepSeconds(4);
  EXPECT_FALSE(IsTeaching());
  EXPECT_FALSE(Menu().IsInputBlocked());
  EXPECT_FALSE(Saved<TutorialData>().keyTutorialDone);
}

TEST_F(TutorialManagerTest, NorDoesWhatLiesBesideTheScreen) {
  button->Get<Rect>()->SetAnchoredPosition({0, 5000});
  GainKey();
  StepSeconds(2);
  Follow();
  StepSeconds(4);
  EXPECT_FALSE(IsTeaching());
  EXPECT_FALSE(Menu().IsInputBlocked());
}

// Gold for the first talent comes in while he looks at higher ones.
TEST_F(TutorialManagerTest, ItScrollsBackToWhatItTeaches) {
  Saved<TutorialData>().keyTutorialDone = true;
  Saved<ConvertedPlayerData>().level = Saved<ConvertedPlayerData>().unflowedLevel = 6;
  Saved<FeatureUnlockData>().newFeaturePopupUpgradesComplete = true;
  Menu().UpdatePanelPositions();
  Menu().ChangePanel(4);
  StepSeconds(2);
  Press({540, 1200});
  for (const float y : {1000.0f, 700.0f, 300.0f}) Move({540, y});
  StepSeconds(0.3);
  Release({540, 300});
  StepSeconds(1);
  std::make_shared<Currency>(ItemType::Gold, 5000)->Gain(ContextCategory::Null);
  StepSeconds(1);
  for (int i = 0; i < 2; i++) Follow();  // the talent, its price
  EXPECT_TRUE(Saved<TalentsData>().talentGroupData[0]->IsTalentPurchased(0));
}

}  // namespace
