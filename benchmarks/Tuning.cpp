// Finds how hard everybody hits on a stage and what its bosses bear. The hero of these runs never falls, so that each
// of them tells what all parts of the stage cost. From that it is reckoned who would have won had they been harder or
// milder.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <numeric>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "WatchedRun.h"
#include "engine/content/Assets.h"
#include "player/config/StageData.h"

namespace {

using Run = WatchedRun;

constexpr int kRounds = 3;
constexpr float kMostChange = 2.2f;               // in a round: who is hit harder plays otherwise
constexpr float kMost = 4, kLeastOfBoss = 0.65f;  // factors
constexpr float kWins = 2 / 3.0f, kWinsOnFirst = 0.9f, kPasses = 0.85f;  // the last: of the second boss
constexpr float kShortest = 40, kLongest = 75, kUsual = 55;              // seconds that a boss should last
constexpr float kPersons[] = {0.74f, 0.88f, 1, 1.13f, 1.35f};            // how hard blows hit who plays better or worse

// A place is one factor of a stage's `blows`: each ten usual waves, then elites, hordes and bosses up to each boss.
constexpr int kTens = Run::kWaves / PartsData::kUsual, kPlaces = kTens + 3 * Run::kParts,
              kBosses = kPlaces - Run::kParts;
using Factors = std::array<float, kPlaces>;

// What each place shall cost a careful player, in parts of his health. Behind the second boss only the proportions
// count.
constexpr Factors kWanted = {0.02f, 0.08f, 0.13f, 0.17f, 0.19f, 0.2f, 0.35f, 0.4f, 0.45f,  // usual waves
                             0.02f, 0.03f, 0.05f,                                          // elites
                             0.06f, 0.11f, 0.16f,                                          // hordes
                             0.2f,  0.27f, 0.38f};                                         // bosses

int PartOf(int wave) { return wave * Run::kParts / Run::kWaves; }
// Elites share their wave with a usual crowd.
int PlaceOf(const Run& run, int wave) {
  const int role = run.roles[wave];
  return role == Run::Usual || role == Run::Elites ? wave / PartsData::kUsual
                                                   : kTens + (role - 1) * Run::kParts + PartOf(wave);
}
bool IsLate(int place) {
  return place < kBosses && (place < kTens ? place >= 2 * kTens / 3 : place % Run::kParts == Run::kParts - 1);
}

struct Played {
  Run run;
  Factors blows;  // those that it was played with
};

struct Tuned {
  int stage = 0;
  Factors blows{}, health{};  // only the bosses' health is tuned
  std::vector<Played> runs;
  float Wins() const { return stage == 1 ? kWinsOnFirst : kWins; }
};

struct Wound {
  size_t place;
  float lost;  // part of his health
  float With(const Factors& now, const Factors& then) const { return lost * now[place] / then[place]; }
};
struct Second {
  int wave;
  std::array<Wound, 2> wounds;  // by elites, and by all others
  float healed;
};

// Who came with a horde still hurts when its wave is over.
template <class Do>
void ForEachSecond(const Run& run, Do&& tell) {
  constexpr int kLingers = 12;
  int wave = 0, place = 0, until = 0;
  for (int i = 0; i < std::min(static_cast<int>(run.seconds), Run::kMostSeconds); i++) {
    while (wave + 1 < Run::kWaves && run.waves[wave + 1] > 0 && run.waves[wave + 1] <= static_cast<float>(i)) wave++;
    if (run.roles[wave] == Run::Horde) until = i + kLingers;
    if (run.roles[wave] == Run::Horde || run.roles[wave] == Run::Boss || i >= until) place = PlaceOf(run, wave);
    const float toElites = run.lost[i] * run.toElites[i];
    const Wound byElites{static_cast<size_t>(kTens + PartOf(wave)), toElites};
    const Wound byOthers{static_cast<size_t>(place), run.lost[i] - toElites};
    if (!tell({wave, {byElites, byOthers}, run.healed[i]})) return;
  }
}

// What each place would have cost with these blows, on average.
Factors Costs(const Tuned& stage, const Factors& blows) {
  Factors costs{};
  const auto count = static_cast<float>(stage.runs.size());
  for (const auto& [run, then] : stage.runs) {
    ForEachSecond(run, [&](const Second& each) {
      for (const Wound& wound : each.wounds) costs[wound.place] += wound.With(blows, then) / count;
      return true;
    });
  }
  return costs;
}

// The hardest blows by which no single second takes too much, place by place: whoever is felled at once has learned
// nothing. It goes by the worst second of each run, on average.
Factors Limits(const Tuned& stage) {
  constexpr float kMostAtOnce = 0.25f;
  Factors worst{}, limits{};
  for (const auto& [run, then] : stage.runs) {
    Factors most{};
    ForEachSecond(run, [&](const Second& each) {
      for (const auto& [place, lost] : each.wounds) most[place] = std::max(most[place], lost / then[place]);
      return true;
    });
    for (size_t i = 0; i < kPlaces; i++) worst[i] += most[i] / static_cast<float>(stage.runs.size());
  }
  for (size_t i = 0; i < kPlaces; i++) {
    // Whom nobody reaches is no better off with harder blows, either.
    limits[i] = std::min(kMost, kMostAtOnce / std::max(worst[i], 1e-3f));
  }
  return limits;
}

struct Ends {
  float won = 0, passed = 0, low = 0;  // passed: the second boss; low: of those, who had less than 40 % before the last
};

Ends Reckon(const Tuned& stage, const Factors& blows) {
  constexpr int kPart = Run::kWaves / Run::kParts, kLast = Run::kWaves - 1;
  Ends ends;
  for (const auto& [run, then] : stage.runs) {
    for (const float person : kPersons) {
      float health = 1, lowest = 1;
      int reached = 0;
      ForEachSecond(run, [&](const Second& each) {
        for (const Wound& wound : each.wounds) health -= person * wound.With(blows, then);
        if (each.wave >= 2 * kPart && each.wave < kLast) lowest = std::min(lowest, health);
        reached = each.wave;
        if (health <= 0) return false;
        health = std::min(1.0f, health + each.healed);
        return true;
      });
      ends.won += health > 0, ends.passed += reached >= 2 * kPart, ends.low += reached >= 2 * kPart && lowest < 0.4f;
    }
  }
  const float all = static_cast<float>(stage.runs.size() * std::size(kPersons));
  return {ends.won / all, ends.passed / all, ends.low / std::max(1.0f, ends.passed)};
}

// Multiplies some places by what lets so many come through.
template <class Which, class Part>
void Find(const Tuned& stage, Factors& blows, const Factors& limits, Which&& isMeant, Part&& part, float wanted) {
  constexpr float kFarthest = 3;
  const Factors before = blows;
  float mild = 1 / kFarthest, hard = kFarthest;
  for (int i = 0; i < 10; i++) {
    const float middle = std::sqrt(mild * hard);
    for (int place = 0; place < kPlaces; place++) {
      const auto each = static_cast<size_t>(place);
      if (!isMeant(place)) continue;
      blows[each] = std::min(before[each] * middle, limits[each]);
      if (place >= kBosses) blows[each] = std::max(blows[each], kLeastOfBoss);
    }
    (Reckon(stage, blows).*part > wanted ? mild : hard) = middle;
  }
}

void ChangeBlows(Tuned& stage) {
  constexpr float kSure = 6;  // runs that tell as much as what was known before
  const auto count = static_cast<float>(stage.runs.size());
  const Factors costs = Costs(stage, stage.blows), limits = Limits(stage);
  const auto change = [&](float wanted, float cost) {
    return std::clamp(std::pow(wanted / std::max(cost, 0.01f), count / (count + kSure)), 1 / kMostChange, kMostChange);
  };
  for (size_t place = 0; place < kPlaces; place++) {
    float factor = change(kWanted[place], costs[place]);
    if (place < kTens) {  // chance decides much within thirty waves: half of what is found is for all of these
      const size_t first = place / Run::kParts * Run::kParts, last = first + Run::kParts;
      const auto sum = [=](const Factors& all) { return std::accumulate(&all[first], &all[last], 0.0f); };
      factor = std::sqrt(factor * change(sum(kWanted), sum(costs)));
    }
    stage.blows[place] *= factor;
    const float least = place < kBosses ? 1 / kMost : kLeastOfBoss;
    stage.blows[place] = std::max(std::min(stage.blows[place], limits[place]), least);
  }
  const auto isEarly = [](int place) { return !IsLate(place) && place != kPlaces - 1; };
  if (Reckon(stage, stage.blows).passed < kPasses) Find(stage, stage.blows, limits, isEarly, &Ends::passed, kPasses);
  Find(stage, stage.blows, limits, IsLate, &Ends::won, stage.Wins());
}

// On average, the most that he lost within a second: below his health by far, or luck decides.
float WorstSecond(const Tuned& stage, size_t since) {
  float sum = 0;
  for (size_t i = since; i < stage.runs.size(); i++) sum += *std::ranges::max_element(stage.runs[i].run.lost);
  return sum / static_cast<float>(stage.runs.size() - since);
}

void ChangeBosses(Tuned& stage, size_t since) {
  for (size_t i = 0; i < Run::kParts; i++) {
    float seconds = 0;
    for (size_t run = since; run < stage.runs.size(); run++) seconds += stage.runs[run].run.fights[i].seconds;
    seconds /= static_cast<float>(stage.runs.size() - since);
    std::printf(" %.0f s", static_cast<double>(seconds));
    if (seconds > 0 && (seconds < kShortest || seconds > kLongest))
      stage.health[kBosses + i] = std::clamp(stage.health[kBosses + i] * kUsual / seconds, 0.4f, 3.6f);
  }
}

void TellList(const char* name, const float* values, int count, const char* end) {
  std::printf("\"%s\": [", name);
  for (int i = 0; i < count; i++) std::printf("%s%.2g", i > 0 ? ", " : "", static_cast<double>(values[i]));
  std::printf("]%s", end);
}

void TellEnds(const char* when, const Ends& ends) {
  std::printf("; %swon %.0f %%, passed the second boss %.0f %%, low then %.0f %%", when,
              static_cast<double>(100 * ends.won), static_cast<double>(100 * ends.passed),
              static_cast<double>(100 * ends.low));
}

void Tell(const Tuned& stage) {
  std::printf("\nassets/stages/%02d.json\n  \"blows\": { ", stage.stage);
  const float* const blows = stage.blows.data();
  TellList("usual", blows, kTens, ", ");
  TellList("elites", blows + kTens, Run::kParts, ", ");
  TellList("hordes", blows + kTens + Run::kParts, Run::kParts, ", ");
  TellList("bosses", blows + kBosses, Run::kParts, " },\n  \"health\": { ");
  TellList("bosses", stage.health.data() + kBosses, Run::kParts, " }\n");
}

std::shared_ptr<const StageData> Load(int stage) {
  char path[32];
  std::snprintf(path, sizeof(path), "stages/%02d", stage);
  return engine::Assets::Load<StageData>(path);
}

// The lists of a stage's file, in the order of the places.
template <class Parts>
auto ListsOf(Parts& parts) {
  return std::array{std::pair(&parts.usual, kTens), std::pair(&parts.elites, int{Run::kParts}),
                    std::pair(&parts.hordes, int{Run::kParts}), std::pair(&parts.bosses, int{Run::kParts})};
}

Factors Read(const PartsData& parts) {
  Factors factors;
  size_t place = 0;
  for (const auto& [list, count] : ListsOf(parts)) {
    for (int i = 0; i < count; i++) factors[place++] = *list ? (*list)[i] : 1;
  }
  return factors;
}

PartsData Written(const Factors& factors) {
  PartsData parts;
  size_t place = 0;
  for (const auto& [list, count] : ListsOf(parts)) {
    *list = engine::List<float>::New();
    for (int i = 0; i < count; i++) list->Add(factors[place++]);
  }
  return parts;
}

// Plays the stage as if its file had these factors.
void Play(const Tuned& stage, int seed, Run& run) {
  const auto data = Load(stage.stage);  // held, so that the run gets this changed copy
  auto& changed = const_cast<StageData&>(*data);
  changed.blows = Written(stage.blows), changed.health = Written(stage.health);
  changed.stageWaveData = {};
  changed.OnLoaded();
  run.isSpared = true;
  run.Play(stage.stage - 1, "gathers", seed);
}

}  // namespace

