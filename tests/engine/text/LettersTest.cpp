#include <glm/gtc/matrix_transform.hpp>

#include "DrawnGame.h"
#include "Golden.h"
#include "engine/draw/Batch.h"
#include "engine/text/TextLayout.h"
#include "engine/world/Screen.h"

using namespace engine;

class LettersTest : public DrawnGame {};

// Letters large enough to see all effects, accents and icons.
TEST_F(LettersTest, LookAsBefore) {
  struct Row {
    const char* text;
    TextLook look;
    TextLayout::Ink ink;
    int visible = 99;
  };
  const Color white, red{1, 0, 0, 1}, blue{0, 0, 1, 1}, faint{1, 1, 1, 0.5f};
  const Row rows[] = {
      {"HEH", {.outlineWidth = 0, .shadow = 0, .top = red, .bottom = blue}, {white, white}},
      {"HEH", {.outline = blue, .outlineWidth = 0.2f, .shadow = 0}, {white, white}},
      {"HEH", {.outline = red, .outlineWidth = 0, .shadow = 0.1f}, {white, white}},
      {"HEH", {.outline = blue, .shadow = 0.05f, .top = red, .bottom = red, .upperEdge = 1}, {white, white}},
      {"HEH", {.outline = red, .top = blue}, {faint, faint}},
      {"H<color=red>E</color><sprite name=emoji/coin>", {}, {white, white, 0.8f}},
      {"H<size=50%>E</size><sprite name=emoji/coin>", {.top = red}, {blue, faint, 0, 0.7f}, 2},
      {"ỂẠǦ", {.outlineWidth = 0.1f}, {white, white}},
      {"汉E\u0301y\u0323", {.shadow = 0}, {white, white}},
  };
  Step();
  const Vec2 screen = Screen::Size();
  Batch::Begin(glm::ortho(0.0f, screen.x, 0.0f, screen.y));
  const float height = screen.y / std::size(rows);
  for (size_t i = 0; i < std::size(rows); i++) {
    const Row& row = rows[i];
    const TextStyle style{.size = height * 0.8f, .look = row.look};
    const TextLayout layout(row.text, style, {screen.x, height});
    const float low = height * static_cast<float>(i);
    layout.Draw([low](Vec2 place) { return Vec3(place.x, place.y + low, 0); }, row.ink, row.visible);
  }
  Batch::Flush();
  Golden{.cell = 6, .allowed = 8, .different = 2}.Expect("letters");
}
