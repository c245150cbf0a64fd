#pragma once
#include <cstddef>

namespace engine {

// Memory for what play makes and drops by the thousand, kept in free lists by size. Main thread only.
void* TakeMemory(size_t size);
void GiveMemory(void* memory, size_t size);

}  // namespace engine
