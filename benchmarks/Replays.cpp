#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "app/PlayerStart.h"
#include "base/save/SaveLoadManager.h"
#include "player/progress/StageProgressData.h"
#include "run/RecordedRun.h"

namespace fs = std::filesystem;

namespace {

constexpr int kRuns = 20, kStages = 3, kFrameRates[] = {20, 24, 30, 45, 60, 90, 120, 144};
constexpr const char* kBuilds[] = {"develop", "release"};

const fs::path kGame = GAME_FOLDER, kFolder = kGame / "build/replays";

struct Repeat {
  int waves;  // that he got through
  uint64_t recorded, replayed[2];
};

fs::path SaveOf(int stage) { return kFolder / ("stage-" + std::to_string(stage + 1)); }

uint64_t Replay(const std::string& build, const std::string& save, const std::string& input) {
  const std::string program = kGame / "build" / build / "game";
  FILE* const game = popen((program + " --save " + save + " --replay " + input).c_str(), "r");
  unsigned long long hash = 0;
  const bool isRead = game && std::fscanf(game, "%llx", &hash) == 1;
  if (!game || pclose(game) != 0 || !isRead) throw std::runtime_error("the " + build + " build can't replay " + input);
  return hash;
}

void Play(int run, Repeat& repeat) {
  const std::string input = kFolder / (std::to_string(run + 1) + ".input");
  Runs::Forget();
  fs::copy(SaveOf(run % kStages), Runs::Folder(), fs::copy_options::recursive);
  Runs::SetUp(Runs::Folder());
  const auto manner = run % 4 == 0 ? Pilot::Manner::Flees : Pilot::Manner::Gathers;
  repeat.recorded = RecordRun(input, manner, run + 1, kFrameRates[static_cast<size_t>(run) % std::size(kFrameRates)],
                              &PlayerStart::Begin);
  repeat.waves = Saved<StageProgressData>().GetStageProgress(run % kStages);
  for (int i = 0; i < 2; i++) repeat.replayed[i] = Replay(kBuilds[i], SaveOf(run % kStages), input);
}

}  // namespace

bool TellReplays() {
  fs::remove_all(kFolder);
  fs::create_directories(kFolder);
  RunProcesses(kStages, [](int stage) {
    Runs::ComeTo(stage);
    SaveLoadManager::SaveAllDirty();
    fs::copy(Runs::Folder(), SaveOf(stage), fs::copy_options::recursive);
  });
  bool allRepeat = true;
  const std::vector<Repeat> repeats = Gather<Repeat>(kRuns, Play);
  for (int run = 0; run < kRuns; run++) {
    const Repeat& each = repeats[static_cast<size_t>(run)];
    std::string differs;
    for (int i = 0; i < 2; i++) {
      if (each.replayed[i] != each.recorded) differs += std::string(" ") + kBuilds[i];
    }
    allRepeat = allRepeat && differs.empty();
    std::printf("%2d  stage %d, %3d frames a second, %2d waves  %016llx  %s\n", run + 1, run % kStages + 1,
                kFrameRates[static_cast<size_t>(run) % std::size(kFrameRates)], each.waves,
                static_cast<unsigned long long>(each.recorded),
                differs.empty() ? "repeats" : ("differs:" + differs).c_str());
  }
  return allRepeat;
}
