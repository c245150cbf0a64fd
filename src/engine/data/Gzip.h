#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::string Compress(std::string_view bytes);    // gzip
std::string Decompress(std::string_view bytes);  // throws Error on damaged or cut-off data

// A stretch of a text that was compressed by itself: what stays the same from one file to the next costs nothing again.
struct GzipPart {
  std::string packed;
  uint32_t checksum = 0;
  size_t size = 0;  // of the text
};
GzipPart CompressPart(std::string_view bytes);
std::string JoinParts(const std::vector<const GzipPart*>& parts);  // gzip, of all their texts in a row

}  // namespace engine
