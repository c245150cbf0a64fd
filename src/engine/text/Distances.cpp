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
  // Their memory is used again: to ask the system for it took a quarter of the time.
  static std::vector<float> parts, squares;
  static std::vector<Piece> edge;
  static std::vector<uint16_t> nearest;  // by pixel: the index of the nearest piece of the edge
  parts.assign(size, 0);
  squares.assign(size, 1e8f);
  nearest.assign(size, 0);
  edge.assign(1, {Vec2(1e4f), Vec2(1, 0)});  // a point far away
  for (int y = 0; y < glyphHeight; y++) {
    for (int x = 0; x < glyphWidth; x++) {
      parts[static_cast<size_t>((y + Texture::kReach) * width + x + Texture::kReach)] =
          static_cast<float>(covered[y * pitch + x]) / 255;
    }
  }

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
      squares[place] = edge.back().SquaredDistance(Vec2(x, y));
    }
  }

  // Each pixel takes the nearest piece from its neighbours: once from above, once from below.
  const int seenHeight = height - Texture::kShadow + 1;  // no distance reaches below
  const auto pass = [&](int way) {
    for (int row = 1; row < seenHeight - 1; row++) {
      const int y = way > 0 ? row : seenHeight - 1 - row;
      uint16_t* here = &nearest[static_cast<size_t>(y * width)];
      float* square = &squares[static_cast<size_t>(y * width)];
      const uint16_t* before = here - way * width;
      const auto learn = [y](int x, uint16_t piece, uint16_t& best, float& least) {
        if (piece == best) return;
        const float other = edge[piece].SquaredDistance(Vec2(x, y));
        if (other < least) best = piece, least = other;
      };
      const int first = way > 0 ? 1 : width - 2, last = way > 0 ? width - 1 : 0;
      uint16_t aside = here[first - way];
      for (int x = first; x != last; x += way) {
        uint16_t best = here[x];
        float least = square[x];
        const uint16_t a = before[x - 1], b = before[x], c = before[x + 1];
        learn(x, a, best, least);
        if (b != a) learn(x, b, best, least);
        if (c != b) learn(x, c, best, least);
        if (aside != a && aside != b) learn(x, aside, best, least);
        here[x] = aside = best;
        square[x] = least;
      }
      for (int x = last - way; x != first - way; x -= way) {
        uint16_t best = here[x];
        learn(x, here[x + way], best, square[x]);
        here[x] = best;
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
