#pragma once
#include "engine/core/Curve.h"
#include "engine/core/Tween.h"
#include "engine/ui/Rect.h"
#include "engine/world/Particles.h"
#include "player/items/FusePopupData.h"
#include "ui/items/UIItem.h"

// One of the pieces that are fused: it trembles, glows and flies to where the new one comes into being.
class FuseItemHandler final : public engine::Component {
 public:
  engine::Ref<engine::Rect> content;            // the part that moves
  engine::Ref<engine::SceneObject> fuseVisual;  // the part that trembles
  engine::Ref<engine::CanvasParticles> drops;   // of molten metal, behind it
  engine::Ref<UIItem> uiItem;
  engine::Curve moveCurve;

  void Init(const FuseItemData& data, engine::Vec3 mergePosition);
  engine::Sequence PlaySequence();
  RECORD(FuseItemHandler, content, fuseVisual, drops, uiItem, moveCurve)

 private:
  void Arrive();
  engine::Vec2 way{0};  // from its own place to the meeting point
};
