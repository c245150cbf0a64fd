#pragma once
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/ui/Canvas.h"

// The game's own assets and an empty canvas to put templates on.
class KitGame : public TestGame {
 protected:
  KitGame() {
    canvas->Add<engine::Rect>();
    canvas->Add<engine::Canvas>();
  }
  template <class T>
  T* Make(const char* file) {
    return engine::Assets::Load<engine::Template>(file)->Make<T>(canvas);
  }
  engine::SceneObject* canvas = engine::SceneObject::Make("canvas");
};
