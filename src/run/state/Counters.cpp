#include "run/state/Counters.h"

#include "ecs/Contexts.h"
#include "run/state/GameStateSaveData.h"

namespace {

using State = GameStateContext;
using Snapshot = GameStateSaveData;

struct Counter {
  void (*begin)(State& state);
  void (*restore)(State& state, const Snapshot& save);
  void (*save)(State& state, Snapshot& save);
};

template <auto kGet, auto kReplace, auto kField>
constexpr Counter kCounter{
    [](State& state) { (state.*kReplace)(0); },
    [](State& state, const Snapshot& save) { (state.*kReplace)(save.*kField); },
    [](State& state, Snapshot& save) { save.*kField = (state.*kGet)().value; },
};

#define COUNTER(component, Component, field) kCounter<&State::component, &State::Replace##Component, &Snapshot::field>
constexpr Counter kCounters[] = {
    COUNTER(goldCollected, GoldCollected, goldCollected),
    COUNTER(silverKeysCollected, SilverKeysCollected, silverKeysCollected),
    COUNTER(goldKeysCollected, GoldKeysCollected, goldKeysCollected),
    COUNTER(specialEnemiesKilled, SpecialEnemiesKilled, specialEnemiesKilled),
    COUNTER(bossKilled, BossKilled, bossKilled),
    COUNTER(totalDamageTaken, TotalDamageTaken, totalDamageTaken),
    COUNTER(healthRestored, HealthRestored, healthRestored),
    COUNTER(totalSpawnedContainer, TotalSpawnedContainer, totalSpawnedContainer),
    COUNTER(totalOpenedContainer, TotalOpenedContainer, totalOpenedContainer),
    COUNTER(totalOpenedGoldContainer, TotalOpenedGoldContainer, totalOpenedGoldContainer),
    COUNTER(totalOpenedHealthContainer, TotalOpenedHealthContainer, totalOpenedHealthContainer),
    COUNTER(totalOpenedMagnetContainer, TotalOpenedMagnetContainer, totalOpenedMagnetContainer),
    COUNTER(totalOpenedDoubleDamageContainer, TotalOpenedDoubleDamageContainer, totalOpenedDoubleDamageContainer),
    COUNTER(totalOpenedBerserkContainer, TotalOpenedBerserkContainer, totalOpenedBerserkContainer),
    COUNTER(totalOpenedFreezeContainer, TotalOpenedFreezeContainer, totalOpenedFreezeContainer),
    COUNTER(totalOpenedDoubleXP, TotalOpenedDoubleXP, totalOpenedDoubleXPContainer),
    COUNTER(totalCollectedContainer, TotalCollectedContainer, totalCollectedContainer),
    COUNTER(totalCollectedGoldContainer, TotalCollectedGoldContainer, totalCollectedGoldContainer),
    COUNTER(totalCollectedHealthContainer, TotalCollectedHealthContainer, totalCollectedHealthContainer),
    COUNTER(totalCollectedMagnetContainer, TotalCollectedMagnetContainer, totalCollectedMagnetContainer),
    COUNTER(totalCollectedDoubleDamageContainer, TotalCollectedDoubleDamageContainer,
            totalCollectedDoubleDamageContainer),
    COUNTER(totalCollectedBerserkContainer, TotalCollectedBerserkContainer, totalCollectedBerserkContainer),
    COUNTER(totalCollectedFreezeContainer, TotalCollectedFreezeContainer, totalCollectedFreezeContainer),
    COUNTER(totalCollectedDoubleXP, TotalCollectedDoubleXP, totalCollectedDoubleXPContainer),
    COUNTER(totalDroppedChest, TotalDroppedChest, totalDroppedChest),
    COUNTER(totalCollectedChest, TotalCollectedChest, totalCollectedChest),
};
#undef COUNTER

}  // namespace

void Counters::Begin(State& state) {
  for (const Counter& each : kCounters) each.begin(state);
}
void Counters::Restore(State& state, const Snapshot& save) {
  for (const Counter& each : kCounters) each.restore(state, save);
}
void Counters::Save(State& state, Snapshot& save) {
  for (const Counter& each : kCounters) each.save(state, save);
}
