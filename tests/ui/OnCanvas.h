#pragma once
#include "engine/content/Template.h"
#include "engine/ui/Canvas.h"
#include "player/PlayerTest.h"
#include "ui/CustomCanvasScaler.h"

// Parts of the menu's screens on a canvas of 1080 x 1920 units, for a fresh player.
class OnCanvas : public PlayerTest {
 protected:
  OnCanvas() {
    canvas->Add<engine::Rect>();
    canvas->Add<engine::Canvas>();
    canvas->Add<CustomCanvasScaler>();
    PlayerStart::MakeServices();
  }
  template <class T>
  T* Make(const char* path, engine::SceneObject* parent = nullptr) {
    return engine::Assets::Load<engine::Template>(path)->Make<T>(parent ? parent : canvas);
  }
  engine::SceneObject* canvas = engine::SceneObject::Make("canvas");
};
