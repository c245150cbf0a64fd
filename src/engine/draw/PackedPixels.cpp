#include "engine/draw/PackedPixels.h"

#include <algorithm>
#include <cstring>

#include "engine/core/Error.h"

namespace engine {
namespace {

constexpr size_t kMost = 65535;

// Some new pixels, which follow it, then some that repeat earlier ones.
struct Step {
  uint16_t fresh, repeated, distance;
};

}  // namespace

std::string PackedPixels::Pack(const std::vector<uint32_t>& pixels, size_t width) {
  std::string packed;
  size_t fresh = 0, place = 0;
  const auto add = [&](size_t repeated, size_t distance) {
    const Step step{static_cast<uint16_t>(fresh), static_cast<uint16_t>(repeated), static_cast<uint16_t>(distance)};
    packed.append(reinterpret_cast<const char*>(&step), sizeof(step));
    packed.append(reinterpret_cast<const char*>(pixels.data() + place - fresh), fresh * 4);
    place += repeated;
    fresh = 0;
  };
  const auto countAs = [&](size_t distance) {
    if (distance > place) return size_t{0};
    size_t count = 0;
    while (count < kMost && place + count < pixels.size() && pixels[place + count] == pixels[place + count - distance])
      count++;
    return count;
  };
  while (place < pixels.size()) {
    const size_t asBeside = countAs(1), asAbove = countAs(width);
    if (std::max(asBeside, asAbove) > 1) {
      asBeside >= asAbove ? add(asBeside, 1) : add(asAbove, width);
    } else {
      if (fresh == kMost) add(0, 1);
      fresh++, place++;
    }
  }
  if (fresh > 0) add(0, 1);
  return packed;
}

void PackedPixels::Unpack(std::string_view packed, std::span<uint32_t> pixels) {
  size_t place = 0;
  const auto demand = [](bool isSound) {
    if (!isSound) throw Error("packed pixels are damaged");
  };
  while (!packed.empty()) {
    Step step;
    demand(packed.size() >= sizeof(step));
    std::memcpy(&step, packed.data(), sizeof(step));
    packed.remove_prefix(sizeof(step));
    const size_t bytes = size_t{step.fresh} * 4;
    demand(packed.size() >= bytes && pixels.size() - place >= size_t{step.fresh} + step.repeated);
    if (bytes > 0) std::memcpy(pixels.data() + place, packed.data(), bytes);
    packed.remove_prefix(bytes);
    place += step.fresh;
    if (step.repeated == 0) continue;
    demand(step.distance > 0 && step.distance <= place);
    const auto to = pixels.begin() + static_cast<ptrdiff_t>(place);
    if (step.distance == 1) {
      std::fill_n(to, step.repeated, to[-1]);
    } else {  // no more at once than is there already
      for (ptrdiff_t done = 0, part; done < step.repeated; done += part) {
        part = std::min<ptrdiff_t>(step.repeated - done, step.distance);
        std::copy_n(to + done - step.distance, part, to + done);
      }
    }
    place += step.repeated;
  }
  demand(place == pixels.size());
}

}  // namespace engine
