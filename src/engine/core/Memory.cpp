#include "engine/core/Memory.h"

#include <new>
#include <utility>

namespace engine {

#if defined(__has_feature) && __has_feature(address_sanitizer)
// The sanitizer finds a use after the end only in memory that is really given back.
void* TakeMemory(size_t size) { return ::operator new(size); }
void GiveMemory(void* memory, size_t) { ::operator delete(memory); }
#else
namespace {

constexpr size_t kStep = 32, kSizes = 64;
constexpr size_t kAtOnce = 64;  // pieces, so that play that still grows hardly ever asks for more

struct Free {
  Free* next;
};
Free* lists[kSizes];

Free** FreeOf(size_t size) {
  const size_t index = (size - 1) / kStep;
  return index < kSizes ? &lists[index] : nullptr;
}

void Fill(Free*& free, size_t size) {
  const size_t step = (size + kStep - 1) / kStep * kStep;
  char* pieces = static_cast<char*>(::operator new(step * kAtOnce));
  for (size_t i = kAtOnce; i-- > 0;) free = new (pieces + i * step) Free{free};
}

}  // namespace

void* TakeMemory(size_t size) {
  Free** free = FreeOf(size);
  if (!free) return ::operator new(size);
  if (!*free) Fill(*free, size);
  return std::exchange(*free, (*free)->next);
}

void GiveMemory(void* memory, size_t size) {
  if (Free** free = FreeOf(size)) {
    *free = new (memory) Free{*free};
  } else {
    ::operator delete(memory);
  }
}
#endif

}  // namespace engine
