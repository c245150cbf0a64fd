/*
 * Scrolls content under a finger, and lets a slider's handle follow one. A Scroller for each axis
 * holds position and speed, while the true place is read from the content by Offset and written by
 * SetOffset. Drag events only feed the scrollers; LateUpdate steps them and then moves the
 * content. Offsets count from the upper left, normalized positions from the lower left.
 */
#include "engine/ui/ScrollView.h"

#include <glm/glm.hpp>

#include "engine/core/Time.h"
#include "engine/ui/Group.h"

namespace engine {

COMPONENT(ScrollView);
COMPONENT(Slider);

Vec2 ScrollView::Room() const { return content ? glm::max(content->Size() - Get<Rect>()->Size(), Vec2(0)) : Vec2(0); }

// How far the content is scrolled to the left and up.
Vec2 ScrollView::Offset() const {
  const Rect& view = *Get<Rect>();
  const Vec2 place = Vec2(content->Object().LocalPosition());
  return {view.Low().x - (place.x + content->Low().x), place.y + content->High().y - view.High().y};
}

void ScrollView::SetOffset(Vec2 value) {
  const Vec2 step = value - Offset();
  // The signs differ because a larger offset moves the content left but up.
  if (step != Vec2(0)) content->SetAnchoredPosition(content->AnchoredPosition() + Vec2(-step.x, step.y));
}

Vec2 ScrollView::NormalizedPosition() const {
  const Vec2 room = Room();
  if (!content) return Vec2(0);
  const Vec2 offset = Offset();
  // Content 1000 high in a view of 400 has a room of 600, so an offset of 150 gives 1 - 0.25 =
  // 0.75. Without room it counts as left and top, which also avoids dividing by zero.
  return {room.x > 0 ? offset.x / room.x : 0, room.y > 0 ? 1 - offset.y / room.y : 1};
}

void ScrollView::SetNormalizedPosition(Vec2 value) {
  if (!content) return;
  const Vec2 room = Room();
  scrollers[0].Jump(room.x * value.x);
  scrollers[1].Jump(room.y * (1 - value.y));
  SetOffset({scrollers[0].position, scrollers[1].position});
}

Vec2 ScrollView::GetScrollToCenter(const Rect& target) const {
  const Rect& view = *Get<Rect>();
  const Rect::Box seen = target.BoxIn(view);
  const Vec2 way = (seen.low + seen.high - view.Low() - view.High()) * 0.5f, room = Room();
  Vec2 position = NormalizedPosition();
  for (const int axis : {0, 1}) {
    // With a room of 600, a target whose middle lies 150 above the view's raises y by 0.25.
    if (room[axis] > 0) position[axis] = std::clamp(position[axis] + way[axis] / room[axis], 0.0f, 1.0f);
  }
  return position;
}

void ScrollView::Start() {
  if (content) content->onSizeChanged.Add(this, &ScrollView::StayInside);
}

// Content that has become shorter leaves no empty view behind.
void ScrollView::StayInside() {
  const Vec2 room = Room();
  Vec2 offset = Offset();
  for (int axis = 0; axis < 2; axis++) {
    Scroller& scroller = scrollers[axis];
    // `most` is still the room of the last LateUpdate, so only an axis that shrank is cut, and a
    // return from beyond an unchanged end goes on.
    if (scroller.IsHeld() || room[axis] >= scroller.most || offset[axis] <= room[axis]) continue;
    scroller.Jump(offset[axis] = room[axis]);
  }
  SetOffset(offset);
}

void ScrollView::LateUpdate() {
  if (!content || !content->IsLaidOut()) return;
  const Vec2 room = Room();
  Vec2 offset = Offset();
  bool moves = false;
  for (int axis = 0; axis < 2; axis++) {
    Scroller& scroller = scrollers[axis];
    scroller.most = room[axis];
    // Code or a tween may have moved the content; then that counts.
    const bool wasMoved = std::abs(scroller.position - offset[axis]) > 0.01f && !scroller.IsHeld();
    if (wasMoved && scroller.Speed() == 0) scroller.Jump(offset[axis]);
    // The last step returns false but may have changed the position, so that is compared too.
    if (!scroller.Step(Time::UnscaledDelta()) && scroller.position == offset[axis]) continue;
    offset[axis] = scroller.position;
    moves = true;
  }
  if (moves) SetOffset(offset);
  const Vec2 larger = content->Size() - Get<Rect>()->Size();
  if (Mask* mask = Get<Mask>()) mask->SetMore({offset.x, larger.y - offset.y}, {larger.x - offset.x, offset.y});
}

bool ScrollView::TakesDrag(Vec2 way) const {
  if (!content) return false;
  const bool isAcross = std::abs(way.x) > std::abs(way.y);
  return horizontal && vertical ? true : isAcross ? horizontal : vertical;
}

void ScrollView::OnDragBegin(const TouchEvent&) {
  const Vec2 offset = Offset();
  for (int axis = 0; axis < 2; axis++) {
    // Starts from the content's true place; otherwise the next step would throw it back to an old
    // one.
    scrollers[axis].Jump(offset[axis]);
    scrollers[axis].Hold();
  }
}

void ScrollView::OnDrag(const TouchEvent&, Vec2 step) {
  // At a world scale of 2 a step of 30 becomes 15 units. The lower bound avoids dividing by zero.
  const Vec2 units = step / glm::max(Vec2(Object().WorldScale()), Vec2(1e-6f));
  if (horizontal) scrollers[0].Drag(-units.x);
  if (vertical) scrollers[1].Drag(units.y);
}

void ScrollView::OnDragEnd(const TouchEvent&) {
  for (Scroller& scroller : scrollers) scroller.Release();
}

void ScrollView::OnDisable() {
  for (Scroller& scroller : scrollers) scroller.Drop();
}

void Slider::Start() { PlaceHandle(); }

void Slider::SetValue(float newValue) {
  // std::clamp needs ordered bounds; with `high` below `low` the value becomes `low`.
  newValue = std::clamp(newValue, low, std::max(low, high));
  if (newValue == value) return;
  value = newValue;
  PlaceHandle();
  onChanged(value);
}

void Slider::Follow(const TouchEvent& event) {
  if (!isInteractable || !Group::IsInteractable(Object())) return;
  const Rect& rect = *Get<Rect>();
  const float width = rect.Size().x;
  // On a slider 200 wide from 0 to 10, a finger 50 from the left gives 2.5.
  if (width > 0) SetValue(low + (high - low) * (rect.FromWorld(event.position).x - rect.Low().x) / width);
}

void Slider::PlaceHandle() {
  if (!handle || high <= low) return;
  const float part = (value - low) / (high - low);
  handle->SetAnchors({part, 0.5f}, {part, 0.5f});
}

}  // namespace engine
