#pragma once
#include <map>
#include <utility>
#include <vector>

#include "menu/tower/TowerOfFortuneEventConfig.h"

// What a climb of a tower is worth to somebody on that stage, who knows every card. Amounts are in gems.
class TowerWorth {
 public:
  using ConfigData = TowerOfFortuneEventConfig::ConfigData;

  TowerWorth(const ConfigData& tower, int stage);

  // Who never pays against a trap and goes home at the best moment.
  double best = 0;
  std::vector<double> homeFrom;    // with so much won he turns no card of that floor
  RemoteRewardData Climb() const;  // plays so, at random, and returns what he takes home

  double TopChance() const;                        // of who never goes home and never pays
  double FirstTrapChance(int from, int to) const;  // that his first trap lies on those floors, from 1
  // Who pays against each trap up to the top, after his advert: real gems.
  struct Payer {
    double paid = 0, won = 0, traps = 0;
  };
  Payer payer;
  // The most gems that a plan brings after all that it costs, for who may pay and for who never does.
  double MostGems(bool mayPay) const;

  static double Worth(const RemoteRewardData& reward, int stage);

 private:
  struct Odds {
    std::vector<double> rewards;
    double trap = 0;
  };
  Odds OddsOf(int floor, int trapsGone) const;
  void FindBestPlan();
  Payer PayFrom(int floor, int fails, int trapsGone) const;

  const ConfigData& tower;
  int stage;
  mutable std::map<std::pair<int, int>, Payer> payers;  // by floor and traps before: each is reached in many ways
};
