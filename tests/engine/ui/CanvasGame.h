#pragma once
#include "TestGame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

// An empty canvas, a unit a pixel, and boxes to put on it.
class CanvasGame : public TestGame {
 protected:
  CanvasGame() { canvas = MakeCanvas(0); }
  static engine::SceneObject* MakeCanvas(int order) {
    engine::SceneObject* object = engine::SceneObject::Make("canvas");
    object->Add<engine::Rect>();
    object->Add<engine::Canvas>()->order = order;
    return object;
  }
  static engine::Rect* Box(engine::SceneObject* parent, engine::Vec2 at, engine::Vec2 size) {
    engine::Rect* rect = engine::SceneObject::Make("box", parent)->Add<engine::Rect>();
    rect->sizeDelta = size;
    rect->SetAnchoredPosition(at);
    rect->Object().Add<engine::Image>();
    return rect;
  }
  static engine::Vec2 PlaceOf(const engine::Rect* rect) { return engine::Vec2(rect->Object().Position()); }
  engine::SceneObject* canvas;
};
