#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <thread>
#include <vector>

#include "Allocations.h"
#include "engine/core/Memory.h"
#include "engine/core/MemoryUse.h"

using namespace engine;

namespace {

TEST(MemoryTest, WhatIsReservedAndWhatIsGivenBackNeedsNoSystem) {
  constexpr size_t kSizes[] = {1, 32, 33, 64, 2048, 2049, 2560, 2561, 4096, 4097, 100'000, 1'000'000};
  GiveMemory(TakeMemory(1), 1);
  ReserveMemory(200 * 1024 * 1024);  // more than any other test uses
  const long before = Allocations();
  ReserveMemory(200 * 1024 * 1024);  // so much is reserved already
  for (int round = 0; round < 200; round++) {
    void* taken[std::size(kSizes)];
    for (size_t i = 0; i < std::size(kSizes); i++) {
      taken[i] = TakeMemory(kSizes[i]);
      if (kSizes[i] % 64 == 0) EXPECT_EQ(reinterpret_cast<uintptr_t>(taken[i]) % 64, 0);
      std::memset(taken[i], static_cast<int>(i), kSizes[i]);
    }
    for (size_t i = 0; i < std::size(kSizes); i++) {
      const auto* bytes = static_cast<const unsigned char*>(taken[i]);
      EXPECT_EQ(bytes[0], i);
      EXPECT_EQ(bytes[kSizes[i] - 1], i);
      GiveMemory(taken[i], kSizes[i]);
    }
  }
  EXPECT_EQ(Allocations(), before);
}

// Pieces of memory never overlap, whatever their number and thread.
TEST(MemoryTest, NobodyGetsWhatAnotherStillHas) {
  struct Piece {
    unsigned char* memory;
    size_t size;
    unsigned char mark;
  };
  std::vector<Piece> pieces;
  const auto take = [&pieces] {
    std::mt19937 random(static_cast<unsigned>(pieces.size()));
    ReserveMemory(100'000);
    for (int i = 0; i < 20'000; i++) {
      if (!pieces.empty() && random() % 3 == 0) {
        std::swap(pieces[random() % pieces.size()], pieces.back());
        GiveMemory(pieces.back().memory, pieces.back().size);
        pieces.pop_back();
      } else {
        const size_t size = random() % 50 == 0 ? random() % 300'000 : random() % 500;
        pieces.push_back({static_cast<unsigned char*>(TakeMemory(size)), size, static_cast<unsigned char>(random())});
        std::memset(pieces.back().memory, pieces.back().mark, size);
      }
    }
  };
  std::thread(take).join();
  take();
  int wrong = 0;
  for (const Piece& each : pieces) {
    for (size_t i = 0; i < each.size; i++) wrong += each.memory[i] != each.mark;
    GiveMemory(each.memory, each.size);
  }
  EXPECT_EQ(wrong, 0);
}

#if !__has_feature(address_sanitizer)
// A leak must not hide in what was reserved, nor look like the room that a crowd has left behind.
TEST(MemoryTest, WhatSomebodyHasInSmallPiecesIsNotSpare) {
  for (const size_t size : {2000, 100'000}) GiveMemory(TakeMemory(size), size);  // free lists have both
  const size_t before = SpareMemory();
  void *const piece = TakeMemory(2000), *const array = TakeMemory(100'000);
  EXPECT_EQ(before - SpareMemory(), 2016);
  GiveMemory(array, 100'000);
  GiveMemory(piece, 2000);
  EXPECT_EQ(SpareMemory(), before);
}
#endif

}  // namespace
