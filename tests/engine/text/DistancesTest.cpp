#include <gtest/gtest.h>

#include <cmath>

#include "engine/core/Math.h"
#include "engine/draw/Texture.h"
#include "engine/text/Distances.h"

namespace engine {
namespace {

// How much a half plane or a disc covers of each pixel, by many small samples.
template <class IsInside>
std::vector<uint8_t> Cover(int size, IsInside&& isInside) {
  constexpr int kSamples = 16;
  std::vector<uint8_t> covered;
  for (int i = 0; i < size * size; i++) {
    int count = 0;
    for (int j = 0; j < kSamples * kSamples; j++) {
      const Vec2 inner(static_cast<float>(j % kSamples) + 0.5f, static_cast<float>(j / kSamples) + 0.5f);
      count += isInside(Vec2(i % size, i / size) + inner / static_cast<float>(kSamples) - Vec2(0.5f)) ? 1 : 0;
    }
    covered.push_back(static_cast<uint8_t>(count * 255 / kSamples / kSamples));
  }
  return covered;
}

TEST(Distances, AreRightToAFractionOfAPixel) {
  constexpr int kSize = 60;
  constexpr float kRadius = 22.3f;
  const Vec2 middle(29.7f, 30.2f);
  const auto length = [](Vec2 way) { return std::sqrt(way.x * way.x + way.y * way.y); };
  const std::vector<uint8_t> disc = Cover(kSize, [&](Vec2 at) { return length(at - middle) < kRadius; });
  const Distances drawn(disc.data(), kSize, kSize, kSize);
  float worst = 0, sum = 0;
  int count = 0;
  for (int y = 0; y < drawn.height; y++) {
    for (int x = 0; x < drawn.width; x++) {
      const float right = kRadius - length(Vec2(x - Texture::kReach, y - Texture::kReach) - middle);
      const float value = drawn.values[static_cast<size_t>(y * drawn.width + x)];
      const float found = (value / 255 * 2 - 1) * Texture::kReach;
      if (std::abs(right) >= Texture::kReach - 1) continue;
      worst = std::max(worst, std::abs(found - right));
      sum += std::abs(found - right), count++;
    }
  }
  EXPECT_LT(worst, 0.2f);
  EXPECT_LT(sum / static_cast<float>(count), 0.04f);
}

}  // namespace
}  // namespace engine
