#include "Processes.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <stdexcept>
#include <thread>

#include "Runs.h"

namespace {

[[noreturn]] void RunAndEnd(int number, const std::function<void(int)>& job) {
  int result = 0;
  try {
    job(number);
  } catch (const std::exception& e) {
    std::fprintf(stderr, "%d: %s\n", number + 1, e.what());
    result = 1;
  }
  Runs::Forget();
  std::fflush(stdout);
  _exit(result);
}

}  // namespace

void RunProcesses(int count, const std::function<void(int)>& job) {
  const int most = static_cast<int>(std::max(1u, std::thread::hardware_concurrency()));
  int running = 0, failed = 0;
  const auto await = [&] {
    int status = 0;
    wait(&status);
    running--;
    failed += status != 0;
  };
  std::fflush(stdout);  // or each process would print it again
  for (int i = 0; i < count; i++) {
    if (running == most) await();
    const pid_t child = fork();
    if (child < 0) throw std::runtime_error("no process can be made");
    if (child == 0) RunAndEnd(i, job);
    running++;
  }
  while (running > 0) await();
  if (failed > 0) throw std::runtime_error(std::to_string(failed) + " of " + std::to_string(count) + " failed");
}

void TellAtOnce(const char* fault) {
  if (!*fault) return;
  std::printf("%s\n", fault);
  std::fflush(stdout);
}
