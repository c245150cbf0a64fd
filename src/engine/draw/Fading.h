#pragma once
#include <utility>

#include "engine/draw/Batch.h"

namespace engine {

// What is drawn while one lives is faded as one picture: nothing shines through what covers it. Such pictures lie side
// by side on a few pages, so that many of them cost hardly more draw calls than one. Not to be used within
// `Batch::Keeping`: the next frame has other pages.
class Fading {
 public:
  explicit Fading(float alpha) : alpha(alpha) {
    if (alpha < 1) Begin();
  }
  ~Fading() {
    if (alpha < 1) End();
  }
  Fading(const Fading&) = delete;
  Fading& operator=(const Fading&) = delete;

 private:
  friend class Batch;
  struct Page;
  struct State;

  void Begin();
  void End();
  static std::pair<Vec2, Vec2> ToPixels(Batch::Aside& drawn, Vec2 size);
  static Page& PageFor(int width, int height);
  static bool IsWaiting();  // whether pages must be drawn before what shows them
  static void DrawPages();
  static void FreePages();  // call it when all that was drawn has reached the screen
  static void Close();

  float alpha;
  Batch::Aside* outer = nullptr;
  static State state;
};

}  // namespace engine
