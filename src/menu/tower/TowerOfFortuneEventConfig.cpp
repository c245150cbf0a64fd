#include "menu/tower/TowerOfFortuneEventConfig.h"

#include <algorithm>

#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/data/ToJson.h"
#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "player/economy/EconomyFormulas.h"
#include "player/events/EventRecords.h"

using engine::Error;
using ConfigData = TowerOfFortuneEventConfig::ConfigData;
using TowerFloor = TowerOfFortuneEventConfig::TowerFloor;

ASSET(TowerOfFortuneEventAssetReferences);
LIVE_EVENT(TowerOfFortuneEventConfig);
EVENT_RECORD(ConfigData, TowerOfFortuneEventConfig::kTemplate);

namespace {

constexpr int kFewestCards = 3, kMostCards = 5;

int Sum(const engine::List<int>& weights) {
  int sum = 0;
  for (const int weight : weights) sum += weight;
  return sum;
}

// Whoever shows such a bundle shows a key that nobody gets.
bool HoldsNothing(const RemoteRewardData& reward) {
  return engine::ToJson(reward) == engine::ToJson(RemoteRewardData{.ignoreScale = reward.ignoreScale});
}

void CheckFloors(const ConfigData& tower, void (TowerFloor::*check)() const) {
  for (int i = 0; i < tower.floors.Count(); i++) {
    try {
      (tower.floors[i].*check)();
    } catch (const Error& e) {
      throw Error(fmt::format("floor {}: {}", i + 1, e.what()));
    }
  }
}

}  // namespace

int TowerFloor::CountCards(int trapDecreaseCount) const {
  return rewards.Count() + std::max(trapCount - trapDecreaseCount, 0);
}

engine::List<int> TowerFloor::WeightsOf(int cards) const {
  engine::List<int> used = engine::List<int>::New(cards);
  for (int i = 0; i < std::min(cards, weights.Count()); i++) used[i] = weights[i];
  return used;
}

int TowerFloor::Draw(int cards) const {
  const int drawn = EconomyFormulas::GetIndexFromWeightArray(WeightsOf(cards));
  return drawn < rewards.Count() ? drawn : -1;
}

void TowerFloor::CheckConfig() const {
  if (rewards.IsEmpty()) throw Error("it has no reward");
  if (std::ranges::any_of(rewards, &HoldsNothing)) throw Error("there is nothing on a card");
  if (trapCount < 0 || std::ranges::any_of(weights, [](int weight) { return weight < 0 || weight > 1000000; })) {
    throw Error("it has traps or weights that nobody can count");
  }
  if (Sum(WeightsOf(rewards.Count())) == 0) throw Error("nobody can win anything: 'weights'");
}

void TowerFloor::CheckContent() const {
  const int cards = CountCards(0), traps = Sum(WeightsOf(cards)) - Sum(WeightsOf(rewards.Count()));
  if (cards < kFewestCards || cards > kMostCards) throw Error(fmt::format("{} cards don't fit", cards));
  if (weights.Count() != cards) throw Error("each card needs its weight");
  if (traps * cards > trapCount * Sum(weights)) throw Error("traps come more often than the cards make one think");
}

int ConfigData::PassedDeckCount(int floor) const {
  return static_cast<int>(std::ranges::count_if(newDeckFloors, [floor](int begin) { return begin <= floor + 1; }));
}

void ConfigData::CheckConfig() const {
  if (floors.IsEmpty()) throw Error("the tower has no floors");
  if (joinPrices.IsEmpty() || failPrices.IsEmpty()) throw Error("'joinPrices' and 'failPrices' need an entry");
  if (jackpotFloors.IsEmpty()) throw Error("'jackpotFloors' needs an entry");
  if (HoldsNothing(finalPrize)) throw Error("nothing waits at the top: 'finalPrize'");
  CheckFloors(*this, &TowerFloor::CheckConfig);
}

void ConfigData::CheckContent() const {
  CheckFloors(*this, &TowerFloor::CheckContent);
  if (floors[0].trapCount > 0) throw Error("the first floor has a trap");
  if (newDeckFloors.Contains(floors.Count())) throw Error("nobody sees a new deck on the top floor");
  if (!IsJackpot(floors.Count() - 1)) throw Error("the top floor is no jackpot floor");
}

void TowerOfFortuneEventConfig::Initialize(const EventData& event, ActivationType) {
  handlers.push_back(std::make_shared<TowerOfFortuneEventHandler>(event));
  handlers.back()->Begin();
}
