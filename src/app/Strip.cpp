/*
 * Keeps copies of drawn frames in memory and turns them into PNG files. Add appends a frame; Write
 * joins all of them into one sheet through Gather, while WriteEach encodes them one by one. Gather
 * takes the first picture's size for the whole sheet, so there must be at least one picture and
 * all must be equally large.
 */
#include "app/Strip.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "engine/data/Files.h"
#include "engine/draw/Batch.h"
#include "engine/draw/Png.h"

namespace {

constexpr int kGap = 6;  // pixels between pictures

// The grey that looks as bright as the colour.
uint32_t Grey(uint32_t pixel) {
  // Red is the lowest byte, alpha the highest and left as it is. The weights add up to 1000, so
  // white stays 255. Pure red gives 299 * 255 / 1000 = 76, which the factor 0x010101 copies into
  // all three colour bytes.
  const uint32_t red = pixel & 255, green = pixel >> 8 & 255, blue = pixel >> 16 & 255;
  return (pixel & 0xFF000000) | (299 * red + 587 * green + 114 * blue) / 1000 * 0x010101;
}

}  // namespace

void Strip::Add() {
  Picture& picture = pictures.emplace_back();
  picture.pixels = engine::Batch::ReadPixels(picture.width, picture.height);
}

void Strip::Write(const std::string& path, int columns) const {
  const Picture all = Gather(columns);
  engine::Files::Write(path, engine::EncodePng(all.pixels, all.width, all.height));
}

void Strip::WriteEach(const std::string& path) const {
  for (size_t i = 0; i < pictures.size(); i++) {
    const Picture& one = pictures[i];
    engine::Files::Write(fmt::format("{}-{:02}.png", path, i + 1),
                         engine::EncodePng(one.pixels, one.width, one.height));
  }
}

Strip Strip::Greyed() const {
  Strip grey = *this;
  for (Picture& picture : grey.pictures) std::ranges::transform(picture.pixels, picture.pixels.begin(), Grey);
  return grey;
}

Strip::Picture Strip::Gather(int columns) const {
  const int count = static_cast<int>(pictures.size()), width = pictures[0].width, height = pictures[0].height;
  if (columns == 0) {
    // Solves columns * width = rows * height. Twelve pictures of 100 x 200 give the root of 24,
    // rounded up to 5 columns, so 3 rows and a sheet of 524 x 612.
    columns = static_cast<int>(std::ceil(std::sqrt(count * static_cast<double>(height) / width)));
  }
  columns = std::min(columns, count);
  const int rows = (count + columns - 1) / columns;
  Picture all;
  // The last column and row need no gap behind them. Gaps are never written and keep the zeros
  // from resize, so they are transparent.
  all.width = columns * (width + kGap) - kGap;
  all.height = rows * (height + kGap) - kGap;
  all.pixels.resize(static_cast<size_t>(all.width) * static_cast<size_t>(all.height));
  for (int i = 0; i < count; i++) {
    const int left = i % columns * (width + kGap), top = i / columns * (height + kGap);
    for (int y = 0; y < height; y++) {
      std::copy_n(pictures[static_cast<size_t>(i)].pixels.begin() + static_cast<ptrdiff_t>(y) * width, width,
                  all.pixels.begin() + static_cast<ptrdiff_t>(top + y) * all.width + left);
    }
  }
  return all;
}
