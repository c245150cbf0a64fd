/*
 * Checks that packing pixels loses nothing and that spoiled data end in an Error. Both tests go
 * through Unpacked, which needs the pixel count from the caller, since it sizes the target before
 * unpacking.
 */
#include <gtest/gtest.h>

#include "engine/core/Error.h"
#include "engine/draw/PackedPixels.h"

namespace engine {
namespace {

std::vector<uint32_t> Unpacked(std::string_view packed, size_t count) {
  std::vector<uint32_t> pixels(count);
  PackedPixels::Unpack(packed, pixels);
  return pixels;
}

TEST(PackedPixelsTest, ComeBackAsTheyWere) {
  constexpr size_t kWidth = 300, kCount = kWidth * 500;
  // Noise hardly repeats, as the odd factor gives each index another value; stripes are alike in
  // every row, and rows keep one value with a break at each 50th pixel.
  std::vector<uint32_t> noise(kCount), flat(kCount, 7), stripes(kCount), rows(kCount);
  for (uint32_t i = 0; i < kCount; i++) {
    noise[i] = i * 2654435761u;
    stripes[i] = i % kWidth * 3;
    rows[i] = i / kWidth + (i % 50 == 0 ? i : 0);
  }
  std::string all;
  std::vector<uint32_t> expected;
  for (const std::vector<uint32_t>& pixels : {noise, flat, stripes, rows, {1}, {}}) {
    const std::string packed = PackedPixels::Pack(pixels, kWidth);
    EXPECT_EQ(Unpacked(packed, pixels.size()), pixels);
    all += packed;
    expected.insert(expected.end(), pixels.begin(), pixels.end());
  }
  // Packed pieces laid end to end must unpack as one picture.
  EXPECT_EQ(Unpacked(all, expected.size()), expected);
  // 500 equal rows, 600000 bytes unpacked, must fit into 1300: one row and little more.
  EXPECT_LT(PackedPixels::Pack(stripes, kWidth).size(), kWidth * 4 + 100);
}

TEST(PackedPixelsTest, DamagedOnesAreRefused) {
  // Two rows of six, with a run of 3s and a second row that begins like the first.
  const std::vector<uint32_t> pixels{1, 2, 3, 3, 3, 3, 1, 2, 3, 4, 5, 6};
  const std::string packed = PackedPixels::Pack(pixels, 6);
  EXPECT_THROW(Unpacked(packed, 11), Error);
  EXPECT_THROW(Unpacked(packed, 13), Error);
  for (size_t i = 0; i < packed.size(); i++) {
    EXPECT_THROW(Unpacked(packed.substr(0, i), pixels.size()), Error);
    for (const char change : {'\x01', '\x7F', '\xFF'}) {  // may give another picture, but must not read beyond the data
      std::string damaged = packed;
      damaged[i] = static_cast<char>(damaged[i] ^ change);
      try {
        Unpacked(damaged, pixels.size());
      } catch (const Error&) {
      }
    }
  }
}

}  // namespace
}  // namespace engine
