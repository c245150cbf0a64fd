#pragma once
#include "engine/core/List.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "engine/ui/Group.h"

// Takes parts of the menu's scenery away, from the debug panel, to see what they cost.
class MenuToggler final : public engine::Component {
 public:
  static inline engine::Static<engine::Ref<MenuToggler>> instance;  // of the present menu

  engine::List<engine::Ref<engine::SceneObject>> seaObjects;
  engine::List<engine::Ref<engine::Mask>> rectMasks;

  void ToggleSea();
  void ToggleRectMask2D();

  void Awake() override { instance = this; }
  RECORD(MenuToggler, seaObjects, rectMasks)

 private:
  bool seaOn = true, maskOn = true;
};
