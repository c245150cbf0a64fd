#include <filesystem>

#include "TestGame.h"
#include "base/scenes/SceneTransitionManager.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "ui/NavMenu.h"
#include "ui/Popups.h"
#include "ui/UIScenePopupManager.h"

using namespace engine;

namespace {

class Menu final : public NavMenu {};

class Noted final : public CustomPopup {
 public:
  static inline Static<std::string> order;
  void Open() override {
    *order += Object().Name();
    if (Object().Name() == "x") throw Error("can't open");
    CustomPopup::Open();
  }
  RECORD_OF(Noted, CustomPopup)
};
COMPONENT(Noted);

class UIScenePopupManagerTest : public TestGame {
 protected:
  UIScenePopupManagerTest() {
    std::filesystem::create_directories(Folder() + "/assets");
    std::filesystem::copy(GAME_FOLDER "/assets/kit", Folder() + "/assets/kit");
    for (const char* name : {"a", "b", "c", "x"})
      WriteAsset(std::string(name) + ".json", R"json({ "use": "kit/popup", "Noted": {} })json");
    menu->popupsShown = true;
  }
  static void BeReady() {
    SceneTransitionManager::SceneReady->RaiseSafely("test");
    Step(2);
  }
  void Show(const char* name, int priority, bool isAdditive = false) {
    queue->ShowPopup(Popups::Get(name), priority, isAdditive);
  }
  static void CloseAll() {
    for (const char* name : {"a", "b", "c"}) Popups::Get(name)->Close();
    StepSeconds(0.3);
  }
  SceneObject* object = SceneObject::Make("menu");
  Menu* menu = object->Add<Menu>();
  UIScenePopupManager* queue = object->Add<UIScenePopupManager>();
};

TEST_F(UIScenePopupManagerTest, PopupsComeOneAfterTheOther) {
  Show("b", 5);
  Show("a", 1);
  Show("c", 5);
  Show("b", 5);  // it waits already: shown once
  Step(3);
  EXPECT_EQ(*Noted::order, "");       // nothing opens before the menu is ready
  CustomPopup::IncreaseCount(false);  // a popup that went with the last scene
  BeReady();
  for (const char* shown : {"a", "ab", "abc", "abc"}) {
    EXPECT_EQ(*Noted::order, shown);
    CloseAll();
  }
  Show("a", 9);
  EXPECT_EQ(*Noted::order, "abca");
  Show("b", 9, true);  // opens over the popup that is open
  EXPECT_EQ(*Noted::order, "abcab");
}

TEST_F(UIScenePopupManagerTest, WhatIsAskedForWhileTheMenuLoadsIsShown) {
  SceneTransitionManager::Loading = true;
  Show("a", 1, true);
  SceneTransitionManager::SceneReady->RaiseSafely("test");  // the menu is seen, and still loading
  SceneTransitionManager::Loading = false;
  Step(2);
  EXPECT_EQ(*Noted::order, "a");
}

TEST_F(UIScenePopupManagerTest, TheQueueMayGoBeforeItsTurn) {
  BeReady();
  Show("a", 1);
  Show("b", 1);
  queue->Destroy();
  Step();
  CloseAll();
  EXPECT_EQ(*Noted::order, "a");
}

TEST_F(UIScenePopupManagerTest, WhatGoesWrongHoldsNobodyUp) {
  BeReady();
  Log::Capture log;
  Show("a", 1);
  Show("x", 1);
  Show("b", 1);
  Popups::Get("b")->Object().Destroy();  // destroyed before its turn came
  Show("c", 2);
  CloseAll();
  EXPECT_EQ(*Noted::order, "axc");
  CloseAll();
  EXPECT_TRUE(queue->ready);
}

TEST_F(UIScenePopupManagerTest, OnlyTheHomePanelShowsThem) {
  BeReady();
  menu->currentPanelIndex = 1;
  Show("a", 1);
  Step(3);
  EXPECT_EQ(*Noted::order, "");
  menu->currentPanelIndex = NavMenu::kHomePanel;
  queue->OnMainScreenEntered();
  EXPECT_EQ(*Noted::order, "a");
  Show("b", 1);
  Step();
  menu->currentPanelIndex = 1;
  CloseAll();
  menu->currentPanelIndex = NavMenu::kHomePanel;
  queue->OnMainScreenEntered();
  Step(3);
  EXPECT_EQ(*Noted::order, "a");  // the queue stops while another panel is shown
}

TEST_F(UIScenePopupManagerTest, ATutorialClosesWhatWouldBeInItsWay) {
  BeReady();
  Popups::Get("b")->tutorialTriggerBehaviour = TutorialTriggeredPopupBehaviour::DelayTutorial;
  Popups::Open("a");
  Popups::Open("b");
  EXPECT_EQ(*CustomPopup::delayerCount, 1);
  queue->OnTutorialTrigger();
  EXPECT_FALSE(Popups::Get("a")->isOpen);
  EXPECT_TRUE(Popups::Get("b")->isOpen);
}

}  // namespace
