#include "engine/text/Distances.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Math.h"
#include "engine/draw/Texture.h"

namespace engine {
namespace {

// A piece of the edge as long as a pixel: its middle and the way into the glyph.
struct Piece {
  Vec2 at, inward;

  float SquaredDistance(Vec2 from) const {
    const Vec2 way = from - at;
    const float across = way.x * inward.x + way.y * inward.y;
    const float along = std::max(std::abs(way.x * inward.y - way.y * inward.x) - 0.6f, 0.0f);
    return across * across + along * along;
  }
};

// How far a straight edge is from the middle of a pixel that it covers so much.
float EdgeDistance(Vec2 inward, float covered) {
  const float x = std::max(std::abs(inward.x), std::abs(inward.y));
  const float y = std::min(std::abs(inward.x), std::abs(inward.y));
  const float corner = y / x / 2;  // covered when the edge meets the pixel's first corner
  if (covered < corner) return (x + y) / 2 - std::sqrt(2 * x * y * covered);
  if (covered > 1 - corner) return std::sqrt(2 * x * y * (1 - covered)) - (x + y) / 2;
  return (0.5f - covered) * x;
}

}  // namespace

Distances::Distances(const uint8_t* covered, int glyphWidth, int glyphHeight, int pitch)
    : width(glyphWidth + 2 * Texture::kReach), height(glyphHeight + 2 * Texture::kReach + Texture::kShadow) {
  const auto size = static_cast<size_t>(width * height);
  std::vector<float> parts(size);
  for (int y = 0; y < glyphHeight; y++) {
    for (int x = 0; x < glyphWidth; x++) {
      parts[static_cast<size_t>((y + Texture::kReach) * width + x + Texture::kReach)] =
          static_cast<float>(covered[y * pitch + x]) / 255;
    }
  }

  std::vector<Piece> edge(1, {Vec2(1e4f), Vec2(1, 0)});  // far away
  std::vector<uint16_t> nearest(size, 0);                // for each pixel, of the edge
  const auto step = [this](int x, int y) { return static_cast<ptrdiff_t>(y * width + x); };
  for (int y = Texture::kReach - 1; y <= glyphHeight + Texture::kReach; y++) {
    for (int x = Texture::kReach - 1; x <= glyphWidth + Texture::kReach; x++) {
      const auto place = static_cast<size_t>(y * width + x);
      const float* at = &parts[place];
      const bool isInside = *at >= 0.5f;
      const bool isEdge =
          (*at > 0 && *at < 1) ||
          (isInside && (at[step(1, 0)] == 0 || at[step(-1, 0)] == 0 || at[step(0, 1)] == 0 || at[step(0, -1)] == 0));
      if (!isEdge) continue;
      const auto slope = [at](ptrdiff_t ahead, ptrdiff_t aside) {
        return at[ahead - aside] + 1.4142f * at[ahead] + at[ahead + aside] - at[-ahead - aside] - 1.4142f * at[-ahead] -
               at[aside - ahead];
      };
      Vec2 inward(slope(step(1, 0), step(0, 1)), slope(step(0, 1), step(1, 0)));
      const float length = std::sqrt(inward.x * inward.x + inward.y * inward.y);
      inward = length > 1e-3f ? inward / length : Vec2(1, 0);
      nearest[place] = static_cast<uint16_t>(edge.size());
      edge.push_back({Vec2(x, y) + inward * EdgeDistance(inward, *at), inward});
    }
  }

  // Each pixel learns from its neighbours which piece is nearest: once from above, once from below.
  std::vector<float> squares(size);
  for (size_t i = 0; i < size; i++) {
    squares[i] =
        nearest[i] == 0
            ? 1e8f
            : edge[nearest[i]].SquaredDistance(Vec2(i % static_cast<size_t>(width), i / static_cast<size_t>(width)));
  }
  const auto learn = [&](size_t place, Vec2 here, ptrdiff_t from) {
    const uint16_t piece = nearest[place + static_cast<size_t>(from)];
    if (piece == nearest[place]) return;
    const float square = edge[piece].SquaredDistance(here);
    if (square >= squares[place]) return;
    squares[place] = square;
    nearest[place] = piece;
  };
  const auto pass = [&](int way) {
    for (int row = 1; row < height - 1; row++) {
      const int y = way > 0 ? row : height - 1 - row;
      for (int i = 1; i < width - 1; i++) {
        const int x = way > 0 ? i : width - 1 - i;
        const auto place = static_cast<size_t>(y * width + x);
        for (const int side : {-1, 0, 1}) learn(place, Vec2(x, y), step(side, -way));
        learn(place, Vec2(x, y), step(-way, 0));
      }
      for (int i = 1; i < width - 1; i++) {
        const int x = way > 0 ? width - 1 - i : i;
        learn(static_cast<size_t>(y * width + x), Vec2(x, y), step(way, 0));
      }
    }
  };
  pass(1);
  pass(-1);

  values.resize(size);
  for (size_t i = 0; i < size; i++) {
    const float distance = std::sqrt(squares[i]) * (parts[i] >= 0.5f ? 1.0f : -1.0f);
    values[i] = static_cast<uint8_t>(std::clamp(0.5f + distance / (2 * Texture::kReach), 0.0f, 1.0f) * 255 + 0.5f);
  }
}

}  // namespace engine
