/*
 * Finds out which spells and fusions win more often than others by playing many planned runs and
 * comparing their victories. TellBuilds plays the plans, first sums up victories by stage, then
 * credits each run to the spells it had and to the fusion it aimed for. Since stages differ in
 * difficulty, a Share sets its victories against those usual on the same stages. TellStage prints
 * the stages and Tell the ranked spells.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <map>

#include "Bench.h"
#include "Plans.h"
#include "Processes.h"
#include "Runs.h"
#include "WatchedRun.h"
#include "run/spells/AllSkills.h"

namespace {

constexpr int kEnough = 30;         // runs with a spell, for its share of victories to count
constexpr float kMostApart = 1.5f;  // how many times as often as with another

struct Share {
  float runs = 0, won = 0;
  float usual = 0;  // victories to expect: those of as many runs on the same stages, with any spell

  // Needs at least one run. That holds because TellBuilds creates a Share only when it adds a run
  // to it.
  float Part() const { return won / runs; }
  // Without any usual victories there is nothing to compare with, and 1 stands for neither better
  // nor worse. Winning 7 times where 5 were usual gives 1.4.
  float BesideUsual() const { return usual > 0 ? won / usual : 1; }
  // The 95% confidence interval.
  std::pair<float, float> Bounds() const {
    constexpr float z = 1.96f;
    // This is the Wilson interval, which stays within 0 and 1 and keeps a width even without a
    // victory. For 8 of 10 the middle is 0.717 and the reach 0.227, so it spans 49% to 94%; for 0
    // of 10 it spans 0% to 28%.
    const float middle = (Part() + z * z / (2 * runs)) / (1 + z * z / runs);
    const float reach = z / (1 + z * z / runs) * std::sqrt(Part() * (1 - Part()) / runs + z * z / (4 * runs * runs));
    return {middle - reach, middle + reach};
  }
};
using Shares = std::map<std::string, Share>;

void Tell(const char* title, const Shares& all, const std::vector<std::string>& names) {
  std::vector<std::pair<std::string, Share>> lines;
  std::string missing;
  for (const std::string& name : names) {
    const auto found = all.find(name);
    if (found == all.end()) {
      missing += " " + name;
    } else {
      lines.push_back(*found);
    }
  }
  std::ranges::sort(lines, std::greater(), [](const auto& line) { return line.second.BesideUsual(); });
  std::printf("%s\n", title);
  float least = 1000, most = 0;
  for (const auto& [name, share] : lines) {
    const auto [low, high] = share.Bounds();
    std::printf("  %-18s won %3.0f of %3.0f, %3.0f%% (surely %2.0f to %3.0f%%), %.2f times as often as all there\n",
                name.c_str(), share.won, share.runs, 100 * share.Part(), 100 * low, 100 * high, share.BesideUsual());
    // Rare spells are still printed, but chance could make them best or worst, so they stay out of
    // the verdict.
    if (share.runs < kEnough) continue;
    least = std::min(least, share.BesideUsual()), most = std::max(most, share.BesideUsual());
  }
  if (!missing.empty()) std::printf("  none:%s\n", missing.c_str());
  // Either no spell had enough runs or none of those won, so there is no ratio to judge.
  if (most == 0) return;
  // With 0.8 as the worst and 1.1 as the best the ratio is 1.38 and holds; with 0.6 as the worst
  // it is 1.83 and falls short.
  std::printf("  of those with %d runs, the best wins %.2f times as often as the worst: %s\n", kEnough, most / least,
              most <= kMostApart * least ? "holds" : "falls short");
}

// Prints how often a stage was won, how long its bosses lived and hurt, and where heroes died.
void TellStage(int stage, std::vector<WatchedRun> runs) {
  const auto count = static_cast<float>(runs.size());
  std::printf("  %2d won %2d of %2.0f ", stage + 1, static_cast<int>(std::ranges::count_if(runs, &WatchedRun::isWon)),
              static_cast<double>(count));
  for (const int boss : {0, 1, 2}) {
    float beaten = 0, seconds = 0, lost = 0;
    for (const WatchedRun& run : runs) {
      // A run lost in wave 65 has beaten the bosses of waves 30 and 60 but not the third. Only
      // beaten bosses enter the means.
      if (run.isWon || run.wave > 30 * (boss + 1))
        beaten++, seconds += run.fights[boss].seconds, lost += run.fights[boss].lost;
    }
    if (beaten > 0) std::printf("  boss %d: %2.0f s, %2.0f%%", boss + 1, seconds / beaten, 100 * lost / beaten);
  }
  std::ranges::sort(runs, {}, &WatchedRun::bears);
  // In ascending order, a third of the runs lies before this one: of 9 it is the fourth, and six
  // bear at least as much.
  std::printf("  two of three bear %.2f times the blows", runs[runs.size() / 3].bears);
  std::ranges::sort(runs, {}, &WatchedRun::wave);
  std::printf("  lost in waves");
  for (const WatchedRun& run : runs) {
    if (!run.isWon) std::printf(" %d", run.wave);
  }
  std::printf("\n");
}

}  // namespace

void TellBuilds(int count, const std::string& stages, const std::string& weapon) {
  const auto [first, last] = Runs::Stages(stages);
  const std::vector<Plan> plans = Plan::Make(first, last, count);
  const auto runs = Gather<WatchedRun>(static_cast<int>(plans.size()), [&](int i, WatchedRun& run) {
    const Plan& plan = plans[static_cast<size_t>(i)];
    run.Play(plan.stage, "gathers", plan.seed, Runs::CardsOf(plan.pair), weapon);
  });
  // Has to be complete before the next loop, which reads each stage's share of victories from it.
  // runs[i] belongs to plans[i] throughout.
  std::map<int, Share> ofStages;
  for (size_t i = 0; i < plans.size(); i++) {
    Share& share = ofStages[plans[i].stage];
    share.runs++, share.won += runs[i].isWon;
  }
  Shares had, meant;
  for (size_t i = 0; i < plans.size(); i++) {
    const auto add = [&](Share& share) {
      // Each run adds the chance of its stage: one on a stage won 40% of the time adds 0.4 usual
      // victories.
      share.runs++, share.won += runs[i].isWon, share.usual += ofStages[plans[i].stage].Part();
    };
    for (const WatchedRun::Spell& each : runs[i].spells) {
      // An empty name marks a slot without a spell.
      if (*each.name) add(had[each.name]);
    }
    add(meant[plans[i].pair]);
  }
  std::printf("Stages\n");
  for (const auto& [stage, share] : ofStages) {
    std::vector<WatchedRun> its;
    for (size_t i = 0; i < plans.size(); i++) {
      if (plans[i].stage == stage) its.push_back(runs[i]);
    }
    TellStage(stage, std::move(its));
  }
  const AllSkills::Names names = AllSkills::OfDefinitions();
  Tell("Spells and weapons that he had", had, names.active);
  Tell("Passive skills that he had; the longer a run, the more", had, names.passive);
  Tell("Fusions that he built towards", meant, names.evolved);
  Tell("Fusions that he reached", had, names.evolved);
}
