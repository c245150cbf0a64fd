#include "DrawnGame.h"

#include <cstdlib>

#include "engine/core/Scene.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Window.h"
#include "engine/text/Font.h"

using namespace engine;

DrawnGame::DrawnGame() {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  Sprites::DropTextures();
  Font::DropTextures();
  Font::SetLanguage("");  // an earlier test may have played in Japanese
  Window::Open("drawn", kWidth, kHeight);
}

DrawnGame::~DrawnGame() {
  Scene::UnloadAll();
  Batch::Close();
  Sprites::DropTextures();
  Font::DropTextures();
  Window::Close();
}
