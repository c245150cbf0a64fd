/*
 * Tests which popups a queue in the menu opens, in what order, and what becomes of requests that
 * get no turn. Each popup is a small asset with a letter for its name, and adds that letter to one
 * shared string when it is opened, so "ab" means a and then b. A test asks for popups, steps time
 * on and compares the string, which is emptied at each homecoming, while the day's sale is
 * remembered beyond it.
 */
#include <filesystem>

#include "base/scenes/SceneTransitionManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "partners/PartnersTest.h"
#include "partners/brennet/Kept.h"
#include "ui/NavMenu.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"

using namespace engine;

namespace {

class Menu final : public NavMenu {
 public:
  bool IsInputBlocked() override { return isBusy; }
  bool isBusy = false;
};

class Noted final : public CustomPopup {
 public:
  static inline Static<std::string> order;
  void Open() override {
    *order += Object().Name();
    // The name is noted before this, so one that fails to open still stands in the order: x by an
    // error, o by returning without being open.
    if (Object().Name() == "x") throw Error("can't open");
    if (Object().Name() != "o") CustomPopup::Open();  // that one is over
  }
  RECORD_OF(Noted, CustomPopup)
};
COMPONENT(Noted);

class UIScenePopupManagerTest : public PartnersTest {
 protected:
  UIScenePopupManagerTest() {
    std::filesystem::create_directories(Folder() + "/assets");
    std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
    for (const char* name : {"a", "b", "c", "d", "o", "x", "s", "t"}) {
      // This goes in as an argument, so its braces are single, while those of the format are
      // doubled: s becomes { "use": "kit/popup", "Sells": {}, "Noted": {} }.
      const char* also = *name == 's' || *name == 't' ? R"("Sells": {},)" : "";
      WriteAsset(std::string(name) + ".json", fmt::format(R"({{ "use": "kit/popup", {} "Noted": {{}} }})", also));
    }
    Login();
    Grant(R"({ "granted": ["*"] })");
    ComeHome();
  }
  static void Grant(const char* text) { brennet::Kept::Write("store.json", Json::Parse(text)); }
  // As into a new menu.
  void ComeHome() {
    if (object) object->Destroy();
    object = SceneObject::Make("menu");
    menu = object->Add<Menu>();
    queue = object->Add<UIScenePopupManager>();
    menu->popupsShown = true;
    Noted::order->clear();
    StepSeconds(kLook);
  }
  static constexpr double kLook = 1;  // who taps Play in that time plays
  Task<bool> Show(const char* name, int priority, bool isAdditive = false) {
    return queue->ShowPopup(Popups::Get(name), priority, isAdditive);
  }
  static void CloseAll() {
    for (const char* name : {"a", "b", "c", "d", "s", "t"}) Popups::Get(name)->Close();
    StepSeconds(0.6);
  }
  // All that come, while each is closed.
  static std::string Opened() {
    // Twelve rounds of 0.6 seconds give late ones time to come. The result counts from the last
    // homecoming, not from this call.
    for (int i = 0; i < 12; i++) CloseAll();
    return *Noted::order;
  }
  SceneObject* object = nullptr;
  Menu* menu = nullptr;
  UIScenePopupManager* queue = nullptr;
};

TEST_F(UIScenePopupManagerTest, TheFirstInTurnComes) {
  menu->popupsShown = false;
  Show("b", 5);
  Show("a", 1);
  Show("c", 5);
  Show("b", 5);                       // it waits already
  CustomPopup::IncreaseCount(false);  // one that went with the last scene
  SceneTransitionManager::SceneReady->RaiseSafely("test");
  Step(3);
  EXPECT_EQ(*Noted::order, "") << "the menu still celebrates";
  menu->popupsShown = true;
  Step();
  EXPECT_EQ(Opened(), "a") << "the others come another time";
}

TEST_F(UIScenePopupManagerTest, AtAHomecomingOneComes) {
  const Task<bool> sale = Show("s", 5), gift = Show("a", 1);
  Show("b", 9);
  EXPECT_EQ(Opened(), "a");
  EXPECT_TRUE(gift.Result());
  EXPECT_FALSE(sale.Result()) << "it may come another time";
  EXPECT_FALSE(Show("c", 1).IsDone());
  EXPECT_EQ(Opened(), "a") << "until he has been away";
  ComeHome();
  // Uses up this menu's turn without a popup, so b stays away.
  queue->TakeTurn();
  Show("b", 1);
  EXPECT_EQ(Opened(), "") << "a celebration was first";
}

TEST_F(UIScenePopupManagerTest, OneADaySells) {
  Show("s", 1);
  EXPECT_EQ(Opened(), "s");
  ComeHome();
  // t asks first with the same number, but s has sold today, so the turn falls to c.
  Show("t", 1);
  Show("c", 1);
  EXPECT_EQ(Opened(), "c");
  ServerTimeController::SetClock(DateTime::UtcNow().AddDays(1));
  ComeHome();
  Grant("{}");
  Show("t", 1);
  EXPECT_EQ(Opened(), "") << "nobody can pay";
  Grant(R"({ "granted": ["*"] })");
  // Holding t back for want of payment took no turn, so the same homecoming still shows it.
  Show("t", 1);
  EXPECT_EQ(Opened(), "t");
}

TEST_F(UIScenePopupManagerTest, WhoLeavesTheGameOnIsGreetedTheNextDay) {
  for (const char* name : {"a", "b"}) Show(name, 1);
  EXPECT_EQ(Opened(), "a");
  ServerTimeController::SetClock(DateTime::UtcNow().AddDays(1));
  // There is no new menu here: the date alone gives another turn. b, asked for the day before,
  // doesn't come back.
  Show("d", 1);
  EXPECT_EQ(Opened(), "ad");
}

// He has only seen that something was there.
TEST_F(UIScenePopupManagerTest, AnOfferThatABusyThumbSweepsAwayMayComeAgain) {
  const Vec2 play{540, 1700};
  Tap(play);
  Show("s", 1);
  // The first round runs in any case, as s needs time to open. Then it ends once s is closed, or
  // after 8 rounds.
  for (int i = 0; i < 8 && !(i > 0 && !Popups::Get("s")->isOpen); i++) {
    StepSeconds(0.4);
    Tap(play);
  }
  EXPECT_FALSE(Popups::Get("s")->isOpen);
  StepSeconds(2);
  ComeHome();
  // t may sell on the same day, so the s that was swept away didn't count as its sale. t does
  // count, and s is refused below.
  Show("t", 1);
  EXPECT_EQ(Opened(), "t");
  ComeHome();
  Show("s", 1);
  EXPECT_EQ(Opened(), "") << "this one he could read";
}

TEST_F(UIScenePopupManagerTest, WhatHeAsksForOpensAtOnce) {
  Show("a", 1);
  Step();
  const Task<bool> waiting = Show("b", 2);
  // Opening at once also settles the request for b that waited: with false, and without b coming a
  // second time.
  EXPECT_TRUE(Show("b", 2, true).Result());
  EXPECT_EQ(*Noted::order, "ab");
  CloseAll();
  EXPECT_FALSE(waiting.Result()) << "he has seen it";
  EXPECT_EQ(Opened(), "ab");
  ComeHome();
  Show("b", 2, true);
  Show("c", 1);
  EXPECT_EQ(Opened(), "bc") << "it took nobody's turn";
}

TEST_F(UIScenePopupManagerTest, TheQueueMayGoBeforeItsTurn) {
  Show("a", 1);
  const Task<bool> waiting = Show("b", 1);
  Step();
  queue->Destroy();
  Step();
  EXPECT_EQ(Opened(), "a");
  EXPECT_TRUE(waiting.IsDone());
}

TEST_F(UIScenePopupManagerTest, WhatGoesWrongHoldsNobodyUp) {
  const Log::Capture log;
  for (const char* name : {"x", "o", "b"}) Show(name, 1);
  Popups::Get("b")->Object().Destroy();  // gone before its turn
  for (const char* name : {"c", "d"}) Show(name, 2);
  // b is gone and neither x nor o ends up open, so the turn passes on to c, and none is left for
  // d.
  EXPECT_EQ(Opened(), "xoc") << "who doesn't open takes no turn";
}

TEST_F(UIScenePopupManagerTest, OnlyHomeShowsThem) {
  menu->currentPanelIndex = 1;
  Show("a", 1);
  Step(3);
  EXPECT_EQ(*Noted::order, "");
  menu->currentPanelIndex = NavMenu::kHomePanel;
  menu->isBusy = true;  // it still slides in
  Step(3);
  EXPECT_EQ(*Noted::order, "");
  menu->isBusy = false;
  // The wait starts anew once the menu is free, and three steps are shorter than kLook.
  Step(3);
  EXPECT_EQ(*Noted::order, "") << "Play was not to be had before";
  StepSeconds(kLook);
  EXPECT_EQ(*Noted::order, "a") << "what it has for him isn't lost";
}

TEST_F(UIScenePopupManagerTest, ATutorialClosesWhatWouldBeInItsWay) {
  Popups::Get("b")->tutorialTriggerBehaviour = TutorialTriggeredPopupBehaviour::DelayTutorial;
  Popups::Open("a");
  Popups::Open("b");
  EXPECT_EQ(*CustomPopup::delayerCount, 1);
  queue->OnTutorialTrigger();
  EXPECT_FALSE(Popups::Get("a")->isOpen);
  EXPECT_TRUE(Popups::Get("b")->isOpen);
}

}  // namespace
