#include "Finger.h"
#include "engine/content/SceneLoading.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/world/Pointer.h"
#include "menu/shell/NavMenuController.h"
#include "menu/shell/NotificationManager.h"
#include "player/PlayerTest.h"
#include "player/items/ItemKinds.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"
#include "ui/flow/OrvellFlowHandler.h"

using namespace engine;

namespace {

class TestPanel final : public CustomPanel {
 public:
  bool fails = false;
  void Activate() override {
    CustomPanel::Activate();
    if (fails) throw Error("an author's slip");
    isReady = true;
  }
};

// With talents, and a shop behind an inventory that is still locked.
class NavMenuControllerTest : public PlayerTest {
 protected:
  static constexpr int kShop = 0, kInventory = 1, kHome = 2, kHeroes = 3, kTalents = 4;

  NavMenuControllerTest() {
    LoadSceneNow("scenes/UIScene");
    Menu().panelPadding = 0;
    Build(kShop), Build(kInventory), Build(kTalents);
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupShopComplete = features.newFeaturePopupUpgradesComplete = true;
    Menu().UpdatePanelPositions();
    StepSeconds(1);
  }
  static NavMenuController& Menu() { return **NavMenuController::instance; }
  static CustomPanel& Panel(int index) { return *Menu().panelParent->Object().Child(index)->Get<CustomPanel>(); }
  // Replaces the panel's content.
  static void Build(int index) {
    SceneObject& all = Menu().panelParent->Object();
    SceneObject* before = all.Child(index);
    before->SetParent(nullptr);
    before->Destroy();
    SceneObject* place = SceneObject::Make("panel", &all);
    place->SetSiblingIndex(index);
    place->Add<Rect>();
    place->Add<TestPanel>();
  }
  static float Place() { return Menu().panelParent->AnchoredPosition().x; }
  void Drag(float way, int frames, bool letsGo = true) {
    Press(kFrom);
    for (int i = 1; i <= frames; i++) Move(kFrom + Vec2(way * static_cast<float>(i) / static_cast<float>(frames), 0));
    if (letsGo) Release(kFrom + Vec2(way, 0));
  }
  static constexpr Vec2 kFrom{540, 1200};
};

TEST_F(NavMenuControllerTest, LockedTabsTellWhatOpensThem) {
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete = false;
  Menu().UpdatePanelPositions();
  for (const auto& [tab, text] : {std::pair{"shop", "Opens with your first key"},
                                  {"inventory", "Opens with your first gear"},
                                  {"heroes", "Play stage 3"}}) {
    Finger::Tap(tab);
    Step(3);
    ASSERT_TRUE(*ToastManager::instance) << tab;
    EXPECT_EQ((*ToastManager::instance)->text->Shown(), text);
    EXPECT_EQ(Menu().currentPanelIndex, kHome);
  }
}

// Heroes come after the first battle on the third stage, one at the latest after that: another feature may have had its
// turn.
TEST_F(NavMenuControllerTest, TheLockOfHeroesEndsWhenItSays) {
  const struct {
    int stage;
    engine::List<int> battles;  // on each stage
    const char* text;
  } cases[] = {{0, {1}, "Play stage 3"},
               {2, {1, 1}, "Play stage 3"},
               {2, {1, 1, 1}, "Battles until it opens: 1"},
               {3, {1, 1, 1}, "Battles until it opens: 1"}};
  for (const auto& [stage, battles, text] : cases) {
    Saved<StageProgressData>().lastUnlockedStage = stage;
    Saved<TrackingEventData>().stageAttempts = battles.Copy();
    const bool isDue = FeatureUnlockData::FeatureUnlockCondition(FeatureType::HEROES);
    EXPECT_EQ(isDue, text != std::string("Play stage 3"));
    Finger::Tap("heroes");
    Step(3);
    EXPECT_EQ((*ToastManager::instance)->text->Shown(), text);
  }
}

TEST_F(NavMenuControllerTest, APanelFollowsTheThumb) {
  EXPECT_TRUE(Menu().IsReady());
  Drag(-300, 40, false);
  const float before = Place();
  Move(kFrom + Vec2(-400, 0));
  EXPECT_NEAR(Place(), before - 100, 1);  // the panel follows within the same frame
  Step(8);
  Release(kFrom + Vec2(-400, 0));  // a swipe that goes back before the release
  StepSeconds(1);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  EXPECT_EQ(Place(), 0);
  Drag(-300, 40);  // as short, but let go while the finger moves slowly on
  StepSeconds(1);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  Drag(-200, 4);  // a quick flick
  EXPECT_EQ(Menu().currentPanelIndex, kTalents);
  EXPECT_TRUE(Panel(kTalents).isActive);
  EXPECT_FALSE(Panel(kHome).isActive);
  StepSeconds(1);
  EXPECT_EQ(Place(), -1080);  // locked panels leave no gap
  Drag(-400, 40, false);      // no panel lies there: the menu gives way and comes back
  EXPECT_NEAR(Place(), -1080 - 185, 20);
  Release(kFrom);
  StepSeconds(1);
  EXPECT_EQ(Place(), -1080);
  Drag(700, 60);  // a slow but long swipe
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  StepSeconds(1);
  Drag(200, 4);
  EXPECT_EQ(Menu().currentPanelIndex, kShop);
}

TEST_F(NavMenuControllerTest, AButtonMayKeepASwipeThatBeginsOnIt) {
  auto& play = *Finger::Find("play")->Get<CustomButton>();
  play.blocksHorizontalSwipe = true;
  const Vec2 place(play.Object().Position());
  int told = 0;
  Menu().OnSwipeStarted.Add({}, [&told](bool) { told++; });
  Press(place);
  for (int i = 1; i <= 4; i++) Move(place - Vec2(50 * i, 0));
  Release(place - Vec2(200, 0));
  StepSeconds(1);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  EXPECT_EQ(told, 1);
  Drag(-200, 4);  // a swipe that begins elsewhere
  EXPECT_EQ(Menu().currentPanelIndex, kTalents);
}

TEST_F(NavMenuControllerTest, AButtonKeepsOnlyTheScrollThatBeginsOnIt) {
  auto& play = *Finger::Find("play")->Get<CustomButton>();
  play.blocksVerticalSwipe = true;
  CustomPanel& home = Panel(kHome);
  home.scrollable = true;
  home.scrollRectTransform = home.Get<Rect>();
  const auto followed = [&home](Vec2 from) {
    Press(from);
    for (int i = 1; i <= 4; i++) Move(from + Vec2(0, 50 * i));
    const float way = home.Get<Rect>()->AnchoredPosition().y;
    Release(from + Vec2(0, 200));
    StepSeconds(2);
    return way;
  };
  EXPECT_EQ(followed(Vec2(play.Object().Position())), 0);
  EXPECT_GT(followed(kFrom), 20);
}

TEST_F(NavMenuControllerTest, APanelMayKeepThePlayer) {
  Panel(kHome).lockNavigation = true;
  for (const int frames : {4, 40}) {
    Drag(-700, frames, false);
    EXPECT_EQ(Place(), 0);
    Release(kFrom - Vec2(700, 0));
    StepSeconds(1);
    EXPECT_EQ(Menu().currentPanelIndex, kHome);
  }
  Panel(kHome).lockNavigation = false;
  Drag(-200, 4);
  EXPECT_EQ(Menu().currentPanelIndex, kTalents);
}

TEST_F(NavMenuControllerTest, HomeStaysWhereItIsWhileThereIsNothingElse) {
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupUpgradesComplete = false;
  Menu().UpdatePanelPositions();
  StepSeconds(1);
  const float place = Place();
  Drag(-300, 4, false);
  EXPECT_EQ(Place(), place);
}

// Even a short swipe is measured by itself, without the one before.
TEST_F(NavMenuControllerTest, EachSwipeHasItsOwnSpeed) {
  Drag(-100, 2);
  EXPECT_EQ(Menu().currentPanelIndex, kTalents);
  StepSeconds(1);
  Drag(200, 4);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  StepSeconds(1);
  Drag(60, 5);
  EXPECT_EQ(Menu().currentPanelIndex, kHome) << "too slow to mean another one";
  StepSeconds(1);
  Drag(85, 5);
  EXPECT_EQ(Menu().currentPanelIndex, kHome) << "hardly too slow";
  StepSeconds(1);
  Drag(115, 5);
  EXPECT_EQ(Menu().currentPanelIndex, kShop);
}

TEST_F(NavMenuControllerTest, OnlyFreePanelsCanBeChosen) {
  EXPECT_FALSE(Menu().ChangePanel(kInventory));
  EXPECT_FALSE(Menu().ChangePanel(3));  // this panel isn't built yet
  EXPECT_FALSE(Menu().ChangePanel(5));
  EXPECT_FALSE(Menu().ChangePanel(kHome));  // this panel is open already
  EXPECT_FALSE(Menu().IsInputBlocked());
  Menu().ChangePanel(kShop);
  StepSeconds(0.02);
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Menu().UpdatePanelPositions();  // makes room for a panel between the two
  EXPECT_EQ(Place(), 2 * 1080);   // the shop is still in view
  EXPECT_TRUE(Panel(kInventory).Object().IsActive());
  EXPECT_FALSE(Panel(kInventory).isActive);
  EXPECT_FALSE(Menu().IsInputBlocked());
}

TEST_F(NavMenuControllerTest, ALockIsGivenBackByWhoTookIt) {
  MenuLock other;
  {
    MenuLock lock;
    lock.Take();
    lock.Take();
    other.GiveBack();  // this lock holds nothing
    EXPECT_TRUE(Menu().IsInputBlocked());
  }
  EXPECT_FALSE(Menu().IsInputBlocked());
  Menu().ChangePanel(kTalents);
  Menu().ChangePanel(kShop);  // replaces the slide, but keeps its lock
  EXPECT_TRUE(Menu().IsInputBlocked());
  StepSeconds(1);
  EXPECT_FALSE(Menu().IsInputBlocked());
  Drag(300, 40, false);
  other.Take();
  StepSeconds(1);
  EXPECT_EQ(Place(), 1080);  // the finger still rests there, and nothing stays between two panels
  other.GiveBack();
}

TEST_F(NavMenuControllerTest, APanelThatFailsCanBeLeft) {
  static_cast<TestPanel&>(Panel(kTalents)).fails = true;
  const Log::Capture log;
  Menu().ChangePanel(kTalents);
  StepSeconds(1);
  EXPECT_FALSE(Menu().IsInputBlocked());
  Drag(200, 4);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
}

TEST_F(NavMenuControllerTest, WhatLiesAboveThePanelsKeepsItsTouches) {
  int blank = 0;
  Menu().OnBlankPress.Add({}, [&blank] { blank++; });
  Popups::Open("popups/update-needed");
  StepSeconds(1);
  Drag(-300, 4);
  Step(3);
  EXPECT_EQ(Menu().currentPanelIndex, kHome);
  EXPECT_EQ(Place(), 0);
  EXPECT_EQ(blank, 1);
}

TEST_F(NavMenuControllerTest, OneTabCallsWhileThereIsMoreToOpen) {
  const auto calls = [](int tab) { return Menu().tabs->tabs[tab]->Object().FindDescendant("notifGo")->IsActive(); };
  for (int tab = 0; tab < 5; tab++) Menu().ToggleMenuHighlight(tab, false);  // as badges would tell it
  for (const int tab : {kShop, kTalents}) Menu().ToggleMenuHighlight(tab, true, tab != kShop);
  EXPECT_TRUE(calls(kTalents));
  EXPECT_FALSE(calls(kShop));
  Menu().ToggleMenuHighlight(kShop, true, true);  // keys wait there
  EXPECT_TRUE(calls(kShop));
  EXPECT_FALSE(calls(kTalents));
  Menu().ToggleMenuHighlight(kShop, true);
  Menu().ChangePanel(kTalents);
  Menu().ChangePanel(kHome);
  Menu().ToggleMenuHighlight(kTalents, true, true);  // its news hasn't changed
  EXPECT_FALSE(calls(kTalents));
  EXPECT_TRUE(calls(kShop));
  Menu().ToggleMenuHighlight(kTalents, false);
  Menu().ToggleMenuHighlight(kTalents, true, true);
  EXPECT_TRUE(calls(kTalents));
  EXPECT_FALSE(calls(kShop));
  Saved<FeatureUnlockData>().newFeaturePopupInventoryComplete = true;
  Menu().UpdatePanelPositions();
  Menu().ToggleMenuHighlight(kInventory, true, true);  // a badge for something to wear
  EXPECT_TRUE(calls(kInventory));
  EXPECT_FALSE(calls(kTalents));
  Menu().ChangePanel(kInventory);
  Menu().ChangePanel(kHome);
  EXPECT_FALSE(calls(kInventory));
  Menu().CallAgain(kInventory);
  EXPECT_TRUE(calls(kInventory));
  for (const int tab : {kInventory, kTalents, kHome}) Menu().ChangePanel(tab);
  Menu().ToggleMenuHighlight(kTalents, false);
  EXPECT_FALSE(calls(kInventory)) << "the shop still calls";
  Menu().ToggleMenuHighlight(kShop, false);
  EXPECT_TRUE(calls(kInventory)) << "nothing else does, and gold is left to spend there";
  Menu().ChangePanel(kTalents);
  EXPECT_FALSE(calls(kInventory));
}

TEST_F(NavMenuControllerTest, OneBadgeLeadsOnAndTheOthersAreDots) {
  PlayerStart::MakeServices();                           // these services load the heroes' pictures
  Menu().Get<NotificationManager>()->SetEnabled(false);  // it would report what really waits
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete =
      features.newFeaturePopupHeroComplete = features.newFeaturePopupUpgradesComplete = true;
  Menu().UpdatePanelPositions();
  Menu().UpdateLocks();
  for (const int panel : {kHeroes, kHome}) Menu().ChangePanel(panel);  // else the tab that has just opened would lead
  const auto leading = [] {
    std::string red;
    Step(2);
    for (const int tab : {kShop, kInventory, kHome, kHeroes, kTalents}) {
      const SceneObject* badge = Menu().tabs->tabs[tab]->Object().FindDescendant("notifGo");
      if (badge->FindDescendant("count")->IsActiveInTree()) red += std::to_string(tab);
    }
    return red;
  };
  for (int tab = 0; tab < 5; tab++) {
    Menu().ToggleMenuHighlight(tab, tab == kShop || tab == kHeroes || tab == kTalents, tab != kShop);
  }
  EXPECT_EQ(leading(), std::to_string(kTalents));
  Menu().ChangePanel(kTalents);
  EXPECT_EQ(leading(), std::to_string(kHeroes)) << "he has been there";
  Menu().ToggleMenuHighlight(kShop, true, true);
  EXPECT_EQ(leading(), std::to_string(kShop)) << "keys wait there";
  Menu().ChangePanel(kShop);
  Menu().ChangePanel(kHeroes);
  EXPECT_EQ(leading(), "") << "nothing is new any more";
}

// Nine signs at once would tell him nothing. Elsewhere he sees what else there is.
TEST_F(NavMenuControllerTest, TabsWaitUntilHomeIsCalm) {
  PlayerStart::MakeServices();
  Menu().Get<NotificationManager>()->SetEnabled(false);  // it would report what really waits
  auto& features = Saved<FeatureUnlockData>();
  features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete =
      features.newFeaturePopupHeroComplete = features.newFeaturePopupUpgradesComplete = true;
  Menu().UpdatePanelPositions();
  const auto calling = [](bool hasGifts) {
    Menu().ToggleMenuHighlight(kHome, true, hasGifts);
    std::string all;
    for (const int tab : {kShop, kInventory, kHeroes, kTalents}) {
      Menu().ToggleMenuHighlight(tab, tab != kShop, tab == kTalents);
      if (Menu().tabs->tabs[tab]->Object().FindDescendant("notifGo")->IsActive()) all += std::to_string(tab);
    }
    return all;
  };
  EXPECT_EQ(calling(true), "");
  EXPECT_EQ(calling(false), "134") << "an event that he doesn't care for silences nobody";
  Menu().CallFirst(kHeroes);
  EXPECT_EQ(calling(true), "3") << "it has just opened";
  Menu().ChangePanel(kShop);
  EXPECT_EQ(calling(true), "134");
}

// Keys may fly to the tab just then.
TEST_F(NavMenuControllerTest, ATabIsAsLargeAsItsPageWants) {
  PlayerStart::MakeServices();  // these services load the key's picture
  const SceneObject* icon = OrvellFlowHandler::PlaceOf(ItemType::Key);
  const auto turnTo = [icon](int panel) {
    Menu().ChangePanel(panel);
    StepSeconds(4);
    return icon->WorldScale().x;
  };
  const float open = turnTo(kShop), closed = turnTo(kHome);
  EXPECT_GT(open, closed);
  for (const double after : {0.5, 1.1}) {
    for (const int panel : {kShop, kHome}) {
      const auto keys = std::make_shared<ItemKey>();
      keys->amount = 5;
      keys->Flow(SceneObject::Find("canvas"));
      StepSeconds(after);
      EXPECT_EQ(turnTo(panel), panel == kShop ? open : closed) << after;
    }
  }
}

// Of a popup whose button led home. Somebody who only ever taps could never play again.
TEST_F(NavMenuControllerTest, ABusyThumbIsHeldBackForSixSecondsAtMost) {
  const auto secondsUntilItCounts = [](float pause, float most) {
    const double start = Time::UnscaledNow();
    const auto seconds = [start] { return Time::UnscaledNow() - start; };
    while (!Group::CanBeTouched(Menu().panelParent->Object()) && seconds() < most) Tap(kFrom), StepSeconds(pause);
    return seconds();
  };
  CustomPopup* popup = Popups::Open("popups/update-needed");
  NavMenuController::AwaitThumb();
  EXPECT_GE(secondsUntilItCounts(0.2f, 8), 8) << "it covers PLAY";
  popup->Close();
  EXPECT_NEAR(secondsUntilItCounts(0.2f, 20), 6.3, 0.4) << "once it has closed";
  NavMenuController::AwaitThumb();
  EXPECT_LT(secondsUntilItCounts(0.6f, 20), 0.7) << "it has paused";
}

// Whatever fingers and screens do: a second later the menu stands still on a panel and takes touches.
TEST_F(NavMenuControllerTest, ItNeverFreezes) {
  for (const char* way : {"play", "chests", "islands"}) SceneObject::Find(way)->SetActive(false);  // to other screens
  MenuLock lock;
  for (int i = 0; i < 300; i++) {
    const Vec2 place{Random::Range(0.0f, 1080.0f), Random::Range(250.0f, 1650.0f)};
    const int finger = Random::Range(0, 2);
    switch (Random::Range(0, 9)) {
      case 0:
        Press(place, finger);
        break;
      case 1:
        Release(place, finger);
        break;
      case 2:
        Menu().ChangePanel(Random::Range(-1, 6));
        break;
      case 3:
        Menu().UpdatePanelPositions();
        break;
      case 4:
        lock.Take();
        break;
      case 5:
        lock.GiveBack();
        break;
      case 6:
        Pointer::ReleaseAll();
        break;
      default:
        Move(place, finger);
    }
    if (i % 10 > 0) continue;
    lock.GiveBack();
    Pointer::ReleaseAll();
    StepSeconds(1);
    ASSERT_TRUE(Menu().IsReady()) << i;
    ASSERT_FALSE(Menu().IsInputBlocked()) << i;
    const int panel = Menu().currentPanelIndex;
    ASSERT_EQ(Place(), panel == kHome ? 0 : panel == kShop ? 1080 : -1080) << i;
  }
}

}  // namespace
