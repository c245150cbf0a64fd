#include "engine/core/Memory.h"

#include <new>
#include <vector>

namespace engine {

#if defined(__has_feature) && __has_feature(address_sanitizer)
// The sanitizer finds a use after the end only in memory that is really given back.
void* TakeMemory(size_t size) { return ::operator new(size); }
void GiveMemory(void* memory, size_t) { ::operator delete(memory); }
#else
namespace {

constexpr size_t kStep = 32;
constexpr size_t kSizes = 64;

std::vector<void*>* FreeOf(size_t size) {
  static auto* lists = new std::vector<void*>[kSizes];  // not freed at exit: static objects may still give back then
  const size_t index = (size - 1) / kStep;
  return index < kSizes ? &lists[index] : nullptr;
}

}  // namespace

void* TakeMemory(size_t size) {
  std::vector<void*>* free = FreeOf(size);
  if (!free) return ::operator new(size);
  if (free->empty()) return ::operator new((size + kStep - 1) / kStep * kStep);
  void* memory = free->back();
  free->pop_back();
  return memory;
}

void GiveMemory(void* memory, size_t size) {
  if (std::vector<void*>* free = FreeOf(size)) {
    free->push_back(memory);
  } else {
    ::operator delete(memory);
  }
}
#endif

}  // namespace engine
