#pragma once
#include <cstdint>
#include <string>
#include <vector>

namespace engine {

std::string EncodePng(const std::vector<uint32_t>& pixels, int width, int height);  // rows from the top

}  // namespace engine
