#pragma once
#include "engine/core/Component.h"
#include "engine/data/Record.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RecyclingList.h"

// The player's own row at the edge of a board, for as long as the row itself lies beyond it: kit/followed-row, which
// stands at the lower edge.
//   followScrollElement->Init(board, ownRow, place);
class FollowScrollElement final : public engine::Component {
 public:
  static constexpr int UpdateOrder = 10;  // after the list has moved its rows
  using Needs = engine::Rect;
  engine::Ref<engine::Graphic> transitionImage;  // the list fades into this picture

  // `contentRect`: a second copy of that row, which this keeps. `followElementIndex` is the row's place in the list.
  void Init(engine::RecyclingList* list, engine::Rect* contentRect, int followElementIndex);
  void ConfigureContent(engine::Rect* contentRect);
  void CancelFollowTask() { list = nullptr; }

  void LateUpdate() override;
  RECORD(FollowScrollElement, transitionImage)

 private:
  float PlaceOfRow(const engine::Rect& own) const;

  engine::Ref<engine::RecyclingList> list;
  engine::Ref<engine::Rect> ContentRect;
  int index = 0;
};
