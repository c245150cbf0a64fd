#include "run/RecordedRun.h"

#include "app/Recording.h"
#include "engine/App.h"

uint64_t RecordRun(const std::string& path, Pilot::Manner manner, int seed, int frameRate, void (*prepare)()) {
  const auto recorder = Recorder::Start(path, "scenes/UIScene", prepare);
  engine::RandomGenerator unsteady(seed);  // no two frames of a real screen last the same
  Pilot(manner, seed).PlayRun([&] {
    const double delta = static_cast<double>(unsteady.Range(0.8f, 1.2f)) / frameRate;
    engine::App::Step(delta);
    recorder->WriteFrame(delta);
  });
  return HashState();
}
