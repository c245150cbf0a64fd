#include "engine/text/TextLayout.h"

#include <charconv>

#include "engine/core/Static.h"
#include "engine/core/Tweens.h"
#include "engine/data/Json.h"
#include "engine/data/Numbers.h"
#include "engine/data/Text.h"
#include "engine/draw/Sprite.h"

namespace engine {
namespace {

struct Shared {
  Map<std::string, TextLook> looks;
  List<std::string> icons;
};
Static<Shared> shared;

// How a stretch of the text is written.
struct Hand {
  Color color;
  TextLook look;
  float scale = 1;  // of the whole text's size
  int link = -1;
};

struct Run {
  std::string_view text;  // of one hand, without a line break; empty for an icon or a break
  Hand hand;
  int icon = -1;
  bool isBreak = false;
};

constexpr std::pair<const char*, uint32_t> kColors[] = {
    {"red", 0xFF0000FF},   {"green", 0x00FF00FF},  {"blue", 0x0000FFFF},   {"white", 0xFFFFFFFF},
    {"black", 0x000000FF}, {"yellow", 0xFFEB04FF}, {"orange", 0xFF8000FF}, {"purple", 0xA020F0FF},
};

std::string_view Unquoted(std::string_view value) {
  value = Trim(value);
  if (value.size() >= 2 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front()) {
    value = value.substr(1, value.size() - 2);
  }
  return value;
}

void ReadColor(std::string_view value, Color& color) {
  for (const auto& [name, bits] : kColors) {
    if (!EqualsIgnoringCase(value, name)) continue;
    const auto part = [bits = bits](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
    color = {part(24), part(16), part(8), color.a};
    return;
  }
  try {
    ReadJson(Json(std::string(value)), color);
  } catch (const JsonError&) {  // without effect
  }
}

float ReadNumber(std::string_view value, float fallback) {
  float number = fallback;
  std::from_chars(value.data(), value.data() + value.size(), number);
  return number;
}

// Splits a text at its tags and line breaks.
class TagReader {
 public:
  TagReader(const TextStyle& style, std::vector<std::string>& links) : baseSize(style.size), links(links) {
    hands.push_back({"", {style.color, style.look}});
  }

  std::vector<Run> Read(std::string_view text) {
    size_t start = 0;
    for (size_t i = 0; i < text.size();) {
      if (text[i] == '\n') {
        Add(text.substr(start, i - start));
        runs.push_back({{}, hands.back().hand, -1, true});
        start = ++i;
        continue;
      }
      const size_t end = text[i] == '<' ? text.find('>', i) : std::string_view::npos;
      const std::string_view tag = end == std::string_view::npos ? "" : text.substr(i + 1, end - i - 1);
      if (!IsTag(tag)) {
        i++;
        continue;
      }
      Add(text.substr(start, i - start));
      Apply(tag);
      start = i = end + 1;
    }
    Add(text.substr(start));
    return std::move(runs);
  }

 private:
  struct Open {
    std::string_view name;
    Hand hand;
  };

  // "a < b > c" is text, "<anything>" a tag.
  static bool IsTag(std::string_view tag) {
    const char first = tag.empty() ? ' ' : tag[0] == '/' && tag.size() > 1 ? tag[1] : tag[0];
    return ((first | 32) >= 'a' && (first | 32) <= 'z') && tag.find('<') == std::string_view::npos;
  }

  void Add(std::string_view text) {
    if (!text.empty()) runs.push_back({text, hands.back().hand});
  }

  void Apply(std::string_view tag) {
    if (tag[0] == '/') {
      for (size_t i = hands.size(); i-- > 1;) {
        if (!EqualsIgnoringCase(hands[i].name, tag.substr(1))) continue;
        hands.resize(i);  // with what was left open inside
        return;
      }
      return;
    }
    const size_t split = tag.find_first_of("= ");
    const std::string_view name = tag.substr(0, split);
    const std::string_view value = split == std::string_view::npos ? "" : Unquoted(tag.substr(split + 1));
    Hand hand = hands.back().hand;
    if (EqualsIgnoringCase(name, "sprite")) {
      const size_t equals = value.find('=');
      const std::string_view icon = equals == std::string_view::npos ? value : Unquoted(value.substr(equals + 1));
      const int named = shared->icons.IndexOf(std::string(icon));
      runs.push_back({{}, hand, named >= 0 ? named : ToInt(ReadNumber(icon, 0))});
      return;
    }
    if (EqualsIgnoringCase(name, "br")) {
      runs.push_back({{}, hand, -1, true});
      return;
    }
    if (EqualsIgnoringCase(name, "color")) {
      ReadColor(value, hand.color);
    } else if (EqualsIgnoringCase(name, "size")) {
      const float number = ReadNumber(value, baseSize);
      hand.scale = value.ends_with('%') ? number / 100 : number / baseSize;
    } else if (EqualsIgnoringCase(name, "material")) {
      hand.look = TextLook::Named(std::string(value));
    } else if (EqualsIgnoringCase(name, "link")) {
      hand.link = static_cast<int>(links.size());
      links.emplace_back(value);
    }
    hands.push_back({name, hand});
  }

  float baseSize;
  std::vector<std::string>& links;
  std::vector<Open> hands;
  std::vector<Run> runs;
};

// What can't be divided at a line's end. Spaces are atoms of their own.
struct Atom {
  enum Kind { Word, Space, Break } kind;
  size_t first, last;  // of the glyphs
  float width;
};

struct Placed {
  Font::Placed glyph;
  const Run* run;
  const Sprite* icon = nullptr;
};

constexpr float kIconSize = 1.1f;  // of the font size
constexpr float kCapital = 0.7f;   // a capital's height

// Chinese and Japanese lines may end anywhere but before and after these. Korean ones end at spaces.
constexpr std::u32string_view kNeverFirst =
    U"、。，．！？；：」』）】》〉〕］｝・…‥ー々ゝヽ”’%,.!?;:)]}ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮヵヶ";
constexpr std::u32string_view kNeverLast = U"「『（【《〈〔［｛“‘([{";

bool IsIdeograph(char32_t character) {
  return (character >= 0x2E80 && character < 0xA000) || (character >= 0xF900 && character < 0xFB00) ||
         (character >= 0xFF00 && character < 0xFFA0) || (character >= 0x20000 && character < 0x40000);
}

bool MayBreakBetween(char32_t before, char32_t after) {
  return (IsIdeograph(before) || IsIdeograph(after)) && kNeverLast.find(before) == kNeverLast.npos &&
         kNeverFirst.find(after) == kNeverFirst.npos;
}

}  // namespace

const TextLook& TextLook::Named(const std::string& name) {
  static const TextLook usual;
  const TextLook* look = shared->looks.Find(name);
  return look ? *look : usual;
}
void TextLook::SetNamed(Map<std::string, TextLook> looks) { shared->looks = std::move(looks); }
void TextLayout::SetIcons(List<std::string> pictures) { shared->icons = std::move(pictures); }

TextLayout::TextLayout(std::string_view text, const TextStyle& style, Vec2 room) {
  const std::vector<Run> runs = TagReader(style, links).Read(text);

  // All glyphs in a row, in parts of the font size, and where lines may end.
  std::vector<Placed> glyphs;
  std::vector<Atom> atoms;
  const auto add = [&](Atom::Kind kind, float width, bool isAlone) {
    if (atoms.empty() || isAlone || atoms.back().kind != kind || kind == Atom::Break) {
      atoms.push_back({kind, glyphs.size(), glyphs.size(), 0});
    }
    atoms.back().width += width;
  };
  char32_t before = 0;
  for (const Run& run : runs) {
    if (run.text.empty()) before = 0;
    if (run.isBreak) {
      add(Atom::Break, 0, true);
    } else if (run.icon >= 0) {
      const Sprite* icon = run.icon < shared->icons.Count() ? Sprites::Find(shared->icons[run.icon]) : nullptr;
      if (!icon) continue;
      add(Atom::Word, kIconSize * run.hand.scale, true);
      glyphs.push_back({{nullptr, {}, kIconSize, 0}, &run, icon});
      atoms.back().last++;
    } else {
      for (const Font::Placed& glyph : Font::Shape(run.text)) {
        auto place = static_cast<size_t>(glyph.byte);
        const char32_t character = NextCharacter(run.text, place);
        add(character == ' ' ? Atom::Space : Atom::Word, glyph.advance * run.hand.scale,
            before != 0 && MayBreakBetween(before, character));
        before = character;
        glyphs.push_back({glyph, &run});
        atoms.back().last++;
      }
    }
  }
  characters = static_cast<int>(glyphs.size());

  struct Line {
    size_t first = 0, last = 0;
    float width = 0, scale = 0;
  };
  std::vector<Line> lines;
  const auto breakLines = [&](float font, float width) {
    lines.assign(1, {});
    float spaces = 0;  // not counted before another word follows
    const float most = style.wraps ? width / font : 1e9f;
    const auto next = [&](size_t first) { lines.push_back({first, first}), spaces = 0; };
    for (const Atom& atom : atoms) {
      if (atom.kind == Atom::Break) {
        next(atom.first);
      } else if (atom.kind == Atom::Space) {
        spaces += atom.width;
      } else {
        if (lines.back().width > 0 && lines.back().width + spaces + atom.width > most + 1e-3f) next(atom.first);
        lines.back().width += spaces + atom.width;
        lines.back().last = atom.last;
        spaces = 0;
      }
    }
    size = Vec2(0);
    for (Line& line : lines) {
      line.scale = 0;
      for (size_t i = line.first; i < line.last; i++) line.scale = std::max(line.scale, glyphs[i].run->hand.scale);
      if (line.scale == 0) line.scale = 1;
      size = {std::max(size.x, line.width), size.y + line.scale * Font::kLineHeight * style.lineSpacing};
    }
    size *= font;
  };

  fontSize = style.size;
  breakLines(fontSize, room.x);
  const auto fits = [&] { return size.x <= room.x + 0.5f && size.y <= room.y + 0.5f; };
  if (style.smallest > 0 && !fits()) {
    float low = std::min(style.smallest, fontSize), high = fontSize;
    for (int i = 0; i < 8 && high - low > 0.5f; i++) {
      fontSize = (low + high) / 2;
      breakLines(fontSize, room.x);
      (fits() ? low : high) = fontSize;
    }
    fontSize = low;
    breakLines(fontSize, room.x);
  }
  // A few lines are about as long as each other, so that no word stands alone on the last one.
  constexpr size_t kFew = 4;
  if (const size_t count = lines.size(); count > 1 && count <= kFew) {
    float low = size.x / static_cast<float>(count), high = size.x;
    for (int i = 0; i < 6; i++) {
      const float middle = (low + high) / 2;
      breakLines(fontSize, middle);
      (lines.size() == count ? high : low) = middle;
    }
    breakLines(fontSize, high);
  }

  const auto aligned = [](Align align, float free) {
    return align == Align::Start ? 0 : align == Align::Middle ? free / 2 : free;
  };
  float y = room.y - aligned(style.down, room.y - size.y);
  for (const Line& line : lines) {
    const float height = line.scale * fontSize * Font::kLineHeight * style.lineSpacing;
    // The base line: letters stand in the middle of their line.
    const float base = y - height / 2 - (Font::kAscent - Font::kDescent) / 2 * line.scale * fontSize;
    float x = aligned(style.across, room.x - line.width * fontSize);
    for (size_t i = line.first; i < line.last; i++) {
      const auto& [placed, run, icon] = glyphs[i];
      const Hand& hand = run->hand;
      const float scale = hand.scale * fontSize;
      Piece piece;
      piece.character = static_cast<int>(i);
      piece.link = hand.link;
      if (icon) {
        const Vec2 corner(x, base - 0.18f * scale), side(kIconSize * scale);
        piece.isIcon = true;
        piece.texture = icon->texture;
        piece.uvLow = icon->uvLow;
        piece.uvHigh = icon->uvHigh;
        piece.low = corner + icon->low * side;
        piece.high = corner + icon->high * side;
        pieces.push_back(piece);
      } else if (placed.glyph->texture) {
        const Vec2 pen = Vec2(x, base) + placed.shift * scale;
        piece.texture = placed.glyph->texture;
        piece.uvLow = placed.glyph->uvLow;
        piece.uvHigh = placed.glyph->uvHigh;
        piece.low = pen + placed.glyph->low * scale;
        piece.high = pen + placed.glyph->high * scale;
        if (placed.advance > 0) {  // an accent has no strip of its own
          if (i > line.first) piece.stripLow = x;
          if (i + 1 < line.last) piece.stripHigh = x + placed.advance * scale;
        }
        const auto colorAt = [&look = hand.look, &hand](float height) {
          return hand.color * tween::Between(look.bottom, look.top, height / kCapital);
        };
        piece.upper = colorAt(placed.glyph->high.y);
        piece.lower = colorAt(placed.glyph->low.y);
        const float pixels = placed.glyph->pixels;
        piece.effect.second = hand.look.outline;
        piece.effect.outline = hand.look.outlineWidth / 2 * pixels;
        piece.effect.bold = placed.glyph->bold * pixels;
        piece.effect.shadow = hand.look.shadow * pixels;
        piece.effect.upperEdge = hand.look.upperEdge;
        pieces.push_back(piece);
      }
      x += placed.advance * scale;
    }
    y -= height;
  }
}

int TextLayout::LinkAt(Vec2 point) const {
  for (const Piece& piece : pieces) {
    if (piece.link >= 0 && point.x >= piece.low.x && point.x <= piece.high.x && point.y >= piece.low.y &&
        point.y <= piece.high.y) {
      return piece.link;
    }
  }
  return -1;
}

const std::string& TextLayout::LinkId(int index) const { return links.at(static_cast<size_t>(index)); }

bool TextLayout::IsIn(Layer layer, const Piece& piece, const Color& tint) {
  if (piece.isIcon) return layer == Layer::Fill;
  const bool hasUnder = piece.effect.outline + piece.effect.shadow > 0;
  if (hasUnder && piece.upper.a * tint.a < 0.99f) return layer == Layer::Both;
  return layer == Layer::Fill || (layer == Layer::Under && hasUnder);
}

void TextLayout::DrawPiece(const Piece& piece, Layer layer, const Quad& quad, const Ink& ink) {
  Effect effect = piece.effect;
  effect.light = ink.light;
  if (piece.isIcon) {
    effect.grey = ink.grey;
    return Batch::Add(*piece.texture, quad, ink.icons, effect);
  }
  Color upper = Greyed(piece.upper * ink.letters, ink.grey), lower = Greyed(piece.lower * ink.letters, ink.grey);
  effect.second.a *= upper.a;
  if (layer == Layer::Fill) effect.outline = effect.shadow = 0;
  if (layer == Layer::Under) {
    upper = lower = effect.second;
    effect.upperEdge = 0;
  }
  Batch::Add(*piece.texture, quad, upper, lower, effect);
}

std::string WithoutTags(std::string_view text) {
  std::vector<std::string> links;
  std::string plain;
  for (const Run& run : TagReader({}, links).Read(text)) plain += run.isBreak ? "\n" : std::string(run.text);
  return plain;
}

}  // namespace engine
