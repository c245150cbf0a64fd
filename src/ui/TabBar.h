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

  engine::Event<int> OnChosen;  // a tap on one that is free: whoever has the pages shows it here, too
  void Show(int tab, bool atOnce = false);
  int Current() const { return current; }
  void MoveLight(float tabs);  // as pages follow a finger: so many from the open one to the right

  void ShowNews(int tab, bool hasNews, int turn = 0);  // NewsBadge.h
  // A tap shakes the lock, which says from which level of the account on it opens. One that was closed springs open.
  void Lock(int tab, bool isLocked, int level = 0);  // 0: something else opens it

  void Awake() override;
  void LateUpdate() override;
  RECORD(TabBar, tabs, light, current)

 private:
  void Tap(int tab);
  void Move(int tab, const char* movement, bool atOnce);
  int current = 0;  // the open tab; a template says with which it begins
  float lit = 0;    // where the light is: 1.5 is between the second and the third
};
