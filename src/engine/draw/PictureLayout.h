#pragma once

namespace engine {

// How tools/atlas stores a picture, and how it lies on a page of the graphics card: in several sizes, each half of the
// one before, for smooth shrinking, and with so many pixels around it that the smallest size has one.
struct PictureLayout {
  static constexpr int kSizes = 4, kBorder = 8;
  static constexpr int kPage = 2048;  // side of a page in pixels: no picture is larger
  // A side with its border on both ends, in whole pixels of the smallest size.
  static constexpr int WithBorder(int side) { return (side + kBorder - 1) / kBorder * kBorder + 2 * kBorder; }
};

}  // namespace engine
