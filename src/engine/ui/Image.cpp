#include "engine/ui/Image.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <glm/glm.hpp>

#include "engine/core/Log.h"
#include "engine/core/Tweens.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Target.h"

namespace engine {

COMPONENT(Image);
COMPONENT(LivePicture);
COMPONENT(BlurredScreen);

namespace {

struct Area {
  Vec2 low, high;
};

// Draws the part of a sprite that lies between two places of it, given as parts of its whole size.
void DrawPart(const Graphic::Frame& frame, const Sprite& sprite, Area area, Area part, const Color& color,
              const Effect& effect) {
  // The empty margins that the atlas cut off are not there to be drawn.
  const Vec2 low = glm::max(part.low, sprite.low), high = glm::min(part.high, sprite.high);
  if (low.x >= high.x || low.y >= high.y) return;
  const Vec2 scale = (area.high - area.low) / (part.high - part.low);
  const Vec2 from = area.low + (low - part.low) * scale, to = area.low + (high - part.low) * scale;
  const Vec2 inLow = (low - sprite.low) / (sprite.high - sprite.low);
  const Vec2 inHigh = (high - sprite.low) / (sprite.high - sprite.low);
  const Vec2 uvSize = sprite.uvHigh - sprite.uvLow;
  const Vec2 uvLow(sprite.uvLow.x + inLow.x * uvSize.x, sprite.uvHigh.y - inHigh.y * uvSize.y);
  const Vec2 uvHigh(sprite.uvLow.x + inHigh.x * uvSize.x, sprite.uvHigh.y - inLow.y * uvSize.y);
  Quad quad(frame.At(from), frame.At({to.x, from.y}), frame.At(to), frame.At({from.x, to.y}), uvLow, uvHigh);
  quad.partLow = (from - frame.low) / (frame.high - frame.low);
  quad.partHigh = (to - frame.low) / (frame.high - frame.low);
  Batch::Add(*sprite.texture, quad, color, effect);
}

// How long both borders are together where the picture is only as thick as the area.
float BordersOf(const Sprite& sprite, const Area& area, int axis) {
  const Vec2 borders = sprite.borderLow + sprite.borderHigh, size = area.high - area.low;
  return borders[axis] * std::min(1.0f, size[1 - axis] / std::max(borders[1 - axis], 1e-3f));
}

// `seen` only cuts the picture, without changing its shape.
void DrawWhole(const Graphic::Frame& frame, const Sprite& sprite, Area area, Area seen, const Color& color,
               const Effect& effect) {
  // Borders keep their size until there is no room for both.
  const Vec2 size = area.high - area.low;
  const Vec2 fit = glm::min(Vec2(1), size / glm::max(sprite.borderLow + sprite.borderHigh, Vec2(1e-3f)));
  const float scale = std::min(fit.x, fit.y);
  const Vec2 xs[] = {area.low, area.low + sprite.borderLow * scale, area.high - sprite.borderHigh * scale, area.high};
  const Vec2 parts[] = {Vec2(0), sprite.borderLow / sprite.size, Vec2(1) - sprite.borderHigh / sprite.size, Vec2(1)};
  for (int y = 0; y < 3; y++) {
    for (int x = 0; x < 3; x++) {
      const Vec2 low(xs[x].x, xs[y].y), high(xs[x + 1].x, xs[y + 1].y);
      const Area piece{glm::max(low, seen.low), glm::min(high, seen.high)};
      if (piece.low.x >= piece.high.x || piece.low.y >= piece.high.y) continue;
      const Vec2 partLow(parts[x].x, parts[y].y),
          scaled = (Vec2(parts[x + 1].x, parts[y + 1].y) - partLow) / (high - low);
      DrawPart(frame, sprite, piece, {partLow + (piece.low - low) * scaled, partLow + (piece.high - low) * scaled},
               color, effect);
    }
  }
}

// The rim, and whatever else was drawn there, may stand out over the picture's edges.
void DrawWithRim(const Graphic::Frame& frame, const Sprite& sprite, const Area& area, const Color& color,
                 const Effect& effect) {
  const Vec2 size = area.high - area.low;
  const Area drawn{area.low + sprite.low * size, area.low + sprite.high * size};
  DrawPart(frame, sprite, drawn, {sprite.low, sprite.high}, color, effect);
}

void DrawTiles(const Graphic::Frame& frame, const Sprite& sprite, Vec2 offset, float scale, const Color& color,
               const Effect& effect) {
  const Vec2 tile = sprite.size * scale;
  const Vec2 start = frame.low - glm::fract(offset) * tile;
  const IVec2 count = CountTiles(frame.high - start, tile);
  for (int y = 0; y < count.y; y++) {
    for (int x = 0; x < count.x; x++) {
      const Vec2 low = start + Vec2(x, y) * tile;
      const Area whole{low, low + tile};
      const Area seen{glm::max(whole.low, frame.low), glm::min(whole.high, frame.high)};
      DrawPart(frame, sprite, seen, {(seen.low - whole.low) / tile, (seen.high - whole.low) / tile}, color, effect);
    }
  }
}

// A pie's slices around the middle, each a quad with two corners on one spot.
void DrawPie(const Graphic::Frame& frame, const Sprite& sprite, float amount, bool clockwise, const Color& color,
             const Effect& effect) {
  constexpr float kTurn = 6.2831853f;
  const Vec2 middle = (frame.low + frame.high) / 2.0f, half = (frame.high - frame.low) / 2.0f;
  const Vec2 low = sprite.low * 2.0f - Vec2(1), high = sprite.high * 2.0f - Vec2(1);  // what is drawn, from the middle
  const float side = clockwise ? 1 : -1;
  const auto onEdge = [&](float turn) {  // 0 is at the top
    const Vec2 way(std::sin(turn * kTurn * side), std::cos(turn * kTurn * side));
    const auto reach = [&](int axis) {
      return way[axis] == 0 ? INFINITY : std::max((way[axis] > 0 ? high : low)[axis] / way[axis], 0.0f);
    };
    return way * std::min(reach(0), reach(1));
  };
  const auto uvAt = [&](Vec2 arm) {
    const Vec2 in = (arm - low) / (high - low);
    return Vec2(glm::mix(sprite.uvLow.x, sprite.uvHigh.x, in.x), glm::mix(sprite.uvHigh.y, sprite.uvLow.y, in.y));
  };
  std::array<float, 6> turns{0, amount};
  for (size_t i = 0; i < 4; i++) {
    const float turn = std::atan2(i % 2 ? high.x : low.x, i / 2 ? high.y : low.y) / kTurn * side;
    turns[i + 2] = std::min(turn < 0 ? turn + 1 : turn, amount);
  }
  std::ranges::sort(turns);
  for (size_t i = 0; i + 1 < turns.size(); i++) {
    if (turns[i] == turns[i + 1]) continue;
    const Vec2 b = onEdge(turns[i + 1]), arms[] = {Vec2(0), onEdge(turns[i]), b, b};
    Quad quad;
    for (int corner = 0; corner < 4; corner++) {
      quad.corners[corner] = frame.At(middle + arms[corner] * half);
      quad.uvs[corner] = uvAt(arms[corner]);
    }
    Batch::Add(*sprite.texture, quad, color, effect);
  }
}

}  // namespace

void Image::SetFillAmount(float value) { fillAmount = LimitPart(value); }

void Image::SetPicture(const AssetRef& value) {
  if (value == picture) return;
  picture = value;
  if (value.IsValid() && !Sprites::Has(value.Path()))
    Log::Error("There is no picture '{}': only those that assets/ names are drawn by the build", value.Path());
}

void Image::TakePictureSize() {
  if (const Sprite* sprite = Sprites::Find(picture.Path())) GetRect().SetSize(sprite->size);
}

void Image::Draw(const Frame& whole) {
  const Material::Drawing look = material ? material->ForDrawing(nullptr) : Material::Drawing();
  const AssetRef& name = look.picture ? *look.picture : picture;
  const Sprite* found = name.IsValid() ? Sprites::Find(name.Path()) : nullptr;
  if (name.IsValid() && !found) return;  // the missing picture was told when it was set
  const Sprite& sprite = found ? *found : Sprites::White();
  Drawn now{whole,
            whole.Tint(color * look.tint),
            look.effect,
            &sprite,
            sprite.texture.get(),
            offset + look.offset,
            tileScale,
            fillAmount,
            shadow,
            kind,
            fillWay};
  now.effect.grey = std::max(now.effect.grey, whole.grey);
  now.effect.flash = std::max(now.effect.flash, whole.flash);
  now.effect.light = light;
  if (keepsShape && found) {
    const Vec2 room = whole.high - whole.low, middle = (whole.low + whole.high) / 2.0f;
    const Vec2 half = sprite.size * std::min(room.x / sprite.size.x, room.y / sprite.size.y) / 2.0f;
    now.frame.low = middle - half;
    now.frame.high = middle + half;
  }
  kept.Draw(now, [](const Drawn& drawn) { drawn.Draw(); });
}

void Image::Drawn::Draw() const {
  Area area{frame.low, frame.high}, seen = area;
  const Sprite* soft = shadow > 0 ? Sprites::Find("ui/shadow") : nullptr;
  if (soft) {
    const Vec2 foot((area.low.x + area.high.x) / 2, area.low.y), half = Vec2(shadow, shadow * 0.3f) / 2.0f;
    DrawPart(frame, *soft, {foot - half, foot + half}, {Vec2(0), Vec2(1)}, {1, 1, 1, tint.a}, {});
  }
  if (kind == ImageKind::Tiled) return DrawTiles(frame, *sprite, offset, tileScale, tint, effect);
  if (kind == ImageKind::Filled && fillAmount < 1) {
    if (fillAmount <= 0) return;
    if (fillWay >= FillWay::Clockwise) {
      return DrawPie(frame, *sprite, fillAmount, fillWay == FillWay::Clockwise, tint, effect);
    }
    const int axis = fillWay == FillWay::Right || fillWay == FillWay::Left ? 0 : 1;
    const float whole = area.high[axis] - area.low[axis], filled = fillAmount * whole;
    // What has borders gets shorter, so that the end of a bar stays round, until there is only room for these.
    const float drawn = sprite->IsSliced() ? std::min(whole, std::max(filled, BordersOf(*sprite, area, axis))) : whole;
    if (fillWay == FillWay::Left || fillWay == FillWay::Down) {
      seen.low[axis] = area.high[axis] - filled;
      area.low[axis] = area.high[axis] - drawn;
    } else {
      seen.high[axis] = area.low[axis] + filled;
      area.high[axis] = area.low[axis] + drawn;
    }
  } else if (!sprite->IsSliced()) {
    return DrawWithRim(frame, *sprite, area, tint, effect);
  }
  DrawWhole(frame, *sprite, area, seen, tint, effect);
}

void LivePicture::Draw(const Frame& frame) {
  if (!sprite) return;
  Effect effect;
  effect.light = light;
  effect.grey = frame.grey;
  effect.flash = frame.flash;
  const Area area{frame.low, frame.high};
  if (!sprite->IsSliced()) return DrawWithRim(frame, *sprite, area, frame.Tint(color), effect);
  DrawWhole(frame, *sprite, area, area, frame.Tint(color), effect);
}

void BlurredScreen::Draw(const Frame& frame) {
  if (!sprite) sprite = Target::BlurredScreen();
  const Area area{frame.low, frame.high};
  // The part of the screen that lies behind. It keeps its shape when the window changes.
  const Vec2 now = Screen::Size(), drawn = sprite->size;
  const Vec2 shown = drawn * std::max(now.x / drawn.x, now.y / drawn.y);
  const auto partAt = [&](Vec2 corner) { return Vec2(0.5f) + (Vec2(frame.At(corner)) - now / 2.0f) / shown; };
  DrawPart(frame, *sprite, area, {partAt(area.low), partAt(area.high)}, frame.Tint(color), {});
}

Tween Fill(Image* image, float amount, float seconds) {
  return Tweens::To(
      image, [image] { return image->FillAmount(); }, [image](float v) { image->SetFillAmount(v); }, amount, seconds);
}

}  // namespace engine
