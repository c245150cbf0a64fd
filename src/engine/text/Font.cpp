#include "engine/text/Font.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_MODULE_H
#include <hb-ft.h>

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "engine/core/Error.h"
#include "engine/text/Distances.h"

namespace engine {
namespace {

constexpr int kPage = Texture::kPage;

// A script with thousands of letters is drawn smaller, and a font that is thinner than the game's own gets bolder.
struct Source {
  std::string file;
  int index, pixels;
  float bold;
};
const std::string kLilita = std::string(GAME_FOLDER) + "/art/node_modules/@fontsource/lilita-one/files/lilita-one-";
const Source kSources[] = {{kLilita + "latin-400-normal.woff", 0, 96, 0},
                           {kLilita + "latin-ext-400-normal.woff", 0, 96, 0},
                           {"/usr/share/fonts/opentype/noto/NotoSansCJK-Bold.ttc", 2, 72, 0.012f}};

// The fonts in Noto's file, by the language that they are for.
constexpr std::pair<std::string_view, int> kIdeographs[] = {{"ja", 0}, {"ko", 1}, {"zh", 2}, {"zh-Hant", 3}};

struct Face {
  const Source* source;
  int index;
  FT_Face face;
  hb_font_t* shaper;
  std::map<uint32_t, Glyph> glyphs;
};

struct Page {
  std::shared_ptr<Texture> texture;
  std::shared_ptr<std::string> pixels;
  int x = 0, y = 0, row = 0;  // where the next letter goes
};

struct Fonts {
  FT_Library library = nullptr;
  std::vector<Face> faces;
  Page page;
};

Face OpenFace(FT_Library library, const Source& source, int index) {
  FT_Face face;
  if (FT_New_Face(library, source.file.c_str(), index, &face) != 0) {
    throw Error("the font " + source.file + " can't be read");
  }
  FT_Set_Pixel_Sizes(face, 0, static_cast<FT_UInt>(source.pixels));
  hb_font_t* shaper = hb_ft_font_create_referenced(face);
  hb_ft_font_set_load_flags(shaper, FT_LOAD_NO_HINTING);
  return {&source, index, face, shaper, {}};
}

Fonts& All() {
  static auto* all = new Fonts;
  Fonts& fonts = *all;
  if (fonts.library) return fonts;
  FT_Init_FreeType(&fonts.library);
  for (const Source& source : kSources) {
    fonts.faces.push_back(OpenFace(fonts.library, source, source.index));
  }
  return fonts;
}

// Finds a free place on the last page, or begins a new page.
IVec2 TakePlace(Page& page, int width, int height) {
  if (page.x + width > kPage) {
    page.x = 0;
    page.y += page.row;
    page.row = 0;
  }
  if (!page.texture || page.y + height > kPage) {
    const auto pixels = std::make_shared<std::string>(static_cast<size_t>(kPage) * kPage, '\0');
    page = {std::make_shared<Texture>(
                kPage, kPage, [pixels] { return std::string_view(*pixels); }, Texture::Kind::Distance),
            pixels};
  }
  const IVec2 place(page.x, page.y);
  page.x += width;
  page.row = std::max(page.row, height);
  return place;
}

const Glyph& GlyphOf(Face& face, uint32_t index) {
  const auto [place, isNew] = face.glyphs.try_emplace(index);
  Glyph& glyph = place->second;
  if (!isNew) return glyph;
  glyph.bold = face.source->bold;
  glyph.pixels = static_cast<float>(face.source->pixels);
  FT_GlyphSlot slot = face.face->glyph;
  if (FT_Load_Glyph(face.face, index, FT_LOAD_NO_HINTING) != 0 || slot->outline.n_points == 0 ||
      FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL) != 0) {
    return glyph;
  }
  const Distances drawn(slot->bitmap.buffer, static_cast<int>(slot->bitmap.width), static_cast<int>(slot->bitmap.rows),
                        slot->bitmap.pitch);
  Page& page = All().page;
  const IVec2 at = TakePlace(page, drawn.width, drawn.height);
  for (int y = 0; y < drawn.height; y++) {
    std::copy_n(drawn.values.begin() + y * drawn.width, drawn.width, page.pixels->begin() + (at.y + y) * kPage + at.x);
  }
  page.texture->Update(at.x, at.y, drawn.width, drawn.height, drawn.values.data());
  const Vec2 size(drawn.width, drawn.height);
  glyph.texture = page.texture;
  glyph.uvLow = Vec2(at) / static_cast<float>(kPage);
  glyph.uvHigh = (Vec2(at) + size) / static_cast<float>(kPage);
  glyph.low =
      Vec2(slot->bitmap_left - Texture::kReach, slot->bitmap_top + Texture::kReach - drawn.height) / glyph.pixels;
  glyph.high = glyph.low + size / glyph.pixels;
  return glyph;
}

bool IsAccent(char32_t character) {
  return character >= 0x300 && hb_unicode_combining_class(hb_unicode_funcs_get_default(), character) != 0;
}

// Accents that are written as characters of their own belong to the letter before. `place` moves on to the next one.
char32_t NextLetter(std::string_view text, size_t& place) {
  char32_t letter = NextCharacter(text, place);
  for (size_t next = place; next < text.size(); place = next) {
    const char32_t accent = NextCharacter(text, next);
    if (!IsAccent(accent)) break;
    hb_codepoint_t whole;
    if (hb_unicode_compose(hb_unicode_funcs_get_default(), letter, accent, &whole)) letter = whole;
  }
  return letter;
}

// The first font that has the character; null when none has.
Face* FindFace(std::vector<Face>& faces, char32_t character) {
  if (character < ' ') return &faces[0];  // control characters such as tabs have no width
  for (Face& face : faces) {
    if (FT_Get_Char_Index(face.face, character)) return &face;
  }
  return nullptr;
}

// Accents as signs of their own, which the game's font has. Where it lacks one, the next best follows.
constexpr std::pair<char32_t, char32_t> kAccentSigns[] = {
    {0x300, '`'},  {0x301, U'´'}, {0x302, U'ˆ'}, {0x303, U'˜'}, {0x304, U'¯'}, {0x306, U'˘'},
    {0x306, U'ˇ'}, {0x307, '.'},  {0x308, U'¨'}, {0x30A, U'˚'}, {0x30B, U'˝'}, {0x30B, U'¨'},
    {0x30C, U'ˇ'}, {0x327, U'¸'}, {0x328, U'˛'}, {0x328, U'¸'},
};

// A letter that is missing in all fonts, put together from its base letter and its accent.
struct Pieces {
  Face *letterFace = nullptr, *accentFace = nullptr;
  hb_codepoint_t letter = 0, accent = 0;
  bool isBelow = false;

