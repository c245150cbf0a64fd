#pragma once
#include <cstdint>
#include <vector>

namespace engine {

// A drawn glyph as distances from its edge: see Texture::Kind::Distance. Around it there is as much room as distances
// and its shadow need.
struct Distances {
  int width = 0, height = 0;
  std::vector<uint8_t> values;

  // `covered` says how much of each pixel the glyph covers, rows from the top.
  Distances(const uint8_t* covered, int width, int height, int pitch);
};

}  // namespace engine
