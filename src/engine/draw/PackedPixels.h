#pragma once
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Drawings are mostly the same colour as beside or above. Packed so, they take a fifth of the room and are there again
// as fast as if they were copied: a screen's pictures come within one frame.
class PackedPixels {
 public:
  static std::string Pack(const std::vector<uint32_t>& pixels, size_t width);
  // Unpacks one or several pieces, packed one after another, which fill `pixels`. Throws when they are damaged.
  static void Unpack(std::string_view packed, std::span<uint32_t> pixels);
};

}  // namespace engine
