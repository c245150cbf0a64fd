#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "WatchedRun.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"

namespace {

constexpr int kRounds = 4;
constexpr float kMostChange = 2;  // in a round: who is hit harder plays otherwise
constexpr float kMilder = 0.87f;
constexpr float kWins = 2 / 3.0f, kWinsOnFirst = 0.9f;
constexpr int kBosses[] = {29, 59, 89};                      // waves of the bosses
constexpr float kShortest = 40, kLongest = 75, kUsual = 57;  // seconds that a boss should last

struct Tuned {
  int stage;
  float damage;
  float health[std::size(kBosses)];  // health of each boss, as its wave multiplies it
  bool isDone;
};

std::shared_ptr<const StageData> Load(int stage) {
  char path[32];
  std::snprintf(path, sizeof(path), "stages/%02d", stage);
  return engine::Assets::Load<StageData>(path);
}

// Runs lost before a boss tell nothing of how long it lasts. A boss that nobody has beaten keeps its health.
bool ChangeBosses(Tuned& each, const std::vector<WatchedRun>& runs) {
  bool areRight = true;
  for (size_t i = 0; i < std::size(kBosses); i++) {
    float seconds = 0, beaten = 0;
    for (const WatchedRun& run : runs) {
      if (run.isWon || run.wave > kBosses[i] + 1) seconds += run.fights[i].seconds, beaten++;
    }
    if (beaten == 0) continue;
    seconds /= beaten;
    std::printf("  boss %zu: %.0f s with \"healthMultiplier\": %.2g", i + 1, static_cast<double>(seconds),
                static_cast<double>(each.health[i]));
    if (seconds >= kShortest && seconds <= kLongest) continue;
    areRight = false;
    each.health[i] *= std::clamp(kUsual / seconds, 1 / kMostChange, kMostChange);
  }
  std::printf("\n");
  return areRight;
}

// Each run tells how hard the blows might have been: so many of them should be lost.
void Change(Tuned& each, std::vector<WatchedRun> runs) {
  const auto count = static_cast<float>(runs.size());
  const float wins = each.stage == 1 ? kWinsOnFirst : kWins;
  const auto won = static_cast<float>(std::ranges::count_if(runs, &WatchedRun::isWon));
  std::printf("stage %d: \"damageMultiplier\": %.3g  won %.0f of %.0f\n", each.stage, static_cast<double>(each.damage),
              static_cast<double>(won), static_cast<double>(count));
  const bool areBossesRight = ChangeBosses(each, runs), isDamageRight = std::abs(won - wins * count) < 1;
  each.isDone = areBossesRight && isDamageRight;
  if (isDamageRight) return;
  std::ranges::sort(runs, {}, &WatchedRun::bears);
  const size_t last = runs.size() - 1, lost = std::min(last, static_cast<size_t>(std::lround((1 - wins) * count)));
  float blows = std::sqrt(runs[lost].bears * runs[lost > 0 ? lost - 1 : 0].bears);
  if (won < wins * count) blows = std::min(blows, kMilder);  // who falls doesn't tell how much too hard they were
  each.damage *= std::clamp(blows, 1 / kMostChange, kMostChange);
}

}  // namespace

void TuneStages(const std::string& range, int count) {
  const auto [first, last] = Runs::Stages(range);
  std::vector<Tuned> stages;
  for (int stage = first + 1; stage <= last + 1; stage++) {
    const auto data = Load(stage);
    Tuned& each = stages.emplace_back(stage, data->damageMultiplier);
    for (size_t i = 0; i < std::size(kBosses); i++) each.health[i] = data->stageWaveData[kBosses[i]].healthMultiplier;
  }
  for (int round = 0; round < kRounds; round++) {
    std::vector<Tuned*> open;
    for (Tuned& each : stages) {
      if (!each.isDone) open.push_back(&each);
    }
    const int all = static_cast<int>(open.size()) * count;
    const std::vector<WatchedRun> runs = Gather<WatchedRun>(all, [&](int i, WatchedRun& run) {
      const Tuned& each = *open[static_cast<size_t>(i / count)];
      const auto data = Load(each.stage);  // held, so that the run gets this changed copy
      const_cast<StageData&>(*data).damageMultiplier = each.damage;
      for (size_t boss = 0; boss < std::size(kBosses); boss++)
        data->stageWaveData[kBosses[boss]].healthMultiplier = each.health[boss];
      run.Play(each.stage - 1, "gathers", i % count + 1);
    });
    for (size_t i = 0; i < open.size(); i++) {
      const auto begin = runs.begin() + static_cast<std::ptrdiff_t>(i) * count;
      Change(*open[i], {begin, begin + count});
    }
    std::fflush(stdout);
  }
  for (const Tuned& each : stages) {
    std::printf("assets/stages/%02d.json: \"damageMultiplier\": %.3g; \"healthMultiplier\" of its bosses:", each.stage,
                static_cast<double>(each.damage));
    for (const float health : each.health) std::printf(" %.2g", static_cast<double>(health));
    std::printf("%s\n", each.isDone ? "" : "  (not tried)");
  }
}
