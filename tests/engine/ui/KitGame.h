#pragma once
#include "TestGame.h"
#include "engine/content/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Style.h"

// The game's own assets and an empty canvas to put templates on.
class KitGame : public TestGame {
 protected:
  KitGame() {
    engine::Assets::SetFolder(GAME_FOLDER "/assets");
    engine::Style::Use("kit/style");
    canvas->Add<engine::Rect>();
    canvas->Add<engine::Canvas>();
  }
  template <class T>
  T* Make(const char* file) {
    return engine::Assets::Load<engine::Template>(file)->Make<T>(canvas);
  }
  engine::SceneObject* canvas = engine::SceneObject::Make("canvas");
};
