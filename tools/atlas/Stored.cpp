#include "atlas/Stored.h"

#include <algorithm>
#include <stdexcept>

#include "engine/draw/PackedPixels.h"
#include "engine/draw/PictureLayout.h"

using engine::PictureLayout;

namespace {

constexpr int kBorder = PictureLayout::kBorder;

// Halves a picture: each pixel is the mean of four.
std::vector<uint32_t> Halved(const std::vector<uint32_t>& pixels, size_t width) {
  std::vector<uint32_t> half;
  half.reserve(pixels.size() / 4);
  for (size_t row = 0; row < pixels.size(); row += 2 * width) {
    for (size_t x = 0; x < width; x += 2) {
      const uint32_t* const first = &pixels[row + x];
      uint32_t mean = 0;
      for (int shift = 0; shift < 32; shift += 8) {
        uint32_t sum = 2;
        for (const uint32_t pixel : {first[0], first[1], first[width], first[width + 1]}) sum += pixel >> shift & 0xFF;
        mean |= sum / 4 << shift;
      }
      half.push_back(mean);
    }
  }
  return half;
}

}  // namespace

StoredPicture Stored(const Picture& picture) {
  const int storedWidth = PictureLayout::WithBorder(picture.usedWidth),
            storedHeight = PictureLayout::WithBorder(picture.usedHeight);
  if (std::max(storedWidth, storedHeight) > PictureLayout::kPage)
    throw std::runtime_error(picture.name + " is too large");
  const int width = picture.FullWidth(), height = picture.FullHeight();
  const auto at = [&](int x, int y) { return picture.pixels[static_cast<size_t>(y * width + x)]; };
  // One that is filled into a corner goes on in the border: what is mixed in at its edge has the edge's colour.
  const bool corners[] = {at(0, 0) >> 24 > 0, at(width - 1, 0) >> 24 > 0, at(0, height - 1) >> 24 > 0,
                          at(width - 1, height - 1) >> 24 > 0};
  const int left = corners[0] || corners[2] ? kBorder : 0, right = corners[1] || corners[3] ? kBorder : 0;
  const int top = corners[0] || corners[1] ? kBorder : 0, bottom = corners[2] || corners[3] ? kBorder : 0;
  std::vector<uint32_t> pixels(static_cast<size_t>(storedWidth * storedHeight));
  for (int y = -top; y < picture.usedHeight + bottom; y++) {
    for (int x = -left; x < picture.usedWidth + right; x++) {
      pixels[static_cast<size_t>((kBorder + y) * storedWidth + kBorder + x)] =
          at(std::clamp(picture.left + x, 0, width - 1), std::clamp(picture.top + y, 0, height - 1));
    }
  }
  StoredPicture stored;
  for (int i = 0; i < PictureLayout::kSizes; i++) {
    if (i > 0) pixels = Halved(pixels, static_cast<size_t>(storedWidth >> (i - 1)));
    stored.pixels += pixels.size();
    stored.packed += engine::PackedPixels::Pack(pixels, static_cast<size_t>(storedWidth >> i));
  }
  return stored;
}
