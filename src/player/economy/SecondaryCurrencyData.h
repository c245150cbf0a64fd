#pragma once
#include <array>
#include <functional>
#include <string>

#include "base/save/Savable.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Record.h"
#include "player/items/ItemTypes.h"

class ItemEventCollectable;
class ItemTowerOfFortuneTicket;

// The smaller balances: energy, which comes back with time, tokens, and what runs collect towards their rewards.
class SecondaryCurrencyData : public Savable {
 public:
  float blueprintProgress = 0, runeProgress = 0;  // in waves
  engine::Map<std::string, int> eventCollectables = engine::Map<std::string, int>::New();
  engine::Map<std::string, int> unflowedEventCollectables = engine::Map<std::string, int>::New();  // not yet shown
  engine::Map<std::string, int> eventCollectableDropCooldowns = engine::Map<std::string, int>::New();
  engine::Map<std::string, int> towerOfFortuneTickets = engine::Map<std::string, int>::New();
  // What the last payment or prize has made of a tower's climb, by the event's id: whoever keeps the climb follows it.
  using Changes = engine::Map<std::string, int>;
  engine::Map<std::string, Changes> towerOfFortuneClimbs = engine::Map<std::string, Changes>::New();
  int eventGifts = 0;  // how many races and shared goals have given
  float energy = 0, bossRushEnergy = 0;
  engine::DateTime lastEnergyGainTime;  // in UTC; the present interval began then
  engine::Map<TokenType, int> tokens = engine::Map<TokenType, int>::New();

  int GetMaxEnergy() const;
  // `overflow` lets it exceed the limit, as rewards and purchases may.
  void GainEnergy(ContextCategory category, int amount, bool overflow);
  void SpendEnergy(ContextCategory category, int amount);  // even more than there is
  bool TrySpendEnergy(ContextCategory category, int amount);
  void CheckEnergyTimer();  // what has come back since the last check; only by the server's time
  bool CanPlay() const;     // whether there is energy for a run
  bool IsEnergyCapped() const { return energy >= static_cast<float>(GetMaxEnergy()); }
  float NextEnergyGainTime() const;  // seconds until there is one more
  float NextEnergyToPlayTime() const;
  float NextEnergyCapTime() const;
  static void InvokeEnergyUpdate();  // tells that the limit has changed

  static int GetMaxBossRushEnergy();
  void GainBossRushEnergy(ContextCategory category, int amount, bool overflow);
  void SpendBossRushEnergy(ContextCategory category, int amount);
  bool TrySpendBossRushEnergy(ContextCategory category, int amount);

  void GainBlueprintProgress(float progress);
  int GetBlueprintsFromBlueprintProgress();  // takes the whole blueprints out of the progress
  void GainRuneProgress(float progress);     // does nothing before heroes are unlocked
  int GetRunesFromRuneProgress();

  int GetEventCollectableCollected(const std::string& key) const { return eventCollectables.Get(key, 0); }
  void GainEventCollectable(const ItemEventCollectable& item);
  void RemoveCollectableData(const std::string& key);
  void GainTowerOfFortuneTicket(const ItemTowerOfFortuneTicket& ticket);
  void ForgetEvents(const std::function<bool(const std::string& id)>& isOver);  // nothing of them is left

  int GetToken(TokenType type) const { return tokens.Get(type, 0); }
  void GainToken(TokenType type, int amount);
  void GainToken(ContextCategory category, TokenType type, int amount);
  void SpendToken(TokenType type, int amount);
  void SpendToken(ContextCategory category, TokenType type, int amount);
  bool TrySpendToken(ContextCategory category, TokenType type, int amount);

  static inline engine::Static<engine::Event<int>> OnEnergyGained, OnEnergySpent;
  static inline engine::Static<engine::Event<int>> OnBossRushEnergyGained, OnBossRushEnergySpent;

  void OnFirstLoad() override;
  void OnEveryLoad() override;

  RECORD(SecondaryCurrencyData, blueprintProgress, runeProgress, eventCollectables, unflowedEventCollectables,
         eventCollectableDropCooldowns, towerOfFortuneTickets, towerOfFortuneClimbs, eventGifts, energy, bossRushEnergy,
         lastEnergyGainTime, tokens)

 private:
  std::array<engine::Map<std::string, int>*, 4> CountsOfEvents() {
    return {&eventCollectables, &unflowedEventCollectables, &eventCollectableDropCooldowns, &towerOfFortuneTickets};
  }
};
