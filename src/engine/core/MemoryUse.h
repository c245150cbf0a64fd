#pragma once
#include <cstddef>

namespace engine {

// Memory that Memory.h has from the system, but nobody uses: who measures growth must leave it out.
size_t UnusedMemory();  // allocated, but never used yet: room to grow without new memory
// All but the small pieces that somebody has now: for what is left over when something has ended. Free lists and large
// arrays keep the room of the densest crowd.
size_t SpareMemory();

}  // namespace engine
