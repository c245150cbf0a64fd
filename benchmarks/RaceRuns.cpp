#include <algorithm>
#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/data/ToJson.h"
#include "menu/races/SimulatedRace.h"
#include "partners/brennet/EventRhythm.h"
#include "run/Pilot.h"

namespace {

constexpr const char* kKey = "race";
constexpr int kFirstBoss = 30;  // the wave with which he comes

struct Harvest {
  int wave = 0, all = 0, byFirstBoss = 0;
  float firstSeen = 0;  // seconds into the run
};

TournamentConfigData NextRace() {
  const auto rhythm = engine::Assets::Load<brennet::EventRhythm>("services/events/tournament");
  return engine::FromJsonText<TournamentConfigData>(rhythm->Occurrence("tournament", 0)->ConfigText());
}

void Play(int stage, int seed, Harvest& harvest) {
  engine::Random::Seed(seed);
  Runs::ComeTo(stage);
  EventCollectableInfo things = NextRace().collectableData;
  things.collectableSaveKey = kKey;
  ActiveEvents::Collectables().Add(things);
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const auto lying = Contexts::sharedInstance().game.GetGroup(GameMatcher::EventCollectable);
  Pilot pilot(Pilot::Manner::Gathers, seed);
  pilot.getsUp = false;
  pilot.PlayRun([&] {
    engine::App::Step(1 / 60.0);
    if (!state.hasWave() || !state.hasEventCollectableCollected()) return;
    harvest.wave = state.wave().value + 1;
    harvest.all = state.eventCollectableCollected().value.Get(kKey);
    if (harvest.wave <= kFirstBoss) harvest.byFirstBoss = harvest.all;
    if (harvest.firstSeen == 0 && lying.Count() > 0) harvest.firstSeen = state.time().value;
  });
}

}  // namespace

void TellRaceRuns(const std::string& stages, int runs) {
  const auto [first, last] = Runs::Stages(stages);
  const auto all = Gather<Harvest>((last - first + 1) * runs, [&, first = first](int i, Harvest& harvest) {
    Play(first + i / runs, i % runs + 1, harvest);
  });
  const TournamentConfigData race = NextRace();
  for (int stage = first; stage <= last; stage++) {
    const auto begin = all.begin() + (stage - first) * runs;
    const auto middle = [&](auto Harvest::* figure) {
      std::vector<Harvest> sorted(begin, begin + runs);
      std::ranges::sort(sorted, {}, figure);
      return std::pair(sorted[sorted.size() / 2].*figure, sorted.back().*figure);
    };
    double reckoned = 0;
    for (auto each = begin; each != begin + runs; ++each) {
      for (int i = 0; i < 100; i++) {
        reckoned += SimulatedRace{.config = race, .aiConfig = race.aiConfig, .wave = 1.0 * each->wave}.CollectInRun();
      }
    }
    std::printf(
        "stage %2d: the first lies there after %.0f s, at the latest %.0f s; %d by the first boss, %d in all until "
        "wave "
        "%d; races reckon with %.0f\n",
        stage + 1, static_cast<double>(middle(&Harvest::firstSeen).first),
        static_cast<double>(middle(&Harvest::firstSeen).second), middle(&Harvest::byFirstBoss).first,
        middle(&Harvest::all).first, middle(&Harvest::wave).first, reckoned / 100 / runs);
  }
}
