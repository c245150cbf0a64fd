#include "engine/core/Tracked.h"

#include <new>
#include <vector>

namespace engine {
namespace {

constexpr size_t kStep = 32;
constexpr size_t kSizes = 64;

// Not freed at exit: static objects may still hold a Ref then.
std::vector<Life*>& FreeLives() {
  static auto* lives = new std::vector<Life*>;
  return *lives;
}

std::vector<void*>* FreeMemory(size_t size) {
  static auto* lists = new std::vector<void*>[kSizes];
  size_t index = (size - 1) / kStep;
  return index < kSizes ? &lists[index] : nullptr;
}

}  // namespace

#if defined(__has_feature) && __has_feature(address_sanitizer)
// The sanitizer finds a use after the end only in memory that is really given back.
void* Tracked::operator new(size_t size) { return ::operator new(size); }
void Tracked::operator delete(void* memory, size_t) { ::operator delete(memory); }
#else
void* Tracked::operator new(size_t size) {
  std::vector<void*>* free = FreeMemory(size);
  if (!free) return ::operator new(size);
  if (free->empty()) return ::operator new((size + kStep - 1) / kStep * kStep);
  void* memory = free->back();
  free->pop_back();
  return memory;
}

void Tracked::operator delete(void* memory, size_t size) {
  if (std::vector<void*>* free = FreeMemory(size)) {
    free->push_back(memory);
  } else {
    ::operator delete(memory);
  }
}
#endif

Tracked::Tracked() {
  std::vector<Life*>& free = FreeLives();
  if (free.empty()) {
    constexpr int kBatch = 256;
    Life* batch = new Life[kBatch];
    for (int i = kBatch; i-- > 0;) free.push_back(batch + i);
  }
  life = free.back();
  free.pop_back();
}

Tracked::~Tracked() {
  life->generation++;
  FreeLives().push_back(life);
}

}  // namespace engine
