#include "engine/ui/Touch.h"

#include <algorithm>
#include <glm/glm.hpp>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/Memory.h"
#include "engine/core/SceneObject.h"
#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Group.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

namespace engine {
namespace {

struct Hold {
  int64_t finger;
  Vec2 start, last;
  Ref<SceneObject> hit;
  Ref<Component> target, dragged;  // with TouchHandler and DragHandler
  Rect::Area area;                 // the target's area
  bool isDrag = false;             // a drag, or would be one if no other finger dragged the same thing
  bool isLifted = false;           // the target hears so in the next frame
};
Static<std::vector<Hold>> holds;

// The nearest component upwards that is switched on and has the interface.
template <class Handler>
Component* Nearest(SceneObject* object, const auto& accepts) {
  for (; object; object = object->Parent()) {
    for (Component* component : object->Components()) {
      Handler* handler = CastTo<Handler>::From(component);
      if (handler && component->IsActiveAndEnabled() && !component->IsDoomed() && accepts(*handler)) return component;
    }
  }
  return nullptr;
}

template <class Handler, class... Args>
void Tell(Component* component, void (Handler::*method)(Args...), std::type_identity_t<Args>... args) {
  if (!component || component->IsDoomed() || !component->IsActiveAndEnabled()) return;
  Guarded("touch", [&] { (CastTo<Handler>::From(component)->*method)(args...); });
}

TouchEvent EventOf(const Hold& hold, Vec2 position) {
  // Small buttons are pressed beside their area, too.
  const bool isOver = hold.area.Contains(position, kTapSlip) || glm::distance(position, hold.start) <= kTapSlip;
  return {position, hold.start, hold.isDrag, isOver, hold.finger};
}

bool IsDragged(const Component* component) {
  return std::any_of(holds->begin(), holds->end(), [&](const Hold& hold) { return hold.dragged == component; });
}

void BeginDrag(Hold& hold, Component* dragged, Vec2 position) {
  hold.isDrag = true;
  if (IsDragged(dragged)) return;
  hold.dragged = dragged;
  Tell(dragged, &DragHandler::OnDragBegin, EventOf(hold, position));
}

// ---- A thumb that taps on
// "Continue" after a run lies where Play lies at home: who taps it once more than needed doesn't mean the next run.

constexpr double kPace = 0.4, kLongest = 1.2;  // seconds between two such taps; until what has come answers anyway
constexpr float kSamePlace = 0.12f;            // of the screen's width

struct Tapped {
  Vec2 place{0};
  Ref<SceneObject> hit, screen;
  double since = -kLongest, last = -kLongest;
};
Static<Tapped> tapped;

// What hangs in a canvas directly: one popup of several, or all panels of the menu.
SceneObject* ScreenOf(SceneObject* object) {
  while (object->Parent() && !object->Parent()->Get<Canvas>()) object = object->Parent();
  return object;
}

// Whether the finger only touches the shade behind a frame that takes no touches yet, or no longer: as a popup opens or
// closes. It still means what lay there before.
bool IsBehindRestingFrame(const Hold& hold, const SceneObject* screen) {
  const auto rests = [](const SceneObject* each) {
    const Group* frame = each->IsActive() ? each->Get<Group>() : nullptr;
    return frame && !frame->catchesTouches;
  };
  return hold.target && &hold.target->Object() == screen && std::ranges::any_of(screen->Children(), rests);
}

// Whether the finger meant a button that has just vanished with its screen.
bool MeansWhatHasGone(const Hold& hold) {
  const double now = Time::UnscaledNow(), pause = now - std::exchange(tapped->last, now);
  SceneObject* const screen = ScreenOf(hold.hit);
  if (IsBehindRestingFrame(hold, screen)) return false;
  const bool tapsOn = pause < kPace && now - tapped->since < kLongest &&
                      glm::distance(hold.start, tapped->place) < kSamePlace * Screen::Size().x;
  const bool isThere = tapped->hit && tapped->hit->IsActiveInTree() && Group::CanBeTouched(*tapped->hit);
  if (tapsOn && !isThere && screen != tapped->screen && hold.target) return true;
  *tapped = {hold.start, hold.hit, screen, now, now};
  return false;
}

void Press(const Pointer::Touch& touch) {
  Graphic* graphic = Canvas::GraphicAt(touch.position);
  if (!graphic) return;
  Hold hold{touch.finger, touch.position, touch.position, &graphic->Object(), nullptr, nullptr, {}};
  Component* flying = Nearest<DragHandler>(hold.hit, [](const DragHandler& each) { return each.IsCaughtByPress(); });
  if (!flying) hold.target = Nearest<TouchHandler>(hold.hit, [](const TouchHandler&) { return true; });
  const Rect* area = hold.target ? hold.target->Get<Rect>() : nullptr;
  hold.area = (area ? *area : graphic->GetRect()).SeenArea();
  holds->push_back(hold);
  if (flying) return BeginDrag(holds->back(), flying, touch.position);
  if (MeansWhatHasGone(holds->back())) return void(holds->back().target = nullptr);
  Tell(hold.target, &TouchHandler::OnPress, EventOf(hold, touch.position));
}

void Move(Hold& hold, Vec2 position) {
  const Vec2 step = position - hold.last;
  if (!hold.dragged && glm::distance(position, hold.start) > kTapSlip && hold.hit) {
    const Vec2 way = position - hold.start;
    Component* dragged = Nearest<DragHandler>(hold.hit, [way](const DragHandler& each) { return each.TakesDrag(way); });
    if (dragged) BeginDrag(hold, dragged, position);
  }
  hold.last = position;
  if (hold.dragged && step != Vec2(0)) Tell(hold.dragged, &DragHandler::OnDrag, EventOf(hold, position), step);
}

// Releases a touch. Things that are closing, such as a popup, can't be clicked any more.
void LetGo(Hold& hold) {
  if (!hold.target || Group::CanBeTouched(hold.target->Object())) return;
  TouchEvent event = EventOf(hold, hold.last);
  event.isOver = false;
  Tell(std::exchange(hold.target, nullptr), &TouchHandler::OnRelease, event);
}

void Release(std::vector<Hold>::iterator place) {
  const Hold hold = *place;
  holds->erase(place);
  const TouchEvent event = EventOf(hold, hold.last);
  if (hold.dragged) Tell(hold.dragged, &DragHandler::OnDragEnd, event);
  const Ref<Component> target = hold.target;
  Tell(target, &TouchHandler::OnRelease, event);
  if (event.isOver && !event.wasDrag) Tell(target, &TouchHandler::OnClick, event);
}

}  // namespace

void DispatchTouches() {
  for (size_t i = 0; i < holds->size(); i++) LetGo((*holds)[i]);
  // One click a frame: the first may close what the next finger rests on.
  const auto late = std::ranges::find_if(*holds, &Hold::isLifted);
  bool hasClicked = late != holds->end();
  if (hasClicked) Release(late);
  const auto& now = Pointer::Touches();
  const FreeListVector<Pointer::Touch> touches(now.begin(), now.end());
  for (const Pointer::Touch& touch : touches) {
    if (touch.isPressed) {
      Press(touch);
      continue;
    }
    const auto hold =
        std::ranges::find_if(*holds, [&](const Hold& h) { return h.finger == touch.finger && !h.isLifted; });
    if (hold == holds->end()) continue;
    Move(*hold, touch.position);
    if (!touch.isReleased) continue;
    if (hasClicked && !hold->isDrag) {
      hold->isLifted = true;
      continue;
    }
    hasClicked |= !hold->isDrag;
    Release(hold);
  }
}

// What has gone since, such as the loading screen, leaves the finger to the run.
bool IsTouchTaken(int64_t finger) {
  return std::any_of(holds->begin(), holds->end(), [finger](const Hold& hold) {
    return hold.finger == finger && hold.hit && hold.hit->IsActiveInTree();
  });
}

}  // namespace engine
