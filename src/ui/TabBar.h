#pragma once
#include <string>

#include "engine/core/Event.h"
#include "engine/core/List.h"
#include "engine/core/Tween.h"
#include "engine/ui/Rect.h"
#include "ui/CustomButton.h"

// A kit/tabs: the menu's pages, which share its width. The open one has more of it, its name, and the light.
class TabBar final : public engine::Component {
 public:
  engine::List<engine::Ref<CustomButton>> tabs;  // from the left
  engine::Ref<engine::Rect> light;

  engine::Event<int> OnChosen;  // raised by a tap on an unlocked tab; the listener shows the page and the tab
  void Show(int tab, bool atOnce = false);
  int Current() const { return current; }
  void MoveLight(float tabs);  // moves the light with a swipe: 0.5 is half a tab to the right

  void ShowNews(int tab, bool hasNews, int turn = 0);  // shows a badge on a tab; see NewsBadge.h for `turn`
  // A locked tab shakes when tapped, and names the account level that opens it. Unlocking is animated.
  void Lock(int tab, bool isLocked, int level = 0);  // level 0: doesn't depend on the level

  void Awake() override;
  void LateUpdate() override;
  RECORD(TabBar, tabs, light, current)

 private:
  void Tap(int tab);
  void Move(int tab, const char* movement, bool atOnce);
  int current = 0;  // the open tab; a template says with which it begins
  float lit = 0;    // where the light is: 1.5 is between the second and the third
};
