#pragma once
#include <string>
#include <string_view>

namespace engine {

std::string Compress(std::string_view bytes);    // gzip
std::string Decompress(std::string_view bytes);  // throws Error on damaged or cut-off data

}  // namespace engine
