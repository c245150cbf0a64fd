#include "menu/inventory/FuseItemHandler.h"

#include <cmath>

#include "engine/core/SceneObject.h"
#include "engine/ui/Timelines.h"

using namespace engine;

COMPONENT(FuseItemHandler);

namespace {

constexpr float kTakeOff = 1.2f, kFlight = 1.5f, kLastLeg = 0.2f;  // seconds
constexpr float kFirstPart = 0.85f;                                // the part of a piece's way before all pieces meet

}  // namespace

void FuseItemHandler::Init(const FuseItemData& data, Vec3 mergePosition) {
  Object().SetActive(true);
  content->SetAnchoredPosition({0, 0});
  way = Need<Rect>()->FromWorld(Vec2(mergePosition));
  drops->look.direction = glm::degrees(std::atan2(-way.y, -way.x));
  uiItem->InitializeItem(data.Gear, false, false);
  uiItem->UpdateVisuals(true, true);
  uiItem->ToggleTypeIcon(false);
}

Sequence FuseItemHandler::PlaySequence() {
  const Sequence sequence = Sequence::New(this).Unscaled();
  sequence.Insert(0, Need<Timelines>()->Make("fuse"));
  sequence.Insert(kTakeOff, MoveAnchored(content, way * kFirstPart, kFlight)
                                .Eased(moveCurve)
                                .Unscaled()
                                .OnComplete(this, &FuseItemHandler::Arrive));
  return sequence;
}

void FuseItemHandler::Arrive() {
  MoveAnchored(content, way, kLastLeg).Eased(Ease::OutExpo).Unscaled().OnComplete(&Object(), [this] {
    Object().SetActive(false);
  });
}
