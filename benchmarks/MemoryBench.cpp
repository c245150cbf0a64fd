#include <fstream>

#include "Bench.h"
#include "engine/App.h"
#include "engine/content/SceneLoading.h"

using namespace engine;

namespace {

constexpr double kMegabyte = 1024 * 1024;

double Resident() {
  size_t size = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> size >> resident;
  return static_cast<double>(resident) * 4096 / kMegabyte;
}

void PlayField(int seconds) {
  for (int i = 0; i < seconds * 30; i++) App::Step(1.0 / 30);
}

const Bench memory("memory", "MB, the whole program in a field with 1,000 creatures, without drawing", 300, [] {
  LoadSceneNow("scenes/Field");
  PlayField(5);
  return Resident();
});

const Bench growth("memory-growth", "MB, what two more minutes of it need after the first", 0.1, [] {
  LoadSceneNow("scenes/Field");
  PlayField(60);
  const double before = MemoryInUse();
  PlayField(120);
  return MemoryInUse() - before;
});

}  // namespace
