/*
 * Lets a pilot play one run in frames of uneven length, writes down each frame once it is stepped,
 * and hashes the state at the end.
 */
#include "run/RecordedRun.h"

#include "app/Recording.h"
#include "engine/App.h"

uint64_t RecordRun(const std::string& path, Pilot::Manner manner, int seed, int frameRate, void (*prepare)(),
                   double mostSeconds) {
  const auto recorder = Recorder::Start(path, "scenes/UIScene", prepare);
  engine::RandomGenerator unsteady(seed);  // no two frames of a real screen last the same
  Pilot pilot(manner, seed);
  pilot.PlayRun([&] {
    const double delta = static_cast<double>(unsteady.Range(0.8f, 1.2f)) / frameRate;
    // Once the budget has fallen below zero it stays there, so he goes on wanting to quit.
    pilot.quits = (mostSeconds -= delta) < 0;
    engine::App::Step(delta);
    recorder->WriteFrame(delta);
  });
  return HashState();
}
