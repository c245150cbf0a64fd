#pragma once
#include <functional>
#include <string_view>

#include "engine/core/Math.h"

namespace engine {

// The graphics card's room for pictures: a few pages, however many pictures there are. One comes when it is drawn, into
// the next free place. When all pages are full, the one that was not needed for longest is emptied, and what is drawn
// of it later comes anew.
class PicturePages {
 public:
  struct Place {
    int page = 0;
    uint32_t filling = 0;  // the page's, when the picture came; 0: nowhere
    Vec2 low{0}, size{0};  // as parts of the page
  };
  // Whether the picture is still on its page. If so, it stays until Release.
  static bool Holds(const Place& place);
  // Brings a picture of that size, as tools/atlas drew it. Nowhere when all pages are needed until Release.
  static Place Bring(const std::function<std::string_view()>& pixels, IVec2 size);
  static void Release();  // call it when all that was gathered is drawn

  static uint32_t Handle();
};

}  // namespace engine
