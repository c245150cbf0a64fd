#include "run/Unrest.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"

namespace {

constexpr int kRunsOfOne = 10;
constexpr float kMostSeconds = 600;
constexpr double kMostGrowth = 2;  // megabytes: growth for one player may be chance, but not the mean of all

// Every tenth plays under the sanitizers.
bool IsSanitized(int player) { return player % 10 == 0; }

void PlaySanitized(int runs, int player, Unrest::Report& report) {
  const std::string command =
      fmt::format("RUNS={} PLAYER={} {}/build/sanitize/tests --gtest_filter='UnrestTest.*' --gtest_brief=1 1>&2", runs,
                  player, GAME_FOLDER);
  if (std::system(command.c_str()) != 0) std::strcpy(report.fault, ("failed: " + command).c_str());
  report.runs = runs;
}

}  // namespace

bool TellUnrest(int runs, int onlyPlayer) {
  const int ofEach = std::min(runs, kRunsOfOne), players = onlyPlayer ? 1 : (runs + kRunsOfOne - 1) / kRunsOfOne;
  const auto reports = Gather<Unrest::Report>(players, [&](int number, Unrest::Report& report) {
    const int player = onlyPlayer ? onlyPlayer : number + 1;
    if (IsSanitized(player)) {
      PlaySanitized(ofEach, player, report);
    } else {
      report = Unrest::Play(Runs::Folder(), ofEach, player, kMostSeconds);
    }
    TellAtOnce(report.fault);
  });
  Unrest::Report sum;
  bool isFine = true;
  int measured = 0;
  for (const Unrest::Report& each : reports) {
    sum.runs += each.runs, sum.continued += each.continued, sum.pauses += each.pauses, sum.sizes += each.sizes;
    sum.seconds += each.seconds;
    sum.growth += each.growth, measured += each.growth != 0;  // under the sanitizers no growth is measured
    isFine = isFine && !*each.fault;
  }
  const double growth = sum.growth / std::max(measured, 1);
  std::printf("%d runs in %.0f minutes of play: closed and continued %d times, paused %d times, %d window sizes\n",
              sum.runs, sum.seconds / 60, sum.continued, sum.pauses, sum.sizes);
  std::printf("%.1f MB more are in use after a player's last run than after his first, of %.0f that may be\n", growth,
              kMostGrowth);
  return isFine && (onlyPlayer || growth <= kMostGrowth);
}
