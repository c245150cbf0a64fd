#pragma once
#include "engine/core/Component.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "ui/CustomButton.h"

// What buttons, panels and the popup queue know of the menu. Its controller in src/menu derives from this; in a run
// there is none.
class NavMenu : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<NavMenu>> instance;
  static constexpr int kHomePanel = 2;

  int currentPanelIndex = kHomePanel;
  bool popupsShown = false;  // true once the popups at the menu's start are closed

  // Swipes lead from one panel to the next. A pressed button can block them until the finger is lifted.
  bool swipeStarted = false, horizontalSwipeBlocked = false, verticalSwipeBlocked = false;
  engine::Vec2 mousePos2{0};          // of the last press on a button
  engine::Event<int> OnSwipeStarted;  // 0 to the side, 1 up or down
  virtual bool IsInputBlocked() { return false; }

  // The loading screen still fades, and the menu can be seen: what is tapped now is clicked as soon as it can be.
  virtual bool IsArriving() const { return false; }
  engine::Ref<CustomButton> tappedEarly;

  void Awake() override { instance = this; }
};
