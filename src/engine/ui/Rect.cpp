#include "engine/ui/Rect.h"

#include <glm/glm.hpp>

#include "engine/content/Template.h"
#include "engine/data/Text.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"

namespace engine {

COMPONENT(Rect);

namespace {

Rect& RectOf(SceneObject& object) {
  Rect* rect = object.Get<Rect>();
  return rect ? *rect : *static_cast<Rect*>(object.Add(ComponentTypeOf<Rect>(), true));
}

void ReadAnchor(SceneObject& object, const Json& value) {
  Rect& rect = RectOf(object);
  if (value.IsList()) {
    std::array<float, 4> parts{};
    ReadJson(value, parts);
    rect.SetAnchors({parts[0], parts[1]}, {parts[2], parts[3]});
    return;
  }
  // "top-left": what isn't named is the middle, or with "stretch" the whole length. The pivot goes along.
  const bool isStretched = value.AsText().find("stretch") != std::string::npos;
  Vec2 low(isStretched ? 0 : 0.5f), high(isStretched ? 1 : 0.5f);
  for (const std::string_view word : Split(value.AsText(), '-')) {
    if (word == "left")
      low.x = high.x = 0;
    else if (word == "right")
      low.x = high.x = 1;
    else if (word == "bottom")
      low.y = high.y = 0;
    else if (word == "top")
      low.y = high.y = 1;
    else if (word != "middle" && word != "stretch")
      throw JsonError("'" + value.AsText() + "' is no anchor");
  }
  rect.SetAnchors(low, high);
  rect.pivot = (low + high) / 2.0f;
  if (isStretched) {
    for (int i = 0; i < 2; i++) {
      if (low[i] != high[i]) rect.sizeDelta[i] = 0;
    }
  }
}

Vec2 ReadPair(const Json& value) {
  Vec2 pair{0};
  ReadJson(value, pair);
  return pair;
}

const bool hasKeys = [] {
  AddTemplateKey("at", [](SceneObject& o, const Json& value) { RectOf(o).SetAnchoredPosition(ReadPair(value)); });
  AddTemplateKey("size", [](SceneObject& o, const Json& value) { RectOf(o).sizeDelta = ReadPair(value); });
  AddTemplateKey("pivot", [](SceneObject& o, const Json& value) { RectOf(o).pivot = ReadPair(value); });
  AddTemplateKey("anchor", ReadAnchor);
  return true;
}();

const Rect* ParentOf(const SceneObject& object) { return object.Parent() ? object.Parent()->Get<Rect>() : nullptr; }

}  // namespace

Vec2 Rect::AnchorPoint() const {
  const Rect* parent = ParentOf(Object());
  if (!parent) return Vec2(0);
  return parent->Low() + parent->size * glm::mix(anchorLow, anchorHigh, pivot);
}

// Somebody wrote the object's position: that moved the rectangle.
void Rect::NoticeMove() const {
  const Vec2 now = Vec2(Object().LocalPosition());
  if (now == written) return;
  const Vec2 before = anchored;
  anchored = now - AnchorPoint();
  written = now;
  if (hasHome) shift += anchored - before;
}

void Rect::WritePlace() {
  written = AnchorPoint() + anchored;
  Object().SetLocalPosition(Vec3(written, Object().LocalPosition().z));
}

Vec2 Rect::AnchoredPosition() const {
  NoticeMove();
  return anchored;
}

void Rect::SetAnchoredPosition(Vec2 value) {
  NoticeMove();
  if (hasHome) shift += value - anchored;
  anchored = value;
  WritePlace();
}

void Rect::SetAnchors(Vec2 low, Vec2 high) {
  NoticeMove();
  anchorLow = low;
  anchorHigh = high;
  WritePlace();
}

bool Rect::IsArranged() const {
  const LayoutItem* item = Get<LayoutItem>();
  return Object().Parent() && Object().Parent()->Get<Arranger>() && !(item && item->isLeftOut);
}

Vec2 Rect::Shift() const {
  NoticeMove();
  return IsArranged() ? shift : anchored;
}

void Rect::SetShift(Vec2 value) {
  if (!IsArranged()) return SetAnchoredPosition(value);
  NoticeMove();
  anchored += value - shift;
  shift = value;
  WritePlace();
}

void Rect::PutHome(int axis, float low) {
  NoticeMove();
  const float place = low - Low()[axis] - AnchorPoint()[axis] + shift[axis];
  if (hasHome && place == anchored[axis]) return;
  hasHome = true;
  anchored[axis] = place;
  WritePlace();
}

void Rect::LeaveHome() {
  hasHome = false;
  shift = Vec2(0);
}

// A rect that keeps its place keeps its size, too, also between anchors that stretch.
void Rect::OnNewParent(bool keptPlace) {
  LeaveHome();
  if (keptPlace) {
    written = Vec2(NAN);  // forces an update even if the numbers are the same
    const Rect* parent = ParentOf(Object());
    const Vec2 before = size;
    const bool hadSize = isLaidOut;
    if (parent) LayoutFirst(*parent);
    if (hadSize) SetSize(before);
  }
  NoticeMove();
  WritePlace();
}

void Rect::SetWidth(float width) {
  const Rect* parent = ParentOf(Object());
  sizeDelta.x = width - (parent ? parent->size.x * (anchorHigh.x - anchorLow.x) : 0);
  size.x = width;
}
void Rect::SetHeight(float height) {
  const Rect* parent = ParentOf(Object());
  sizeDelta.y = height - (parent ? parent->size.y * (anchorHigh.y - anchorLow.y) : 0);
  size.y = height;
}

bool Rect::Place() {
  const Rect* parent = ParentOf(Object());
  const Vec2 before = size;
  isLaidOut = true;
  if (parent) {
    NoticeMove();
    size = parent->size * (anchorHigh - anchorLow) + sizeDelta;
    WritePlace();
  } else {
    size = sizeDelta;
  }
  return size != before;
}

void Rect::TellChanges() {
  if (size == told) return;
  const bool isFirst = told.x < 0;
  told = size;
  if (!isFirst) onSizeChanged.RaiseSafely("size changed");
}

Rect::Corners Rect::WorldCorners() const {
  const Vec2 low = Low(), high = High();
  const SceneObject& object = Object();
  return {{object.ToWorld(Vec3(low, 0)), object.ToWorld({high.x, low.y, 0}), object.ToWorld(Vec3(high, 0)),
           object.ToWorld({low.x, high.y, 0})}};
}

Rect::Area Rect::SeenArea() const {
  const SceneObject& object = Object();
  const Vec2 origin = Vec2(object.Position());
  return {origin, Vec2(object.ToWorld({1, 0, 0})) - origin, Vec2(object.ToWorld({0, 1, 0})) - origin, Low(), High()};
}

Vec2 Rect::Area::Inside(Vec2 worldPoint) const {
  const float area = x.x * y.y - x.y * y.x;
  if (area == 0) return Vec2(INFINITY);  // nothing to be seen, so nowhere inside
  const Vec2 way = worldPoint - origin;
  return Vec2(way.x * y.y - way.y * y.x, x.x * way.y - x.y * way.x) / area;
}

bool Rect::Area::Contains(Vec2 worldPoint, float margin) const {
  const Vec2 point = Inside(worldPoint);
  const Vec2 room = margin / glm::max(Vec2(glm::length(x), glm::length(y)), Vec2(1e-6f));
  return point.x >= low.x - room.x && point.x <= high.x + room.x && point.y >= low.y - room.y &&
         point.y <= high.y + room.y;
}

void Rect::PutAt(Vec2 low) { SetAnchoredPosition(low - Low() - AnchorPoint()); }

Rect::Box Rect::BoxIn(const Rect& space) const {
  if (!Object().IsActiveInTree()) return {};
  Box box;
  for (const Vec3& corner : WorldCorners().points) {
    const Vec2 point = Vec2(space.Object().ToLocal(corner));
    box.low = box.isEmpty ? point : glm::min(box.low, point);
    box.high = box.isEmpty ? point : glm::max(box.high, point);
    box.isEmpty = false;
  }
  return box;
}

}  // namespace engine
