#pragma once
#include <cstddef>

namespace engine {

// Of what Memory.h has from the system: who measures growth must not count it as in use.
size_t UnusedMemory();  // what nobody has ever used: for growth while the same goes on
// All but the small pieces that somebody has now: for what is left over when something has ended. Free lists and large
// arrays keep the room of the densest crowd.
size_t SpareMemory();

}  // namespace engine