void TuneStages(const std::string& range, int count) {
  const auto [first, last] = Runs::Stages(range);
  std::vector<Tuned> stages;
  for (int stage = first + 1; stage <= last + 1; stage++) {
    const auto data = Load(stage);
    stages.push_back({stage, Read(data->blows), Read(data->health), {}});
  }
  for (int round = 0; round < kRounds; round++) {
    const std::vector<Run> runs = Gather<Run>(static_cast<int>(stages.size()) * count, [&](int i, Run& run) {
      Play(stages[static_cast<size_t>(i / count)], round * count + i % count + 1, run);
    });
    for (size_t i = 0; i < stages.size(); i++) {
      Tuned& stage = stages[i];
      const size_t since = stage.runs.size();
      for (size_t run = i * static_cast<size_t>(count); run < (i + 1) * static_cast<size_t>(count); run++)
        stage.runs.push_back({runs[run], stage.blows});
      std::printf("stage %d, %zu runs: costs", stage.stage, stage.runs.size());
      for (const float cost : Costs(stage, stage.blows)) std::printf(" %.0f", static_cast<double>(100 * cost));
      std::printf(" %%, the worst second %.0f %%, bosses last", static_cast<double>(100 * WorstSecond(stage, since)));
      const Ends now = Reckon(stage, stage.blows);
      ChangeBosses(stage, since);
      ChangeBlows(stage);
      TellEnds("", now);
      TellEnds("next ", Reckon(stage, stage.blows));
      Tell(stage);
    }
    std::fflush(stdout);
  }
}
