#include "menu/races/SimulatedRace.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <utility>

#include "engine/core/Random.h"
#include "menu/races/Opponents.h"

namespace {

constexpr double kBegin = 6, kMorning = 8, kNight = 22;  // on the clock on the wall; he plays between the last two
constexpr double kWholeRun = 0.25;                       // hours that 90 waves take
constexpr double kRest = 1.0 / 60;                       // between two runs in a row

int64_t Seconds(double hours) { return static_cast<int64_t>(hours * 3600); }

int PlaceOf(int total, const Opponents& opponents) {
  return 1 + static_cast<int>(std::ranges::count_if(
                 opponents.all, [total](const AIData& each) { return each.collectableCount > total; }));
}

// Whether anybody has changed places since the last call. `order` is from the first place on.
bool HaveMoved(const Opponents& opponents, std::vector<int>& order) {
  std::vector<int> now(static_cast<size_t>(opponents.all.Count()));
  std::iota(now.begin(), now.end(), 0);
  std::ranges::stable_sort(now, std::greater(), [&](int i) { return opponents.all[i].collectableCount; });
  std::vector<int> known = now;
  std::erase_if(known, [&](int i) { return i >= std::ssize(order); });  // who has come since then
  return std::exchange(order, now) != known;
}

}  // namespace

// As `src/run/pickups/Collectables` drops them: with each thirty waves comes an elite, then a boss. Some are missed.
int SimulatedRace::CollectInRun() const {
  const EventCollectableInfo& drops = config.collectableData;
  const double reached = std::clamp(wave * static_cast<double>(engine::Random::Range(0.75f, 1.25f)), 10.0, 90.0);
  const int waves = static_cast<int>(reached);
  const int shared = drops.dropFrequency > 0 ? waves / drops.dropFrequency * drops.dropAmount : 0;
  const int elites = (waves > 10) + (waves > 40) + (waves > 70), bosses = waves / 30;
  const double found = static_cast<double>(engine::Random::Range(0.4f, 0.65f));  // who falls far away drops nothing
  return static_cast<int>(shared * found) + elites * drops.eliteDropAmount + bosses * drops.bossDropAmount;
}

double SimulatedRace::RunLength() const { return kWholeRun * wave / 90; }

// In hours since the midnight before the event. Who plays more also comes home more often: once for a single run, three
// times for eight, five times for twenty.
std::vector<double> SimulatedRace::RunsBegin() const {
  const double join = joins * 24 + kMorning, end = kBegin + hours;
  const int sittings = static_cast<int>(std::ceil(std::sqrt(runsPerDay)));
  std::vector<double> begins;
  for (double morning = join; morning < end; morning += 24) {
    int before = -1;
    double begin = 0;
    for (int i = 0; i < runsPerDay; i++) {
      const int sitting = i * sittings / runsPerDay;
      begin = sitting == before ? begin + RunLength() + kRest : morning + (kNight - kMorning) * sitting / sittings;
      before = sitting;
      begins.push_back(begin);
    }
  }
  if (playsThroughEnd) {
    for (double hour = end - 8; hour + RunLength() <= end - 1; hour++) begins.push_back(hour);
  }
  std::erase_if(begins, [&](double each) { return each + RunLength() > end; });
  return begins;
}

SimulatedRace::Result SimulatedRace::Play() const {
  Opponents opponents;
  opponents.aiCount = config.playerCount.start - 1, opponents.growCount = config.playerCount.grow - 1;
  opponents.defaultCollectablePerHour = static_cast<float>(aiConfig.defaultCollectablePerHour);
  opponents.spreadPercentRange = aiConfig.aiSpread;
  const double join = joins * 24 + kMorning, end = kBegin + hours;
  const int64_t whole = Seconds(end);
  opponents.learningBiasRange = aiConfig.LearningIn((end - join) / hours);
  opponents.GenerateDefaultAIData(Seconds(join));

  Result result;
  int unseen = 0;  // what he has collected since the opponents moved last
  double now = join;
  const auto ofAll = [&] {
    int sum = result.total;
    for (const AIData& each : opponents.all) sum += each.collectableCount;
    return sum;
  };
  const auto look = [&](double hour) {
    if (opponents.ProcessAIBehaviour(Seconds(hour), whole, unseen, multiplier)) unseen = 0;
  };
  const auto goTo = [&](double hour) {  // he opens the board only while he is awake
    if (looksEvery > 0) {
      const double until = std::min({hour, end, now + looksFor + 1e-6});
      for (double each = now + looksEvery / 60.0; each < until; each += looksEvery / 60.0) {
        const double ofDay = std::fmod(each, 24);
        if (ofDay >= kMorning && ofDay <= kNight) look(each);
      }
    }
    if (result.firstEvening == 0 && hour >= join - kMorning + kNight) result.firstEvening = ofAll();
    if (result.best == 0 && hour >= join + 24) {
      const auto [least, most] = std::ranges::minmax_element(opponents.all, {}, &AIData::collectableCount);
      result.weakest = least->collectableCount, result.best = most->collectableCount;
    }
    now = hour;
  };
  std::vector<int> order;
  HaveMoved(opponents, order);
  double wasHere = join;
  for (const double begin : RunsBegin()) {
    goTo(begin);
    look(begin);
    if (begin > wasHere + 1) result.visits++, result.restless += HaveMoved(opponents, order);
    wasHere = begin + RunLength();
    goTo(begin + RunLength());
    const int collected = CollectInRun();
    result.total += collected, unseen += collected;
    look(begin + RunLength());
  }
  const int before = PlaceOf(result.total, opponents);
  goTo(end);
  look(end + 2);  // the next morning
  result.place = PlaceOf(result.total, opponents);
  result.passed = result.place - before;
  result.ofAll = ofAll();
  return result;
}

std::vector<SimulatedRace::Result> SimulatedRace::PlayMany(int count) const {
  std::vector<Result> results;
  for (int i = 0; i < count; i++) results.push_back(Play());
  std::ranges::sort(results, {}, &Result::place);
  return results;
}
