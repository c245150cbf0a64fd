#include <malloc.h>
#include <time.h>

#include <algorithm>
#include <cstdio>
#include <string>

#include "Bench.h"
#include "Runs.h"
#include "engine/audio/AudioClip.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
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
  engine::Style::Use("kit/style");
}

// All measurements, or those that the arguments name: "start" also stands for "start-new".
static std::vector<Bench*> Wanted(int count, char** arguments) {
  std::vector<Bench*> wanted;
  for (int i = 1; i < count; i++) {
    const std::string name = arguments[i];
    const size_t before = wanted.size();
    std::ranges::copy_if(Bench::All(), std::back_inserter(wanted),
                         [&](const Bench* each) { return each->name == name || each->name.starts_with(name + "-"); });
    if (wanted.size() == before) throw engine::Error(name + " is neither a command nor a figure");
  }
  return count == 1 ? Bench::All() : wanted;
}

// Prints all requested figures. Returns whether they keep their limits.
static bool Measure(std::vector<Bench*> wanted) {
  std::ranges::sort(wanted, {}, &Bench::name);
  bool allHold = true;
  for (const Bench* bench : wanted) {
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
  return allHold;
}

// Returns 0 when all holds, 1 when not.
static int Run(int count, char** arguments) {
  // An argument after the command, or its usual value.
  const auto text = [&](int place, const char* usual) { return place < count ? arguments[place] : usual; };
  const auto number = [&](int place, int usual) { return place < count ? atoi(arguments[place]) : usual; };
  const std::string command = text(1, "");  // the descriptions are in commands.txt
  if (command == "balance") return TellBalance(text(2, ""), text(3, "0-3"), number(4, 16), number(5, 0)), 0;
  if (command == "tune") return TuneStages(text(2, "1"), number(3, 16)), 0;
  if (command == "worth") return TellWorth(text(2, ""), number(3, 8)), 0;
  if (command == "cards") return TellCards(number(2, 1), text(3, "gathers"), number(4, 16), text(5, "")), 0;
  if (command == "builds") return TellBuilds(number(2, 16), text(3, "1-30"), text(4, "")), 0;
  if (command == "evolved") return TellEvolutions(text(2, "")) ? 0 : 1;
  if (command == "rates") return TellRates(text(2, "")) ? 0 : 1;
  if (command == "bodies") return CompareBodies(text(2, "")) ? 0 : 1;
  if (command == "weapons" && count == 2) return TellWeaponFights(), 0;
  if (command == "weapons") return TellWeapons(number(2, 3), number(3, 4)), 0;
  if (command == "spells") return DrawSpells(text(2, "")), 0;
  if (command == "looks") return DrawScreens(text(2, ""), text(3, "")), 0;
  if (command == "chests") return DrawChests(text(2, ""), text(3, "")), 0;
  if (command == "bosses" && std::isdigit(*text(2, ""))) return TellStageBosses(text(2, "")), 0;
  if (command == "bosses") return TellBossFights(text(2, "")), 0;
  if (command == "quests") return TellQuestDays(text(2, "2"), number(3, 8)), 0;
  if (command == "races") return TellRaceRuns(text(2, "9"), number(3, 8)), 0;
  if (command == "encounters") return TellEncounters(number(2, 16)), 0;
  if (command == "boss-rush") return TellBossRushes(number(2, -1)), 0;
  if (command == "replays") return TellReplays(number(2, 2), text(3, "1-30")) ? 0 : 1;
  if (command == "kills" && *text(2, "") == '/') return TellKillAgain(text(2, "")) ? 0 : 1;
  if (command == "kills") return TellKills(number(2, 100), number(3, 0)) ? 0 : 1;
  if (command == "stuck") return TellUnrest(number(2, 200), number(3, 0)) ? 0 : 1;
  if (command == "life") return TellLives(number(2, 30), number(3, 10)) ? 0 : 1;
  if (command == "play")
    return DrawRun(text(2, "gathers"), text(3, "0-460"), number(4, 0), number(5, 1), text(6, "")), 0;
  if (command == "stages") return DrawStages(text(2, ""), text(3, "")), 0;
  if (command == "listen") return RecordRun(text(2, "gathers"), number(3, 1), number(4, 1), text(5, "")), 0;
  return Measure(Wanted(count, arguments)) ? 0 : 1;
}

int main(int count, char** arguments) {
  engine::Assets::AddSource(engine::Sprites::Find);
  engine::Assets::AddSource(engine::AudioClips::Find);
  engine::Assets::SetFolder(std::string(GAME_FOLDER) + "/assets");
  ResetGame();
  int result = 2;
  try {
    result = Run(count, arguments);
  } catch (const std::exception& fault) {  // such as an unknown name
    std::fprintf(stderr, "%s\n", fault.what());
  }
  Runs::Forget();
  return result;
}
