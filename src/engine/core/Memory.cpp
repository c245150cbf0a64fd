#include "engine/core/Memory.h"

#include <sys/mman.h>

#include <algorithm>
#include <bit>
#include <new>

#include "engine/core/MemoryUse.h"

namespace engine {

constexpr size_t kLine = 64;  // of the processor's cache: pieces that fill some begin with one

#if defined(__has_feature) && __has_feature(address_sanitizer)
// The sanitizer finds a use after the end only in memory that is really given back. It also compares the sizes.
void* TakeMemory(size_t size) { return ::operator new(size, std::align_val_t(kLine)); }
void GiveMemory(void* memory, size_t size) { ::operator delete(memory, size, std::align_val_t(kLine)); }
void ReserveMemory(size_t) {}
size_t UnusedMemory() { return 0; }
size_t SpareMemory() { return 0; }
#else
namespace {

constexpr size_t kStep = 32, kSmall = 2048;  // sizes up to there differ by a step, larger ones by a quarter
constexpr size_t kSmallSizes = kSmall / kStep, kSizes = kSmallSizes + 4 * 40;
constexpr size_t kBlock = 64 * 1024;  // the least that is asked of the system at once
constexpr size_t kPage = 2 * 1024 * 1024;

struct Free {
  Free* next;
};

struct Store {
  Free* lists[kSizes];
  char* rest;  // the free part of the last block
  size_t left;
  size_t owned;  // bytes in all blocks
  size_t small;  // bytes of small pieces in use; pieces freed by another thread are counted there
};
constinit thread_local Store store{};

struct Size {
  size_t list, bytes;
};
Size SizeFor(size_t size) {
  size = std::max<size_t>(size, 1);
  if (size <= kSmall) return {(size - 1) / kStep, (size + kStep - 1) / kStep * kStep};
  const auto power = static_cast<size_t>(std::bit_width(size - 1)) - 1, quarter = size_t{1} << (power - 2);
  const size_t quarters = (size - 1) / quarter + 1;  // 5 to 8
  return {kSmallSizes + (power - std::bit_width(kSmall) + 1) * 4 + quarters - 5, quarters * quarter};
}

// A large block is made of large pages: a crowd lies all over it, and the processor knows few pages by heart.
void AskSystem(size_t bytes) {
  const size_t unit = bytes < kPage ? kLine : kPage;
  bytes = (bytes + unit - 1) / unit * unit;
  store.rest = static_cast<char*>(::operator new(bytes, std::align_val_t(unit)));
  if (unit == kPage) madvise(store.rest, bytes, MADV_HUGEPAGE);
  store.left = bytes;
  store.owned += bytes;
}

void* Cut(size_t bytes) {
  store.left -= bytes;
  return std::exchange(store.rest, store.rest + bytes);
}

}  // namespace

void* TakeMemory(size_t size) {
  const auto [list, bytes] = SizeFor(size);
  if (bytes <= kSmall) store.small += bytes;
  if (Free* first = store.lists[list]) {
    store.lists[list] = first->next;
    return first;
  }
  if (store.left < bytes + kLine) AskSystem(std::max(bytes + kLine, kBlock));
  if (bytes % kLine == 0) Cut(store.left % kLine);
  return Cut(bytes);
}

void GiveMemory(void* memory, size_t size) {
  const auto [list, bytes] = SizeFor(size);
  if (bytes <= kSmall) store.small -= bytes;
  store.lists[list] = new (memory) Free{store.lists[list]};
}

void ReserveMemory(size_t bytes) {
  if (store.owned < bytes) AskSystem(bytes - store.owned);
}

size_t UnusedMemory() { return store.left; }
size_t SpareMemory() { return store.owned - store.small; }
#endif

}  // namespace engine
