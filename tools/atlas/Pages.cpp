#include "atlas/Pages.h"

#include <tuple>

namespace {

constexpr int kBlock = 8;         // pixels that the smallest version of a page makes one of: pictures share none
constexpr int kGap = 2 * kBlock;  // one for what a picture fills of it, one for the next picture

}  // namespace

// Rows from the tallest picture down. Returns the number of pages.
int Pack(std::vector<Picture*> pictures) {
  std::sort(pictures.begin(), pictures.end(), [](const Picture* a, const Picture* b) {
    return std::tie(b->usedHeight, b->usedWidth, a->name) < std::tie(a->usedHeight, a->usedWidth, b->name);
  });
  int page = 0, x = kGap, y = kGap, row = 0;
  for (Picture* picture : pictures) {
    if (picture->usedWidth > kPage - 2 * kGap || picture->usedHeight > kPage - 2 * kGap) {
      throw std::runtime_error(picture->name + " is larger than a page");
    }
    if (x + picture->usedWidth + kGap > kPage) x = kGap, y += row + kGap, row = 0;
    if (y + picture->usedHeight + kGap > kPage) page++, x = y = kGap, row = 0;
    picture->page = page;
    picture->x = x;
    picture->y = y;
    const auto whole = [](int size) { return (size + kBlock - 1) / kBlock * kBlock; };
    x += whole(picture->usedWidth) + kGap;
    row = std::max(row, whole(picture->usedHeight));
  }
  return page + 1;
}

// Half as large: of four pixels the mean.
std::vector<uint32_t> Halved(const std::vector<uint32_t>& pixels, size_t side) {
  std::vector<uint32_t> half;
  half.reserve(pixels.size() / 4);
  for (size_t y = 0; y < side; y += 2) {
    for (size_t x = 0; x < side; x += 2) {
      const uint32_t* const first = &pixels[y * side + x];
      uint32_t mean = 0;
      for (int shift = 0; shift < 32; shift += 8) {
        uint32_t sum = 2;
        for (const uint32_t pixel : {first[0], first[1], first[side], first[side + 1]}) sum += pixel >> shift & 0xFF;
        mean |= sum / 4 << shift;
      }
      half.push_back(mean);
    }
  }
  return half;
}

void WritePage(const std::vector<Picture*>& pictures, int page, const fs::path& file) {
  std::vector<uint32_t> pixels(static_cast<size_t>(kPage) * kPage);
  for (const Picture* picture : pictures) {
    if (picture->page != page) continue;
    const int width = picture->FullWidth(), height = picture->FullHeight();
    const auto at = [&](int x, int y) { return picture->pixels[static_cast<size_t>(y * width + x)]; };
    // One that is filled into a corner goes on in the gap: what is mixed in at its edge has the edge's colour.
    const bool corners[] = {at(0, 0) >> 24 > 0, at(width - 1, 0) >> 24 > 0, at(0, height - 1) >> 24 > 0,
                            at(width - 1, height - 1) >> 24 > 0};
    const int left = corners[0] || corners[2] ? kGap / 2 : 0, right = corners[1] || corners[3] ? kGap / 2 : 0;
    const int top = corners[0] || corners[1] ? kGap / 2 : 0, bottom = corners[2] || corners[3] ? kGap / 2 : 0;
    for (int y = -top; y < picture->usedHeight + bottom; y++) {
      for (int x = -left; x < picture->usedWidth + right; x++) {
        pixels[static_cast<size_t>((picture->y + y) * kPage + picture->x + x)] =
            at(std::clamp(picture->left + x, 0, width - 1), std::clamp(picture->top + y, 0, height - 1));
      }
    }
  }
  std::string bytes;
  for (size_t side = kPage; side >= kPage / kBlock; side /= 2) {
    bytes.append(reinterpret_cast<const char*>(pixels.data()), pixels.size() * 4);
    pixels = Halved(pixels, side);
  }
  WriteFile(file, bytes);
}
