#include <malloc.h>
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <string>

#include "Bench.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Assets.h"
#include "engine/core/MemoryUse.h"
#include "engine/core/Scene.h"
#include "engine/core/Static.h"
#include "engine/core/Task.h"
#include "engine/core/Tweens.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Style.h"

std::vector<Bench*>& Bench::All() {
  static std::vector<Bench*> all;
  return all;
}

double ProcessorTime() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

double MemoryInUse() {
  const struct mallinfo2 info = mallinfo2();
  return static_cast<double>(info.uordblks + info.hblkhd - engine::UnusedMemory()) / (1024 * 1024);
}

void ResetGame() {
  engine::Tweens::KillAll();
  engine::Tasks::EndAll();
  engine::Scene::UnloadAll();
  engine::StaticBase::ResetAll();
}

// Whether one of the arguments names it: "start" also stands for "start-new".
bool IsWanted(const std::string& name, int count, char** arguments) {
  return count == 1 || std::any_of(arguments + 1, arguments + count, [&name](const std::string& each) {
           return name == each || name.starts_with(each + "-");
         });
}

int main(int count, char** arguments) {
  engine::Assets::AddSource(engine::Sprites::Find);
  engine::Assets::AddSource(engine::AudioClips::Find);
  engine::Assets::SetFolder(std::string(GAME_FOLDER) + "/assets");
  engine::Style::Use("kit/style");
  std::sort(Bench::All().begin(), Bench::All().end(), [](const Bench* a, const Bench* b) { return a->name < b->name; });
  if (count > 1 && std::string(arguments[1]) == "balance") {
    TellBalance(count > 2 ? arguments[2] : "", count > 3 ? atoi(arguments[3]) : 0, count > 4 ? atoi(arguments[4]) : 16);
    return 0;
  }
  if (count > 1 && std::string(arguments[1]) == "spells") return DrawSpells(count > 2 ? arguments[2] : ""), 0;
  if (count > 1 && std::string(arguments[1]) == "cards") {
    TellCards(count > 2 ? atoi(arguments[2]) : 1, count > 3 ? arguments[3] : "gathers");
    return 0;
  }
  if (count == 2 && std::string(arguments[1]) == "replays") return TellReplays() ? 0 : 1;
  if (count > 1 && std::string(arguments[1]) == "kills") {
    return TellKills(count > 2 ? atoi(arguments[2]) : 100, count > 3 ? atoi(arguments[3]) : 0) ? 0 : 1;
  }
  if (count > 1 && std::string(arguments[1]) == "stuck")
    return TellUnrest(count > 2 ? atoi(arguments[2]) : 200) ? 0 : 1;
  if (count == 2 && std::string(arguments[1]) == "bosses") return TellBossFights(), 0;
  if (count == 2 && std::string(arguments[1]) == "encounters") return TellEncounters(), 0;
  if (count == 2 && std::string(arguments[1]) == "boss-rush") return TellBossRushes(), 0;
  if (count > 1 && std::string(arguments[1]) == "play") {
    DrawRun(count > 2 ? arguments[2] : "gathers", count > 3 ? arguments[3] : "0-460",
            count > 4 ? atoi(arguments[4]) : 0, count > 5 ? atoi(arguments[5]) : 1, count > 6 ? arguments[6] : "");
    return 0;
  }
  if (count > 1 && std::string(arguments[1]) == "listen") {
    RecordRun(count > 2 ? arguments[2] : "gathers", count > 3 ? atoi(arguments[3]) : 1,
              count > 4 ? atoi(arguments[4]) : 1, count > 5 ? arguments[5] : "");
    return 0;
  }
  bool allHold = true;
  for (const Bench* bench : Bench::All()) {
    if (!IsWanted(bench->name, count, arguments)) continue;
    double best = 1e300;
    for (int i = 0; i < 3; i++) {
      best = std::min(best, bench->measure());
      ResetGame();
    }
    const bool holds = best <= bench->bar;
    allHold = allHold && holds;
    std::printf("%-16s %10.3f   bar %8.3f   %-11s  %s\n", bench->name.c_str(), best, bench->bar,
                holds ? "holds" : "falls short", bench->what.c_str());
    std::fflush(stdout);
  }
  return allHold ? 0 : 1;
}
