#include "player/economy/BlueprintData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/data/Numbers.h"
#include "player/config/RemoteFeatures.h"
#include "player/economy/EconomyFormulas.h"
#include "player/items/GearsData.h"

using engine::List;
using engine::Random;

namespace {

constexpr int kSlots = static_cast<int>(ItemSlot::count);

constexpr int kMostDraws = 1000;  // a limit against portions that are set too small

// How far below the lowest slot the weights begin: the more blueprints there are, the flatter they get.
int Offset(int64_t lowest) {
  const int64_t next = lowest + 1;
  return next > 10000 ? 100 : next > 1000 ? 50 : next > 100 ? 10 : next > 50 ? 5 : 1;
}

}  // namespace

engine::Map<ItemSlot, int> BlueprintData::GetCurrentBlueprintAmounts() {
  const auto& gears = Saved<GearsData>();
  auto amounts = engine::Map<ItemSlot, int>::New();
  const auto addTo = [&](ItemSlot slot, int amount) { amounts[slot] = engine::LimitedSum(amounts[slot], amount); };
  for (int i = 0; i < kSlots; i++) addTo(static_cast<ItemSlot>(i), gears.blueprints[static_cast<size_t>(i)]->amount);
  const auto add = [&](const GearPtr& gear) { addTo(gear->slot, gear->GetSalvageBlueprintYield()); };
  for (const GearPtr& gear : gears.equippedGears) {
    if (gear) add(gear);
  }
  for (const GearPtr& gear : gears.unequippedGears) add(gear);
  return amounts;
}

BlueprintData::Drop BlueprintData::GetRandomBlueprintDrop(int amount) {
  const RemoteBlueprintConfig* config = SaveLoadManager::remoteBlueprintData();
  if (!config || !config->weightedDropEnabled || config->uniqueDropLimit < 1) {
    return GetRandomBlueprintDropWithoutWeights(amount);
  }
  auto candidates = GetCurrentBlueprintAmounts();
  auto slots = List<int>::New();
  for (int i = 0; i < kSlots; i++) slots.Add(i);
  while (slots.Count() > config->uniqueDropLimit) {
    const int left = Random::Range(0, slots.Count());
    candidates.Remove(static_cast<ItemSlot>(slots[left]));
    slots.RemoveAt(left);
  }

  const int64_t split = static_cast<int64_t>(amount) * config->splitPercentage;
  const int portion = std::max({1, engine::ToInt(static_cast<float>(split) / 100), amount / kMostDraws});
  Drop drop{};
  while (amount > 0) {
    const int taken = std::min(portion, amount);
    int64_t lowest = candidates.begin()->second;
    for (const auto& [slot, total] : candidates) lowest = std::min<int64_t>(lowest, total);
    const int64_t base = lowest + 1 - Offset(lowest);
    auto weights = List<int>::New(kSlots);
    for (const auto& [slot, total] : candidates) {
      weights[static_cast<int>(slot)] = static_cast<int>(100000 / std::max<int64_t>(1, total - base));
    }
    const int drawn = EconomyFormulas::GetIndexFromWeightArray(weights);
    drop[static_cast<size_t>(drawn)] += taken;
    int& total = candidates[static_cast<ItemSlot>(drawn)];
    total = engine::LimitedSum(total, taken);
    amount -= taken;
  }
  return drop;
}

BlueprintData::Drop BlueprintData::GetRandomBlueprintDropWithoutWeights(int amount) {
  Drop drop{};
  std::vector<size_t> drawn;
  const int draws = std::min(amount, 5), each = amount / draws;
  for (int i = 0; i < draws; i++) {
    const auto slot = static_cast<size_t>(Random::Range(0, kSlots));
    drop[slot] += each;
    if (std::find(drawn.begin(), drawn.end(), slot) == drawn.end()) drawn.push_back(slot);
  }
  drop[drawn[static_cast<size_t>(Random::Range(0, static_cast<int>(drawn.size())))]] += amount - draws * each;
  return drop;
}
