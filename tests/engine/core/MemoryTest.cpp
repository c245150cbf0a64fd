#include <gtest/gtest.h>

#include <cstring>

#include "Allocations.h"
#include "engine/core/Memory.h"

using namespace engine;

namespace {

TEST(MemoryTest, WhatIsReservedAndWhatIsGivenBackNeedsNoSystem) {
  constexpr size_t kSizes[] = {1, 32, 33, 64, 2048, 2049, 2560, 2561, 4096, 4097, 100'000, 1'000'000};
  GiveMemory(TakeMemory(1), 1);
  ReserveMemory(200 * 1024 * 1024);  // more than any other test
  const long before = Allocations();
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

}  // namespace
