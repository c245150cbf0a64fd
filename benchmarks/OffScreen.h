#pragma once
#include <epoxy/gl.h>

#include <cstdio>
#include <cstdlib>
#include <string>

#include "engine/App.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Window.h"
#include "engine/text/Font.h"

// While one lives, the game is drawn without a window.
class OffScreen {
 public:
  OffScreen(int width, int height) : width(width), height(height) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Window::Open("bench", width, height);
  }
  // `size`, such as "540x960"; the usual one when it is empty.
  OffScreen(const std::string& size, engine::IVec2 usual) : OffScreen(Parsed(size, usual)) {}
  ~OffScreen() {
    engine::Batch::Close();
    engine::Sprites::DropTextures();
    engine::Font::DropTextures();
    engine::Window::Close();
  }
  void Play(int frames) {
    for (int i = 0; i < frames; i++) {
      engine::App::Step(1.0 / 60);
      engine::Window::Present();
    }
  }
  // As after many screens: those that were there before are on the graphics card no more.
  void ShowAllPictures() {
    const engine::Json index = engine::Json::Parse(engine::Files::Read(GAME_PICTURES "/index.json").value());
    for (const auto& [name, entry] : index.Find("pictures")->AsObject()) {
      engine::Batch::Add(*engine::Sprites::Find(name)->texture, {}, engine::Color());
    }
    engine::Batch::Flush();
    engine::Window::Present();
  }
  // Megabytes of what a graphics card holds: textures, and of the window what is seen, what is drawn and its depths.
  double Memory() const {
    double bytes = 3.0 * 4 * width * height;
    for (GLuint name = 1; name < 1000; name++) {
      if (!glIsTexture(name)) continue;
      for (const GLenum kind : {GL_TEXTURE_2D, GL_TEXTURE_2D_ARRAY}) {
        glBindTexture(kind, name);
        if (glGetError() != GL_NO_ERROR) continue;
        for (GLint level = 0, part[4]; level < 16; level++) {
          constexpr GLenum kParts[] = {GL_TEXTURE_WIDTH, GL_TEXTURE_HEIGHT, GL_TEXTURE_DEPTH, GL_TEXTURE_GREEN_SIZE};
          for (int i = 0; i < 4; i++) glGetTexLevelParameteriv(kind, level, kParts[i], &part[i]);
          bytes += 1.0 * part[0] * part[1] * part[2] * (part[3] > 0 ? 4 : 1);
        }
      }
    }
    return bytes / (1024 * 1024);
  }

  OffScreen(const OffScreen&) = delete;
  OffScreen& operator=(const OffScreen&) = delete;

 private:
  explicit OffScreen(engine::IVec2 size) : OffScreen(size.x, size.y) {}
  static engine::IVec2 Parsed(const std::string& size, engine::IVec2 usual) {
    std::sscanf(size.c_str(), "%dx%d", &usual.x, &usual.y);
    return usual;
  }

  int width, height;
};
