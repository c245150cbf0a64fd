#include "run/Kills.h"

#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"

namespace {

constexpr int kPlayers = 10;

}  // namespace

bool TellKillAgain(const std::string& kept) {
  const std::string fault = Kills::PlayAgain(Runs::Folder(), kept);
  Runs::Forget();
  std::printf("%s\n", fault.empty() ? "nothing goes wrong" : fault.c_str());
  return fault.empty();
}

bool TellKills(int kills, int onlyPlayer) {
  const auto reports = Gather<Kills::Report>(onlyPlayer ? 1 : kPlayers, [&](int player, Kills::Report& report) {
    report = Kills::Play(Runs::Folder(), (kills + kPlayers - 1) / kPlayers, onlyPlayer ? onlyPlayer : player + 1);
    TellAtOnce(report.fault);
  });
  Kills::Report sum;
  bool isAllThere = true;
  for (const Kills::Report& each : reports) {
    for (int i = 0; i < static_cast<int>(Kills::Moment::count); i++) sum.kills[i] += each.kills[i];
    sum.continuedRuns += each.continuedRuns;
    isAllThere = isAllThere && !*each.fault;
  }
  for (int i = 0; i < static_cast<int>(Kills::Moment::count); i++)
    std::printf("%s %d  ", Kills::kNames[i], sum.kills[i]);
  std::printf("\n%d runs went on\n%s\n", sum.continuedRuns, isAllThere ? "nothing is lost" : "something is lost");
  return isAllThere;
}
