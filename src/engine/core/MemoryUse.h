#pragma once
#include <cstddef>

namespace engine {

size_t UnusedMemory();  // of what Memory.h has from the system: who measures growth must not count it as in use

}  // namespace engine
