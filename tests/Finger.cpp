#include "Finger.h"

#include "engine/core/Error.h"
#include "engine/core/SceneObject.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"

using engine::Button;
using engine::Canvas;
using engine::Pointer;
using engine::SceneObject;
using engine::Vec2;

namespace {

Vec2 MiddleOf(const Button& button) {
  const engine::Rect::Corners corners = button.Get<engine::Rect>()->WorldCorners();
  return Vec2(corners.points[0] + corners.points[2]) * 0.5f;
}

std::vector<Button*> AllButtons() {
  std::vector<Button*> buttons;
  for (const Canvas* canvas : Canvas::All()) {
    if (canvas->space == engine::CanvasSpace::World) continue;
    for (Button* each : canvas->Object().GetAllInChildren<Button>()) buttons.push_back(each);
  }
  return buttons;
}

bool IsInside(const Button& button, std::string_view name) {
  for (const SceneObject* each = &button.Object(); each; each = each->Parent()) {
    if (each->Name() == name) return true;
  }
  return false;
}

}  // namespace

bool Finger::CanTap(const Button& button) {
  if (!button.IsActiveAndEnabled() || !button.IsUsable()) return false;
  const Vec2 place = MiddleOf(button), size = engine::Screen::Size();
  if (place.x < 0 || place.y < 0 || place.x > size.x || place.y > size.y) return false;
  const engine::Graphic* hit = Canvas::GraphicAt(place);
  return hit && hit->Object().GetInParents<engine::TouchHandler>() == &button;
}

void Finger::Tap(const Button& button, int64_t finger) {
  const Vec2 place = MiddleOf(button);
  Pointer::Feed({Pointer::Change::Press, finger, place});
  Pointer::Feed({Pointer::Change::Release, finger, place});
}

Button* Finger::Find(std::string_view name) {
  Button* inside = nullptr;
  for (Button* each : AllButtons()) {
    if (!IsInside(*each, name) || !CanTap(*each)) continue;
    if (each->Object().Name() == name) return each;  // a popup may have an object of the same name
    if (!inside) inside = each;
  }
  return inside;
}

std::vector<Button*> Finger::FindAll() {
  std::vector<Button*> buttons = AllButtons();
  std::erase_if(buttons, [](const Button* each) { return !CanTap(*each); });
  return buttons;
}

void Finger::Tap(std::string_view name) {
  if (const Button* button = Find(name)) return Tap(*button);
  std::string others;
  for (const Button* each : FindAll()) others += " '" + each->Object().Name() + "'";
  throw engine::Error("no finger reaches '" + std::string(name) + "', only" + (others.empty() ? " nothing" : others));
}
