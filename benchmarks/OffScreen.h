#pragma once
#include <cstdlib>

#include "engine/draw/Batch.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Window.h"
#include "engine/text/Font.h"

// While one lives, the game is drawn, though nobody sees it.
class OffScreen {
 public:
  OffScreen(int width, int height) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Window::Open("bench", width, height);
  }
  ~OffScreen() {
    engine::Batch::Close();
    engine::Sprites::DropTextures();
    engine::Font::DropTextures();
    engine::Window::Close();
  }
  OffScreen(const OffScreen&) = delete;
  OffScreen& operator=(const OffScreen&) = delete;
};
