#include <algorithm>
#include <cmath>
#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "WatchedRun.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "player/config/StageData.h"

namespace {

constexpr float kStep = 1.5f, kFinest = 1.03f, kMost = 100;  // factors of the number
constexpr float kWins = 2 / 3.0f, kWinsOnFirst = 0.9f;

std::shared_ptr<const StageData> Load(int stage) {
  char path[32];
  std::snprintf(path, sizeof(path), "stages/%02d", stage);
  return engine::Assets::Load<StageData>(path);
}

int CountWins(int stage, float damage, int count) {
  const std::vector<WatchedRun> runs = Gather<WatchedRun>(count, [&](int i, WatchedRun& run) {
    const auto data = Load(stage);  // the run gets the same one as long as somebody holds it
    const_cast<StageData&>(*data).damageMultiplier = damage;
    run.Play(stage - 1, "gathers", i + 1);
  });
  return static_cast<int>(std::ranges::count_if(runs, &WatchedRun::isWon));
}

}  // namespace

void TuneStage(int stage, int count) {
  const float wanted = static_cast<float>(count) * (stage == 1 ? kWinsOnFirst : kWins);
  const float begin = Load(stage)->damageMultiplier;
  float damage = begin, easy = 0, hard = 0;  // the most that was easy, the least that was hard
  for (;;) {
    if (std::max(damage / begin, begin / damage) > kMost) throw engine::Error("it isn't the blows that decide there");
    const int won = CountWins(stage, damage, count);
    std::printf("\"damageMultiplier\": %.3g  won %d of %d\n", static_cast<double>(damage), won, count);
    std::fflush(stdout);
    const float more = static_cast<float>(won) - wanted;
    if (std::abs(more) < 1) break;
    (more > 0 ? easy : hard) = damage;
    if (easy > 0 && hard > 0 && hard < easy * kFinest) break;  // single runs decide
    damage = easy == 0 ? hard / kStep : hard == 0 ? easy * kStep : std::sqrt(easy * hard);
  }
  std::printf("assets/stages/%02d.json: \"damageMultiplier\": %.3g\n", stage, static_cast<double>(damage));
}
