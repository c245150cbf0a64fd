#include "player/economy/CurrencyData.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/sounds/SfxManager.h"
#include "engine/data/Numbers.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/TrackingEventData.h"

SAVABLE(CurrencyData);

namespace {

constexpr int kMostKeys = 10'000;  // of one entry in a save: each opens a chest

const char* NameOfKey(int type) {
  static constexpr const char* kNames[] = {"SmallKey", "MegaKey", "EnchantedKey", "HeroSmallKey", "HeroMegaKey"};
  return kNames[type > 0 && type <= 4 ? type : 0];
}

void Gain(float& balance, ContextCategory category, const char* name, int amount) {
  TrackingEventData::SendCurrencyChangeEvent(category, "Gain", name, amount);
  balance += static_cast<float>(amount);
}

// What was spent: a negative amount counts like a positive one.
int Spend(float& balance, ContextCategory category, const char* name, int amount) {
  amount = engine::Magnitude(amount);
  TrackingEventData::SendCurrencyChangeEvent(category, "Spend", name, amount);
  balance -= static_cast<float>(amount);
  return amount;
}
bool Suffices(float balance, int amount) { return balance >= static_cast<float>(engine::Magnitude(amount)); }

// A listener that fails must not cost the player what he gains or pays for.
template <class Value>
void Tell(engine::Static<engine::Event<Value>>& event, Value value) {
  event->RaiseSafely("CurrencyData", value);
}

}  // namespace

void CurrencyData::GainGold(ContextCategory category, int amount) {
  Gain(gold, category, "Gold", amount);
  SetDirty();
  Tell(OnGoldGained, amount);
}

void CurrencyData::GainGem(ContextCategory category, int amount) {
  Gain(gem, category, "Gem", amount);
  SetDirty();
  Tell(OnGemGained, amount);
}

void CurrencyData::GainRune(ContextCategory category, int amount) {
  Gain(runes, category, "Runes", amount);
  SetDirty();
  Tell(OnRuneGained, amount);
}

void CurrencyData::SpendGold(ContextCategory category, int amount) {
  amount = Spend(gold, category, "Gold", amount);
  SetDirty();
  Tell(OnGoldSpent, amount);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGold, amount);
}

void CurrencyData::SpendGem(ContextCategory category, int amount) {
  amount = Spend(gem, category, "Gem", amount);
  SetDirty();
  Tell(OnGemSpent, amount);
  CustomEventTracker::GainProgress(CustomEventType::SpendXGems, amount);
}

void CurrencyData::SpendRunes(ContextCategory category, int amount) {
  amount = Spend(runes, category, "Runes", amount);
  SetDirty();
  Tell(OnRuneSpent, amount);
}

bool CurrencyData::TrySpendGold(ContextCategory category, int amount) {
  if (!Suffices(gold, amount)) {
    InvokeNotEnough(ItemType::Gold);
    return false;
  }
  SfxManager::PlayMetaSfx(MetaType::SpendCoin);
  SpendGold(category, amount);
  return true;
}

bool CurrencyData::TrySpendGem(ContextCategory category, int amount) {
  if (!Suffices(gem, amount)) {
    InvokeNotEnough(ItemType::Gem);
    return false;
  }
  SfxManager::PlayMetaSfx(MetaType::SpendGem);
  SpendGem(category, amount);
  return true;
}

bool CurrencyData::TrySpendGoldAndRunes(ContextCategory category, int goldAmount, int runeAmount) {
  const bool hasRunes = Suffices(runes, runeAmount);
  if (!hasRunes || !Suffices(gold, goldAmount)) {
    InvokeNotEnough(hasRunes ? ItemType::Gold : ItemType::Rune);
    return false;
  }
  SpendGold(category, goldAmount);
  SpendRunes(category, runeAmount);
  return true;
}

void CurrencyData::InvokeNotEnough(ItemType type) { Tell(OnNotEnough, type); }

KeyList* CurrencyData::KeysOf(int type) {
  KeyList* const lists[] = {&silverKeys, &goldKeys, &enchantedKeys, &heroSmallKeys, &heroMegaKeys};
  return type >= 0 && type < kKeyKinds ? lists[type] : nullptr;
}

void CurrencyData::GainKey(ContextCategory category, std::shared_ptr<ItemKey> key) {
  const int type = key->subType;
  TrackingEventData::SendCurrencyChangeEvent(category, "Gain", NameOfKey(type), key->amount);
  if (KeyList* keys = KeysOf(type)) {
    if (!*keys) *keys = KeyList::New();
    keys->Add(std::move(key));
  }
  SetDirty();
  Tell(OnKeyGained, type);
}

KeyList CurrencyData::TrySpendKeys(ContextCategory category, int type) {
  KeyList* const keys = KeysOf(type);
  if (!keys) throw engine::Error("there is no key of type " + std::to_string(type));
  const KeyList spent = *keys ? *keys : KeyList::New();
  *keys = KeyList::New();
  if (!spent.IsEmpty()) {
    TrackingEventData::SendCurrencyChangeEvent(category, "Spend", NameOfKey(type), CountKeys(spent));
  }
  SetDirty();
  return spent;
}

int CurrencyData::CountKeys(const KeyList& keys) {
  int amount = 0;
  for (const std::shared_ptr<ItemKey>& key : keys) amount = engine::LimitedSum(amount, key->amount);
  return amount;
}

void CurrencyData::DropOddKeys(KeyList& keys, int type) {
  if (!keys) keys = KeyList::New();
  keys.RemoveWhere([](const std::shared_ptr<ItemKey>& key) { return !key || key->amount < 1; });
  for (const std::shared_ptr<ItemKey>& key : keys) {
    key->subType = type;
    key->amount = std::min(key->amount, kMostKeys);
  }
}

void CurrencyData::OnEveryLoad() {
  Savable::OnEveryLoad();
  for (float* balance : {&gem, &gold, &runes}) {
    if (!std::isfinite(*balance)) *balance = 0;
  }
  for (int type = 0; type < kKeyKinds; type++) DropOddKeys(*KeysOf(type), type);
}

void CurrencyData::SetHasPremiumMaxEnergy(bool value) {
  hasPremiumMaxEnergy = value;
  SetDirty();
  SecondaryCurrencyData::InvokeEnergyUpdate();
}
