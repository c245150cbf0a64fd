#include "player/economy/sources/TowerWorth.h"

#include <algorithm>
#include <functional>
#include <tuple>

#include "player/economy/MetaConverter.h"
#include "player/rewards/RewardData.h"

namespace {

constexpr double kStep = 5;  // gems between two sums that are looked at

double At(const std::vector<double>& values, double sum) {
  const size_t below = std::min(static_cast<size_t>(sum / kStep), values.size() - 2);
  return values[below] + (values[below + 1] - values[below]) * (sum / kStep - static_cast<double>(below));
}

}  // namespace

TowerWorth::TowerWorth(const ConfigData& tower, int stage) : tower(tower), stage(stage) {
  FindBestPlan();
  payer = PayFrom(0, 0, 0);
}

double TowerWorth::Worth(const RemoteRewardData& reward, int stage) {
  return MetaConverter::ConvertItemsToGem(reward.GetRewardData(stage - 1, false).GetItemsToShow(), stage);
}

TowerWorth::Odds TowerWorth::OddsOf(int floor, int trapsGone) const {
  const auto& level = tower.floors[floor];
  const engine::List<int> weights = level.WeightsOf(level.CountCards(trapsGone));
  double sum = 0;
  for (const int weight : weights) sum += weight;
  Odds odds;
  for (int i = 0; i < weights.Count(); i++) {
    i < level.rewards.Count() ? odds.rewards.push_back(weights[i] / sum) : void(odds.trap += weights[i] / sum);
  }
  return odds;
}

// From the top floor down, for each sum that he may have won by then.
void TowerWorth::FindBestPlan() {
  double most = Worth(tower.finalPrize, stage);
  for (const auto& floor : tower.floors) {
    double largest = 0;
    for (const auto& reward : floor.rewards) largest = std::max(largest, Worth(reward, stage));
    most += largest;
  }
  std::vector<double> next;
  for (double sum = 0; sum <= most + 2 * kStep; sum += kStep) next.push_back(sum + Worth(tower.finalPrize, stage));
  for (int floor = tower.floors.Count() - 1; floor >= 0; floor--) {
    const Odds odds = OddsOf(floor, 0);
    std::vector<double> worth, now;
    for (const auto& reward : tower.floors[floor].rewards) worth.push_back(Worth(reward, stage));
    double home = 0;
    for (size_t i = 0; i < next.size(); i++) {
      const double sum = static_cast<double>(i) * kStep;
      double further = 0;
      for (size_t card = 0; card < worth.size(); card++) {
        further += odds.rewards[card] * At(next, std::min(sum + worth[card], most));
      }
      if (further > sum) home = sum + kStep;
      now.push_back(std::max(sum, further));
    }
    homeFrom.insert(homeFrom.begin(), home);
    next = now;
  }
  best = next[0];
}

RemoteRewardData TowerWorth::Climb() const {
  RemoteRewardData won{.ignoreScale = true};
  double sum = 0;
  for (int floor = 0; floor < tower.floors.Count(); floor++) {
    if (sum >= homeFrom[static_cast<size_t>(floor)]) return won;
    const auto& level = tower.floors[floor];
    const int drawn = level.Draw(level.CountCards(0));
    if (drawn < 0) return {};
    won.Merge(level.rewards[drawn]);
    sum += Worth(level.rewards[drawn], stage);
  }
  won.Merge(tower.finalPrize);
  return won;
}

double TowerWorth::TopChance() const {
  double chance = 1;
  for (int floor = 0; floor < tower.floors.Count(); floor++) chance *= 1 - OddsOf(floor, 0).trap;
  return chance;
}

double TowerWorth::FirstTrapChance(int from, int to) const {
  double alive = 1, chance = 0;
  for (int floor = 0; floor < to; floor++) {
    const double trap = OddsOf(floor, 0).trap;
    if (floor >= from - 1) chance += alive * trap;
    alive *= 1 - trap;
  }
  return chance;
}

// `fails`: traps before.
TowerWorth::Payer TowerWorth::PayFrom(int floor, int fails, int trapsGone) const {
  if (floor == tower.floors.Count()) return {0, static_cast<double>(tower.finalPrize.gem), 0};
  const Odds odds = OddsOf(floor, trapsGone);
  const int last = tower.failPrices.Count();
  Payer all;
  const auto add = [&all](double chance, const Payer& rest, double paid, double won, double traps) {
    all.paid += chance * (rest.paid + paid), all.won += chance * (rest.won + won);
    all.traps += chance * (rest.traps + traps);
  };
  const auto next = payers.find({floor + 1, fails});
  const Payer further = next != payers.end() ? next->second : PayFrom(floor + 1, fails, 0);
  payers[{floor + 1, fails}] = further;
  for (size_t i = 0; i < odds.rewards.size(); i++) {
    add(odds.rewards[i], further, 0, tower.floors[floor].rewards[static_cast<int>(i)].gem, 0);
  }
  if (odds.trap <= 0) return all;
  const double price = fails < tower.rewardedLimit ? 0 : tower.failPrices[std::min(fails, last - 1)].gem;
  add(odds.trap, PayFrom(floor, std::min(fails + 1, last), trapsGone + 1), price, 0, 1);
  return all;
}

double TowerWorth::MostGems(bool mayPay) const {
  std::map<std::tuple<int, int, int, int>, double> known;
  const int last = tower.failPrices.Count();
  const std::function<double(int, int, int, int)> from = [&](int floor, int won, int fails, int gone) -> double {
    if (floor == tower.floors.Count()) return won + tower.finalPrize.gem;
    const std::tuple place{floor, won, fails, gone};
    if (const auto found = known.find(place); found != known.end()) return found->second;
    const Odds odds = OddsOf(floor, gone);
    double further = 0;
    for (size_t i = 0; i < odds.rewards.size(); i++) {
      const int gems = tower.floors[floor].rewards[static_cast<int>(i)].gem;
      further += odds.rewards[i] * from(floor + 1, won + gems, fails, 0);
    }
    const bool isFree = fails < tower.rewardedLimit;
    if (odds.trap > 0 && (isFree || mayPay)) {
      const double price = isFree ? 0 : tower.failPrices[std::min(fails, last - 1)].gem;
      further += odds.trap * std::max(0.0, from(floor, won, std::min(fails + 1, last), gone + 1) - price);
    }
    return known[place] = std::max<double>(won, further);
  };
  return from(0, 0, 0, 0);
}
