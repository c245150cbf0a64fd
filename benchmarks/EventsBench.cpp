#include <filesystem>

#include "Bench.h"
#include "Program.h"
#include "engine/App.h"
#include "partners/analytics/EventFile.h"
#include "player/progress/TrackingEventData.h"

namespace {

const Bench events("events", "ms, 100 events of all lengths are told in one frame", 5, [] {
  const auto folder = std::filesystem::temp_directory_path() / "game-benchmarks";
  Program::Start(folder.string());
  EventFile::Begin();
  engine::App::Step(0.02);
  const double start = ProcessorTime();
  for (int i = 0; i < 20; i++) {
    for (int n = 0; n < 3; n++) {
      TrackingEventData::SendCurrencyChangeEvent(ContextCategory::EndStage, "Gain", "Gold", i);
    }
    TrackingEventData::RewardCollected(ContextCategory::EndStage, {});
    TrackingEventData::SendPlayerStateEvent();
  }
  const double seconds = ProcessorTime() - start;
  std::filesystem::remove_all(folder);
  return seconds * 1000;
});

}  // namespace
