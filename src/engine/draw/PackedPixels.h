#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// Drawings are mostly the same colour as beside or above. Packed so, they take a fifth of the room and are there again
// as fast as if they were copied: a screen's pictures come within one frame.
class PackedPixels {
 public:
  static std::string Pack(const std::vector<uint32_t>& pixels, size_t width);
  // Of one or several that were packed one after another: so many in all. Throws when they are damaged.
  static std::vector<uint32_t> Unpack(std::string_view packed, size_t count);
};

}  // namespace engine
