#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Rect.h"
#include "engine/world/Screen.h"

namespace engine {

// Fits its rectangle to the part of the screen that no cut-out or round corner covers, through the anchors: offsets
// stay as they are.
class OrvellFrameworkSafeArea final : public Component {
 public:
  using Needs = Rect;
  bool ConformX = true, ConformY = true;
  bool Logging = false;

  void Refresh();  // call it when the screen has changed
  static Screen::Part GetSafeArea() { return Screen::SafeArea(); }
  void ApplySafeArea(Screen::Part r);

  void Awake() override;
  void Update() override { Refresh(); }
  RECORD(OrvellFrameworkSafeArea, ConformX, ConformY, Logging)

 private:
  Ref<Rect> Panel;
  Screen::Part LastSafeArea;
  Vec2 LastScreenSize{0};  // turning the device changes it too
};

}  // namespace engine
