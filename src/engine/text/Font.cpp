#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ft.h>

#include <map>
#include <string>

#include "engine/core/Error.h"

namespace engine {
namespace {

constexpr int kSize = 56;    // pixels at which glyphs are drawn
constexpr int kSpread = 20;  // pixels on each side in which distances are known
constexpr int kPage = 2048;

struct Face {
  FT_Face face;
  hb_font_t* shaper;
  std::map<uint32_t, Glyph> glyphs;
};

struct Fonts {
  FT_Library library = nullptr;
  std::vector<Face> faces;
  std::shared_ptr<Texture> page;
  int x = 0, y = 0, row = 0;  // the free place on the page
};

const std::string kLilita = std::string(GAME_FOLDER) + "/art/node_modules/@fontsource/lilita-one/files/lilita-one-";
const std::string kFiles[] = {kLilita + "latin-400-normal.woff", kLilita + "latin-ext-400-normal.woff",
                              "/usr/share/fonts-droid-fallback/truetype/DroidSansFallback.ttf"};

Fonts& All() {
  static auto* all = new Fonts;
  Fonts& fonts = *all;
  if (fonts.library) return fonts;
  FT_Init_FreeType(&fonts.library);
  for (const char* module : {"sdf", "bsdf"}) {
    FT_Int spread = kSpread;
    FT_Property_Set(fonts.library, module, "spread", &spread);
  }
  for (const std::string& file : kFiles) {
    FT_Face face;
    if (FT_New_Face(fonts.library, file.c_str(), 0, &face) != 0) throw Error("the font " + file + " can't be read");
    FT_Set_Pixel_Sizes(face, 0, kSize);
    fonts.faces.push_back({face, hb_ft_font_create_referenced(face), {}});
    hb_ft_font_set_load_flags(fonts.faces.back().shaper, FT_LOAD_NO_HINTING);
  }
  return fonts;
}

// A free place on the last page, or on a new one.
Vec2 TakePlace(Fonts& fonts, int width, int height) {
  if (fonts.x + width > kPage) {
    fonts.x = 0;
    fonts.y += fonts.row;
    fonts.row = 0;
  }
  if (!fonts.page || fonts.y + height > kPage) {
    fonts.page = std::make_shared<Texture>(kPage, kPage, Texture::Kind::Distance);
    fonts.x = fonts.y = fonts.row = 0;
  }
  const Vec2 place(fonts.x, fonts.y);
  fonts.x += width + 1;
  fonts.row = std::max(fonts.row, height + 1);
  return place;
}

const Glyph& GlyphOf(Face& face, uint32_t index) {
  const auto [place, isNew] = face.glyphs.try_emplace(index);
  Glyph& glyph = place->second;
  if (!isNew) return glyph;
  FT_GlyphSlot slot = face.face->glyph;
  // From the finished shape: where contours overlap, distances to each of them would draw lines inside.
  if (FT_Load_Glyph(face.face, index, FT_LOAD_NO_HINTING) != 0 || slot->outline.n_points == 0 ||
      FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0 || FT_Render_Glyph(slot, FT_RENDER_MODE_SDF) != 0) {
    return glyph;
  }
  Fonts& fonts = All();
  const int width = static_cast<int>(slot->bitmap.width), height = static_cast<int>(slot->bitmap.rows);
  const Vec2 at = TakePlace(fonts, width, height), size(width, height);
  fonts.page->Update(static_cast<int>(at.x), static_cast<int>(at.y), width, height, slot->bitmap.buffer);
  glyph.texture = fonts.page;
  glyph.uvLow = at / static_cast<float>(kPage);
  glyph.uvHigh = (at + size) / static_cast<float>(kPage);
  glyph.low = Vec2(slot->bitmap_left, slot->bitmap_top - height) / static_cast<float>(kSize);
  glyph.high = glyph.low + size / static_cast<float>(kSize);
  return glyph;
}

uint32_t NextCharacter(std::string_view text, size_t& place) {
  const auto first = static_cast<uint8_t>(text[place++]);
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
  uint32_t character = more == 0 ? first : first & (0x3F >> more);
  for (int i = 0; i < more && place < text.size(); i++) character = character << 6 | (text[place++] & 0x3F);
  return character;
}

size_t FaceFor(const std::vector<Face>& faces, uint32_t character) {
  for (size_t i = 0; i < faces.size(); i++) {
    if (FT_Get_Char_Index(faces[i].face, character)) return i;
  }
  return 0;
}

}  // namespace

std::vector<Font::Placed> Font::Shape(std::string_view text) {
  static hb_buffer_t* buffer = hb_buffer_create();
  std::vector<Face>& faces = All().faces;
  std::vector<Placed> line;
  Vec2 pen(0);
  for (size_t start = 0; start < text.size();) {
    // As many characters as one font has.
    size_t end = start;
    const size_t face = FaceFor(faces, NextCharacter(text, end));
    for (size_t next = end; next < text.size(); end = next) {
      if (FaceFor(faces, NextCharacter(text, next)) != face) break;
    }
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(start),
                       static_cast<int>(end - start));
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(faces[face].shaper, buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    for (unsigned i = 0; i < count; i++) {
      const float unit = 1.0f / (64 * kSize), advance = static_cast<float>(places[i].x_advance) * unit;
      const Vec2 offset = Vec2(places[i].x_offset, places[i].y_offset) * unit;
      line.push_back(
          {&GlyphOf(faces[face], infos[i].codepoint), pen + offset, advance, static_cast<int>(infos[i].cluster)});
      pen.x += advance;
    }
    start = end;
  }
  return line;
}

void Font::DropTextures() {
  Fonts& fonts = All();
  for (Face& face : fonts.faces) face.glyphs.clear();
  fonts.page = nullptr;
}

}  // namespace engine
