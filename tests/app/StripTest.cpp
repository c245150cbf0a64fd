#include <fmt/format.h>
#include <zlib.h>

#include "DrawnGame.h"
#include "app/Strip.h"
#include "engine/data/Files.h"
#include "engine/draw/Batch.h"

using namespace engine;

class StripTest : public DrawnGame {};

// Pictures are set in rows, with equal gaps.
TEST_F(StripTest, EachPictureStandsWholeInItsPlace) {
  Strip strip;
  const uint32_t colors[] = {0xFF0000FF, 0xFF00FF00, 0xFFFF0000};
  for (const uint32_t each : colors) {
    const auto part = [each](int shift) { return static_cast<float>(each >> shift & 255) / 255; };
    Batch::BeginFrame({part(0), part(8), part(16), 1});
    strip.Add();
  }
  strip.Write(Folder() + "/strip.png", 2);

  const std::string png = Files::Read(Folder() + "/strip.png").value();
  const auto number = [&png](size_t at) {
    return static_cast<uint8_t>(png[at + 2]) * 256 + static_cast<uint8_t>(png[at + 3]);
  };
  const int width = number(16), height = number(20), gap = width - 2 * kWidth;
  ASSERT_GT(gap, 0);
  ASSERT_EQ(height, 2 * kHeight + gap);
  std::string rows(static_cast<size_t>((4 * width + 1) * height), '\0');
  uLongf size = rows.size();
  ASSERT_EQ(uncompress(reinterpret_cast<Bytef*>(rows.data()), &size, reinterpret_cast<const Bytef*>(&png[41]),
                       png.size() - 41),
            Z_OK);
  const auto pixelAt = [&](int x, int y) {
    uint32_t pixel;
    std::memcpy(&pixel, &rows[static_cast<size_t>(y * (4 * width + 1) + 1 + 4 * x)], 4);
    return pixel;
  };
  for (int i = 0; i < 3; i++) {
    const int left = i % 2 * (kWidth + gap), top = i / 2 * (kHeight + gap);
    for (const int x : {left, left + kWidth - 1}) {
      for (const int y : {top, top + kHeight - 1}) EXPECT_EQ(pixelAt(x, y), colors[i]) << i << ": " << x << " " << y;
    }
  }
}

// The number of columns makes the whole picture about square.
TEST_F(StripTest, WithoutAWishForColumnsItIsSquare) {
  const std::pair<int, const char*> sheets[] = {{1, "1x1"}, {2, "2x1"}, {3, "3x1"},  {4, "3x2"},
                                                {6, "4x2"}, {9, "4x3"}, {10, "5x2"}, {11, "5x3"}};
  Strip strip;
  int count = 0;
  Batch::BeginFrame({1, 0, 0, 1});
  for (const auto& [wanted, sheet] : sheets) {
    for (; count < wanted; count++) strip.Add();
    strip.Write(Folder() + "/strip.png", 0);
    const std::string png = Files::Read(Folder() + "/strip.png").value();
    const auto number = [&png](size_t at) {
      return static_cast<uint8_t>(png[at + 2]) * 256 + static_cast<uint8_t>(png[at + 3]);
    };
    EXPECT_EQ(fmt::format("{}x{}", number(16) / kWidth, number(20) / kHeight), sheet) << count;
  }
}

// Who can't tell colours apart sees green as the brightest of the three, blue as the darkest.
TEST_F(StripTest, InGreyEachColourIsAsBrightAsItLooks) {
  const auto bytesOf = [this](Color color, bool isGrey) {
    Strip strip;
    Batch::BeginFrame(color);
    strip.Add();
    (isGrey ? strip.Greyed() : strip).WriteEach(Folder() + "/each");
    return Files::Read(Folder() + "/each-01.png").value();
  };
  const std::pair<Color, float> greys[] = {{{1, 0, 0, 1}, 76}, {{0, 1, 0, 1}, 149}, {{0, 0, 1, 1}, 29}};
  for (const auto& [color, grey] : greys) {
    const float part = grey / 255;
    EXPECT_TRUE(bytesOf(color, true) == bytesOf({part, part, part, 1}, false)) << grey;
  }
}