  Pieces(std::vector<Face>& faces, char32_t whole) {
    if (!hb_unicode_decompose(hb_unicode_funcs_get_default(), whole, &letter, &accent)) return;
    letterFace = FindFace(faces, letter);
    isBelow = hb_unicode_combining_class(hb_unicode_funcs_get_default(), accent) < HB_UNICODE_COMBINING_CLASS_ABOVE;
    for (const auto& [combining, sign] : kAccentSigns) {
      if (accent == combining && FindFace(faces, sign)) accent = sign;
    }
    accentFace = FindFace(faces, accent);
  }
  bool AreThere() const { return letterFace && accentFace; }

  void AddTo(std::vector<Font::Placed>& line, int byte) const {
    constexpr float kAbove = 0.03f;
    const FT_UInt index = FT_Get_Char_Index(letterFace->face, letter);
    const Glyph& below = GlyphOf(*letterFace, index);
    const Glyph& above = GlyphOf(*accentFace, FT_Get_Char_Index(accentFace->face, accent));
    const float advance =
        static_cast<float>(hb_font_get_glyph_h_advance(letterFace->shaper, index)) / 64 / below.pixels;
    const float top = below.high.y - Texture::kReach / below.pixels;
    const float foot = above.low.y + (Texture::kReach + Texture::kShadow) / above.pixels;
    const float aside = (below.low.x + below.high.x - above.low.x - above.high.x) / 2;
    line.push_back({&below, Vec2(0), advance, byte});
    line.push_back({&above, Vec2(aside - advance, isBelow ? 0 : top + kAbove - foot), 0, byte});
  }
};

}  // namespace

char32_t NextCharacter(std::string_view text, size_t& place) {
  const auto first = static_cast<uint8_t>(text[place++]);
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : first >= 0xC0 ? 1 : 0;
  char32_t character = more == 0 ? first : first & (0x3F >> more);
  for (int i = 0; i < more && place < text.size(); i++) character = character << 6 | (text[place++] & 0x3F);
  return character;
}

std::string Font::Lacking(std::string_view text) {
  std::vector<Face>& faces = All().faces;
  std::string letters;
  for (size_t start = 0, end = 0; start < text.size(); start = end) {
    const char32_t letter = NextLetter(text, end);
    if (!FindFace(faces, letter) && !Pieces(faces, letter).AreThere()) letters += text.substr(start, end - start);
  }
  return letters;
}

std::vector<Font::Placed> Font::Shape(std::string_view text) {
  static hb_buffer_t* buffer = hb_buffer_create();
  std::vector<Face>& faces = All().faces;
  std::vector<Placed> line;
  for (size_t start = 0; start < text.size();) {
    size_t end = start;
    const char32_t letter = NextLetter(text, end);
    Face* face = FindFace(faces, letter);
    if (!face) {
      if (const Pieces pieces(faces, letter); pieces.AreThere()) {
        pieces.AddTo(line, static_cast<int>(start));
        start = end;
        continue;
      }
      face = &faces.back();  // the last font draws a box for an unknown letter
    }
    // The piece ends where another font is needed.
    for (size_t next = end; next < text.size(); end = next) {
      if (FindFace(faces, NextLetter(text, next)) != face) break;
    }
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), static_cast<unsigned>(start),
                       static_cast<int>(end - start));
    hb_buffer_guess_segment_properties(buffer);
    hb_shape(face->shaper, buffer, nullptr, 0);
    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    for (unsigned i = 0; i < count; i++) {
      const float unit = 1.0f / static_cast<float>(64 * face->source->pixels);
      const float advance = static_cast<float>(places[i].x_advance) * unit;
      const Vec2 shift = Vec2(places[i].x_offset, places[i].y_offset) * unit;
      line.push_back({&GlyphOf(*face, infos[i].codepoint), shift, advance, static_cast<int>(infos[i].cluster)});
    }
    start = end;
  }
  return line;
}

void Font::SetLanguage(std::string_view language) {
  Face& face = All().faces.back();
  int index = face.source->index;
  for (const auto& [name, each] : kIdeographs) {
    if (name == language) index = each;
  }
  if (face.index == index) return;
  const Face before = std::exchange(face, OpenFace(All().library, *face.source, index));
  hb_font_destroy(before.shaper);
  FT_Done_Face(before.face);
}

void Font::DropTextures() {
  Fonts& fonts = All();
  for (Face& face : fonts.faces) face.glyphs.clear();
  fonts.page = {};
}

}  // namespace engine
