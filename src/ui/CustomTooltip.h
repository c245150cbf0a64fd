#pragma once
#include "engine/content/Action.h"
#include "engine/ui/Group.h"
#include "engine/ui/Timelines.h"

// Explains what it points at: kit/tooltip. Its arrow stays there, while its content keeps inside the screen.
class CustomTooltip final : public engine::Component {
 public:
  using Needs = engine::Rect;
  engine::Ref<engine::Group> cg;  // what is seen of it
  engine::Ref<engine::Rect> contentRt, arrow;
  bool useTooltipCanvas = false;     // above everything else, where no list cuts it off
  bool lockContentPosition = false;  // the content stays where it is
  float edge = 0;                    // kept free at the sides of the screen
  bool hangs = false;                // below, where there is no room above

  void Open(bool flipped = false);  // flipped: hangs below
  void Open(float x);               // with its arrow at that x
  void Close();
  void Toggle() { isOpen ? Close() : Open(hangs); }
  bool GetIsOpen() const { return isOpen; }
  void UpdateVisuals();  // after its text has changed

  void Update() override;
  void OnDisable() override;
  RECORD(CustomTooltip, cg, contentRt, arrow, useTooltipCanvas, lockContentPosition, edge, hangs)
  ACTIONS(CustomTooltip, Toggle, Close)

 private:
  void ChangeSides();
  void ComeHome();
  bool isOpen = false, isAbove = false, isFlipped = false;
  engine::Ref<engine::SceneObject> actualParent;  // its parent at home, while the tooltip lies above everything
  engine::Vec2 place{0};                          // its place below that parent
};
