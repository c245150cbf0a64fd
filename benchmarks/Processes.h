#pragma once
#include <sys/mman.h>

#include <functional>
#include <type_traits>
#include <vector>

// The game's state is global: who plays several runs at once gives each a process of its own, as many at a time as
// there are cores. Throws when one of them fails.
void RunProcesses(int count, const std::function<void(int)>& job);

// Prints a fault at once, since other jobs may run for an hour. An empty one is ignored.
void TellAtOnce(const char* fault);  // an empty fault is ignored

// Runs jobs in processes of their own, and gathers their results.
template <class Result>
std::vector<Result> Gather(int count, const std::function<void(int, Result&)>& job) {
  static_assert(std::is_trivially_copyable_v<Result>, "it is handed over as bytes");
  const size_t size = sizeof(Result) * static_cast<size_t>(count);
  auto* const shared =
      static_cast<Result*>(mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0));
  RunProcesses(count, [&](int i) { job(i, shared[i] = Result()); });
  std::vector<Result> results(shared, shared + count);
  munmap(shared, size);
  return results;
}
