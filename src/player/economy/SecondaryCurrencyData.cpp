#include "player/economy/SecondaryCurrencyData.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/data/Numbers.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/Refill.h"
#include "player/progress/BossRushData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/TrackingEventData.h"

SAVABLE(SecondaryCurrencyData);

namespace {

constexpr int kFirstEnergy = 100;

using Raised = engine::Static<engine::Event<int>>;

// A balance that refills by itself up to a limit.
struct Refilled {
  SecondaryCurrencyData& record;
  float& balance;
  const char* name;
  Raised &onGained, &onSpent;

  void Gain(ContextCategory category, int amount, int limit, bool overflow) {
    if (!overflow) amount = std::min(amount, engine::ToInt(static_cast<float>(limit) - balance));
    if (amount < 1) return;
    TrackingEventData::SendCurrencyChangeEvent(category, "Gain", name, amount);
    balance += static_cast<float>(amount);
    record.SetDirty();
    onGained->RaiseSafely(name, amount);
  }
  void Spend(ContextCategory category, int amount) {
    amount = engine::Magnitude(amount);
    TrackingEventData::SendCurrencyChangeEvent(category, "Spend", name, amount);
    balance -= static_cast<float>(amount);
    record.SetDirty();
    onSpent->RaiseSafely(name, amount);
  }
};

Refilled Energy(SecondaryCurrencyData& record) {
  return {record, record.energy, "Energy", SecondaryCurrencyData::OnEnergyGained, SecondaryCurrencyData::OnEnergySpent};
}
Refilled BossRushEnergy(SecondaryCurrencyData& record) {
  return {record, record.bossRushEnergy, "BossRushEnergy", SecondaryCurrencyData::OnBossRushEnergyGained,
          SecondaryCurrencyData::OnBossRushEnergySpent};
}

// The whole shares of so many waves, taken out of the progress.
int TakeWhole(float& progress, float waves) {
  if (waves <= 0) return 0;
  const int count = engine::ToInt(progress / waves);
  progress -= static_cast<float>(count) * waves;
  return count;
}

void Add(int& count, int amount) { count = engine::LimitedSum(count, amount); }

std::string NameOf(TokenType type) { return std::string(engine::EnumName(type)) + "Token"; }

const RemoteConfigData& Config() { return SaveLoadManager::remoteConfigData(); }

}  // namespace

int SecondaryCurrencyData::GetMaxEnergy() const {
  return Saved<CurrencyData>().hasPremiumMaxEnergy ? Config().premiumMaxEnergy : Config().maxEnergy;
}

void SecondaryCurrencyData::GainEnergy(ContextCategory category, int amount, bool overflow) {
  Energy(*this).Gain(category, amount, GetMaxEnergy(), overflow);
}
void SecondaryCurrencyData::SpendEnergy(ContextCategory category, int amount) { Energy(*this).Spend(category, amount); }

bool SecondaryCurrencyData::TrySpendEnergy(ContextCategory category, int amount) {
  if (energy < static_cast<float>(engine::Magnitude(amount))) {
    CurrencyData::InvokeNotEnough(ItemType::Energy);
    return false;
  }
  SpendEnergy(category, amount);
  return true;
}

void SecondaryCurrencyData::CheckEnergyTimer() {
  const auto gain = [this](int count) {
    GainEnergy(ContextCategory::EnergyTimer, count, false);
    return IsEnergyCapped();
  };
  if (Refill(lastEnergyGainTime, Config().secondsPerEnergy, gain)) SetDirty();
}

bool SecondaryCurrencyData::CanPlay() const { return energy >= static_cast<float>(Config().energyPerPlay); }

float SecondaryCurrencyData::NextEnergyGainTime() const {
  const engine::TimeSpan elapsed = ServerTimeController::Now() - lastEnergyGainTime;
  return static_cast<float>(Config().secondsPerEnergy - elapsed.TotalSeconds());
}
float SecondaryCurrencyData::NextEnergyToPlayTime() const {
  return NextEnergyGainTime() +
         (static_cast<float>(Config().energyPerPlay) - energy - 1) * static_cast<float>(Config().secondsPerEnergy);
}
float SecondaryCurrencyData::NextEnergyCapTime() const {
  return NextEnergyGainTime() +
         (static_cast<float>(GetMaxEnergy()) - energy - 1) * static_cast<float>(Config().secondsPerEnergy);
}

void SecondaryCurrencyData::InvokeEnergyUpdate() { OnEnergyGained->RaiseSafely("Energy", 0); }

