#include "ui/CustomPanel.h"

#include <algorithm>

#include "engine/core/SceneObject.h"
#include "engine/core/Time.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Pointer.h"

COMPONENT(CustomPanel);

namespace {

constexpr float kSnap = 1, kMomentum = 1.5f;  // seconds
constexpr float kBraking = 2.5f;
constexpr float kFastest = 10000;  // units a second

}  // namespace

CustomPanel::Range CustomPanel::Places() const {
  const float rest = std::max(scrollRectTransform->Size().y - Get<engine::Rect>()->Size().y, 0.0f);
  return scrollReversed ? Range{-rest, 0} : Range{0, rest};
}

void CustomPanel::Put(float place) {
  scrollRectTransform->SetAnchoredPosition({scrollRectTransform->AnchoredPosition().x, place});
}

void CustomPanel::SwipeStarted() {
  StopScroll();
  initialPos = Place();
  pointerDownPos = engine::Pointer::Position().y;
}

float CustomPanel::GiveWay(float from, float way, float low, float high) {
  const float within = std::clamp(from + way, std::min(low, from), std::max(high, from));
  return within + (from + way - within) / 2;
}

void CustomPanel::VerticalSwipeUpdate(const engine::Rect& canvasRt) {
  returnSwipe = scrollRectTransform->Size().y < Get<engine::Rect>()->Size().y;
  if (returnSwipe || lockScroll) return;
  const Range places = Places();
  const float way = (engine::Pointer::Position().y - pointerDownPos) / canvasRt.Object().WorldScale().y;
  float place = GiveWay(initialPos, way, places.low, places.high);
  const float most = kFastest * engine::Time::Delta();
  if (offsetLimited) place = std::clamp(place, Place() - most, Place() + most);
  OnScroll();
  Put(place);
}

void CustomPanel::EndSwipe(float swipeSpeed, bool instant) {
  if (returnSwipe || lockScroll) return;
  const Range places = Places();
  const float now = Place(), inside = std::clamp(now, places.low, places.high);
  const float target = now == inside ? std::clamp(now - swipeSpeed / kBraking, places.low, places.high) : inside;
  GlideTo(target, instant ? 0 : now == inside ? kMomentum : kSnap);
}

void CustomPanel::ResetScroll(bool instant, float endValue) {
  if (scrollRectTransform) GlideTo(endValue, instant ? 0 : kSnap);
}

void CustomPanel::GlideToPart(const engine::Rect& part, float seconds) {
  engine::LayoutNow(*scrollRectTransform);  // what has just been filled has its place then
  const float place = scrollRectTransform->High().y - part.BoxIn(*scrollRectTransform).high.y;
  GlideTo(std::clamp(place, Places().low, Places().high), seconds);
}

void CustomPanel::GlideTo(float place, float seconds) {
  StopScroll();
  if (seconds == 0) {
    Put(place);
    return OnScroll();
  }
  scrollTween = engine::Tweens::To(
                    this, [this] { return Place(); }, [this](float value) { Put(value); }, place, seconds)
                    .Eased(engine::Ease::OutExpo)
                    .OnUpdate({this, [this] { OnScroll(); }});
}
