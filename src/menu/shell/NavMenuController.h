#pragma once
#include <array>
#include <deque>
#include <string>
#include <vector>

#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/core/Tween.h"
#include "engine/data/Record.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Rect.h"
#include "menu/shell/MenuLock.h"
#include "ui/CustomPanel.h"
#include "ui/NavMenu.h"
#include "ui/TabBar.h"

// The menu: panels side by side, changed by tab or by thumb. It stands on their canvas.
class NavMenuController final : public NavMenu {
 public:
  static inline engine::Static<engine::Ref<NavMenuController>> instance;  // of the present menu

  // Its children are the panels, in the order of the tabs: shop, inventory, home, heroes, talents. One without a
  // CustomPanel has yet to be built, and counts as locked.
  engine::Ref<engine::Rect> panelParent;
  engine::Ref<TabBar> tabs;
  float panelPadding = 0;     // units between two panels
  float swipeThreshold = 30;  // units after which a drag is a swipe

  // Slides to the panel. False when it is locked, and when it is there already: then it scrolls to its top.
  bool ChangePanel(int index);
  void GoTo(int index, int tab);  // to one of the panel's pages
  bool IsPanelLocked(int index) const;
  std::string GetCurrentPanelName() const;  // for analytics
  void UpdatePanelPositions();              // a panel has opened
  void UpdateLocks();                       // a feature's picture has arrived at its tab, which calls first now
  // Until all parts of the menu are open only one tab calls, and where the player has just been only a dot, at home,
  // when nothing else does: he needn't choose among many signs. Nor do tabs call at home while something can be taken
  // there, which is news of home's own tab that is urgent.
  void ToggleMenuHighlight(int index, bool on, bool isUrgent = false);  // urgent ones call before others
  void CallAgain(int index);  // the panel has more news than the player has seen
  void CallFirst(int index);  // something has opened there: before all that waits at home, until he has been there
  bool CallsFirst(int index) const { return opened == index; }

  // PLAY lies where a popup's main button is, and a thumb that taps on would begin a run. Call it when that button
  // leads home: nothing on the panels can be touched until all popups are away, and the thumb has paused, or has gone
  // on for seconds.
  static void AwaitThumb();

  // A press that hit no button: open menus and tooltips close.
  engine::Event<> OnBlankPress;

  static bool SceneReadyCheck();  // whether all free panels are there
  bool IsSceneReady() const { return sceneReady; }
  bool IsReady() const { return ready; }  // true also means that no panel slides
  // While a scene changes, somebody holds a MenuLock, or the player is to be shown something. What stands on an open
  // popup works unless it is locked.
  bool IsInputBlocked() override;
  bool IsArriving() const override;

  void Awake() override;
  void Start() override;
  void Update() override;
  RECORD(NavMenuController, panelParent, tabs, panelPadding, swipeThreshold)

 private:
  friend class MenuLock;
  void BeReady();
  void LockInput() { lockInput++; }
  void UnlockInput();

  void TapLock(int index);  // tells what opens that panel, or opens the lock
  void ShowNews();
  void PreparePanels();

  CustomPanel* Panel(int index) const;  // null: not built yet
  CustomPanel& Current() const { return *Panel(currentPanelIndex); }
  int FreePanelBeside(int step) const;  // the next one to the left (-1) or right; the current one when there is none
  float GetPanelPosition(int index) const;
  float Step() const;  // distance between two panels
  float Place() const;
  void MoveTo(float place);
  void Slide();  // to the current panel
  void Arrive();

  void Press(bool isBlocked);
  engine::Task<> CheckBlankPress();
  void FollowFinger();
  void BeginSwipe(engine::Vec2 way);
  void HorizontalSwipeUpdate(float way);
  void DropSwipe();  // ends a swipe that is no longer allowed
  void EndSwipe();
  engine::Vec2 SwipeSpeed() const;  // of the finger, in pixels a second

  int lockInput = 0;
  bool sceneReady = false, setupComplete = false, ready = false;
  std::array<bool, 5> hasOpened{}, hasNews{}, hasUrgentNews{}, wasSeen{};  // `wasSeen`: since there are news
  int opened = -1;                                                         // the panel that calls first

  bool pointerDown = false, isVertical = false;
  engine::Vec2 mousePos1{0}, pointerDownPos{0}, lastPointerPos{0};
  float contentInitialPos = 0;
  std::deque<engine::Vec2> swipeFrameData;  // speeds of the finger in the last frames

  engine::Tween horizontalSwipeTween;
  bool hasArrived = true;  // the panel that slides in is nearly there
  MenuLock slideLock;

  std::vector<engine::Ref<engine::Graphic>> unseen;  // parts of the other panels that have yet to be prepared
  bool wasAway = true;                               // since these were gathered the player has seen more than home
};