int SecondaryCurrencyData::GetMaxBossRushEnergy() {
  const auto* rush = SaveLoadManager::GetSavable<BossRushData>();
  return rush && rush->remoteData ? rush->remoteData->energyTopUpAmount : 0;
}
void SecondaryCurrencyData::GainBossRushEnergy(ContextCategory category, int amount, bool overflow) {
  BossRushEnergy(*this).Gain(category, amount, GetMaxBossRushEnergy(), overflow);
}
void SecondaryCurrencyData::SpendBossRushEnergy(ContextCategory category, int amount) {
  BossRushEnergy(*this).Spend(category, amount);
}
bool SecondaryCurrencyData::TrySpendBossRushEnergy(ContextCategory category, int amount) {
  if (bossRushEnergy < static_cast<float>(engine::Magnitude(amount))) return false;
  SpendBossRushEnergy(category, amount);
  return true;
}

void SecondaryCurrencyData::GainBlueprintProgress(float progress) {
  blueprintProgress += progress;
  SetDirty();
}
int SecondaryCurrencyData::GetBlueprintsFromBlueprintProgress() {
  return TakeWhole(blueprintProgress, Config().wavesPerBlueprint);
}

void SecondaryCurrencyData::GainRuneProgress(float progress) {
  if (!Saved<FeatureUnlockData>().newFeaturePopupHeroComplete) return;
  runeProgress += progress;
  SetDirty();
}
int SecondaryCurrencyData::GetRunesFromRuneProgress() { return TakeWhole(runeProgress, Config().wavesPerRune); }

void SecondaryCurrencyData::GainEventCollectable(const ItemEventCollectable& item) {
  Add(eventCollectables[item.key], item.amount);
  Add(unflowedEventCollectables[item.key], item.amount);
  SetDirty();
}
void SecondaryCurrencyData::RemoveCollectableData(const std::string& key) {
  eventCollectables.Remove(key);
  SetDirty();
}
void SecondaryCurrencyData::GainTowerOfFortuneTicket(const ItemTowerOfFortuneTicket& ticket) {
  Add(towerOfFortuneTickets[ticket.key], ticket.amount);
  SetDirty();
}

void SecondaryCurrencyData::ForgetEvents(const std::function<bool(const std::string& id)>& isOver) {
  const auto forget = [&](auto& ofEvents) {
    for (const auto& [id, value] : ofEvents.Copy()) {
      if (isOver(id) && ofEvents.Remove(id)) SetDirty();
    }
  };
  forget(towerOfFortuneClimbs);
  for (auto* counts : CountsOfEvents()) forget(*counts);
}

void SecondaryCurrencyData::GainToken(TokenType type, int amount) {
  Add(tokens[type], amount);
  SetDirty();
}
void SecondaryCurrencyData::GainToken(ContextCategory category, TokenType type, int amount) {
  TrackingEventData::SendCurrencyChangeEvent(category, "Gain", NameOf(type), amount);
  GainToken(type, amount);
}
void SecondaryCurrencyData::SpendToken(TokenType type, int amount) {
  int* const held = tokens.Find(type);
  if (!held) throw engine::Error("there never was a " + NameOf(type) + " to spend");
  Add(*held, -engine::Magnitude(amount));
  SetDirty();
}
void SecondaryCurrencyData::SpendToken(ContextCategory category, TokenType type, int amount) {
  TrackingEventData::SendCurrencyChangeEvent(category, "Spend", NameOf(type), engine::Magnitude(amount));
  SpendToken(type, amount);
}
bool SecondaryCurrencyData::TrySpendToken(ContextCategory category, TokenType type, int amount) {
  if (!tokens.Has(type) || GetToken(type) < engine::Magnitude(amount)) return false;
  SpendToken(category, type, amount);
  return true;
}

void SecondaryCurrencyData::OnEveryLoad() {
  Savable::OnEveryLoad();
  for (float* balance : {&energy, &bossRushEnergy, &blueprintProgress, &runeProgress}) {
    if (!std::isfinite(*balance)) *balance = 0;
  }
  for (auto* counts : CountsOfEvents()) {
    if (!*counts) *counts = engine::Map<std::string, int>::New();
  }
  if (!towerOfFortuneClimbs) towerOfFortuneClimbs = engine::Map<std::string, Changes>::New();
  if (!tokens) tokens = engine::Map<TokenType, int>::New();
}

void SecondaryCurrencyData::OnFirstLoad() {
  GainEnergy(ContextCategory::Null, kFirstEnergy, false);
  lastEnergyGainTime = ServerTimeController::Now();
}
