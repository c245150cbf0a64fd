#pragma once
#include <cstddef>
#include <vector>

namespace engine {

// Memory for what play makes and drops by the thousand, kept in free lists by size. Main thread only.
void* TakeMemory(size_t size);
void GiveMemory(void* memory, size_t size);

// The same for standard containers and std::allocate_shared.
template <class T>
struct FreeListAllocator {
  using value_type = T;
  FreeListAllocator() = default;
  template <class U>
  FreeListAllocator(const FreeListAllocator<U>&) {}
  T* allocate(size_t count) { return static_cast<T*>(TakeMemory(count * sizeof(T))); }
  void deallocate(T* memory, size_t count) { GiveMemory(memory, count * sizeof(T)); }
  bool operator==(const FreeListAllocator&) const { return true; }
};
template <class T>
using FreeListVector = std::vector<T, FreeListAllocator<T>>;

}  // namespace engine
