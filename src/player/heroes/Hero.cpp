#include "player/heroes/Hero.h"

#include <algorithm>

#include "base/content/CustomResourceManager.h"
#include "base/save/SaveLoadManager.h"
#include "base/texts/LanguageManager.h"
#include "engine/data/Numbers.h"
#include "engine/draw/Sprite.h"
#include "player/config/GameSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/heroes/HeroesData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/TrackingEventData.h"

namespace {

constexpr int kHighestLevel = 10'000;  // limit for damaged saves: costs are summed over all levels

HeroesData& Roster() { return Saved<HeroesData>(); }

// A listener that fails must not cost the player what he paid for.
template <class... Args, class... Values>
void Tell(engine::Static<engine::Event<Args...>>& event, const Values&... values) {
  event->RaiseSafely("Hero", values...);
}

// Told once for all levels that were bought together.
void TellLevel(int level) {
  Tell(Hero::OnLevelUp, level);
  CustomEventTracker::GainProgress(CustomEventType::UpgradeAHeroToXLevel, level, true);
}

}  // namespace

void Hero::LoadData() {
  // A damaged save may hold any numbers.
  stars = std::clamp(stars, 0, maxStars);
  level = std::clamp(level, 1, kHighestLevel);
  shards = std::max(shards, 0);
  heroDataState = Roster().HeroDataStateDict().Get(type);
}

const HeroData& Hero::Data() const {
  return heroDataState ? heroDataState->HeroData() : SaveLoadManager::Refs().heroSettings.placeholderHeroData;
}

bool Hero::TryLevelUp(bool bulk) {
  if (level >= GetMaxLevel()) return false;
  if (!Saved<CurrencyData>().TrySpendGoldAndRunes(ContextCategory::UpgradeHeroLevel, GetRequiredGoldToLevelUp(),
                                                  GetRequiredRuneToLevelUp())) {
    return false;
  }
  LevelUp(bulk);
  return true;
}

void Hero::LevelUp(bool bulk) {
  level++;
  Roster().SetDirty();
  CustomEventTracker::GainProgress(CustomEventType::UpgradeHeroXTimes, 1);
  if (!bulk) TellLevel(level);
}

bool Hero::TryLevelUpAll() {
  const int before = level;
  while (TryLevelUp(true)) {
  }
  if (level == before) return false;
  TellLevel(level);
  return true;
}

bool Hero::TryStarUp() {
  if (stars >= maxStars || !TrySpendShards(ContextCategory::UpgradeHeroStar, GetRequiredShardsToStarUp())) return false;
  StarUp();
  return true;
}

void Hero::StarUppedWithIAP() {
  if (stars < maxStars) StarUp();
}

void Hero::StarUp() {
  stars++;
  Roster().SetDirty();
  CustomEventTracker::GainProgress(CustomEventType::EvolveHeroXTimes, 1);
  if (!unlocked) UnlockHero();
  Tell(OnStarUp, stars);
  CustomEventTracker::GainProgress(CustomEventType::EvolveAHeroToXStar, stars, true);
}

void Hero::GainShards(ContextCategory category, int amount) {
  TrackingEventData::SendCurrencyChangeEvent(category, "Gain", "Shards+" + engine::EnumName(type), amount);
  shards = engine::LimitedSum(shards, amount);
  Roster().SetDirty();
  CustomEventTracker::GainProgress(CustomEventType::CollectXHeroShards, amount);
  Tell(OnShardGained, amount, type);
}

bool Hero::TrySpendShards(ContextCategory category, int amount) {
  if (shards < engine::Magnitude(amount)) return false;
  SpendShards(category, amount);
  return true;
}

void Hero::SpendShards(ContextCategory category, int amount) {
  amount = engine::Magnitude(amount);
  TrackingEventData::SendCurrencyChangeEvent(category, "Spend", "Shards+" + engine::EnumName(type), amount);
  shards = engine::LimitedSum(shards, -amount);
  Roster().SetDirty();
  Tell(OnShardSpent, amount, type);
}

void Hero::UnlockHero() {
  unlocked = true;
  Roster().SetDirty();
  const engine::List<HeroType>& all = Roster().AvailableHeroTypes();
  if (std::all_of(all.begin(), all.end(), [](HeroType each) { return Roster().GetHero(each)->unlocked; })) {
    CustomEventTracker::GainProgress(CustomEventType::UnlockAllHeroes, 1);
  }
  Select();
  Tell(OnUnlock);
}

void Hero::Select() {
  const HeroType previous = Roster().GetCurrentHeroType();
  if (type == previous) return;
  Roster().SelectHero(type);
  Roster().SetDirty();
  Tell(OnHeroSelected, type);
  Tell(OnHeroDeSelected, previous);
}

int Hero::GetSalvageGoldYield() const {
  return EconomyFormulas::SumOfLevels(level, EconomyFormulas::GetGoldAmountToLevelUpHero);
}
int Hero::GetSalvageRuneYield() const {
  return EconomyFormulas::SumOfLevels(level, EconomyFormulas::GetRuneAmountToHeroLevelUp);
}

void Hero::Salvage() {
  if (level < 2) return;
  const int gold = GetSalvageGoldYield(), runes = GetSalvageRuneYield();
  level = 1;
  Roster().SetDirty();
  CurrencyData& wallet = Saved<CurrencyData>();
  wallet.GainGold(ContextCategory::SalvageHero, gold);
  wallet.GainRune(ContextCategory::SalvageHero, runes);
  Tell(OnSalvage, type, gold, runes);
}

int Hero::GetMaxLevel() const { return EconomyFormulas::GetHeroMaxLevel(stars); }
int Hero::GetNextMaxLevel() const { return EconomyFormulas::GetHeroMaxLevel(std::min(stars + 1, maxStars)); }
int Hero::GetRequiredGoldToLevelUp() const { return EconomyFormulas::GetGoldAmountToLevelUpHero(level); }
int Hero::GetRequiredRuneToLevelUp() const { return EconomyFormulas::GetRuneAmountToHeroLevelUp(level); }
int Hero::GetRequiredShardsToStarUp() const { return EconomyFormulas::GetShardAmountToHeroStarUp(stars); }

bool Hero::IsReadyToLevelUp() const {
  const CurrencyData& wallet = Saved<CurrencyData>();
  return level < GetMaxLevel() && wallet.runes >= static_cast<float>(GetRequiredRuneToLevelUp()) &&
         wallet.gold >= static_cast<float>(GetRequiredGoldToLevelUp());
}
bool Hero::IsReadyToStarUp() const { return stars < maxStars && shards >= GetRequiredShardsToStarUp(); }

double Hero::GetAttackMultiplier() const { return EconomyFormulas::GetHeroAttackMultiplier(level, stars, GetRarity()); }
double Hero::GetHpMultiplier() const { return EconomyFormulas::GetHeroHpMultiplier(level, stars, GetRarity()); }
double Hero::GetNextLevelAtk() const {
  return EconomyFormulas::GetHeroAttackMultiplier(std::clamp(level + 1, 1, GetMaxLevel()), stars, GetRarity());
}
double Hero::GetNextLevelHp() const {
  return EconomyFormulas::GetHeroHpMultiplier(std::clamp(level + 1, 1, GetMaxLevel()), stars, GetRarity());
}
double Hero::GetNextStarAtk() const {
  return EconomyFormulas::GetHeroAttackMultiplier(level, std::min(stars + 1, maxStars), GetRarity());
}
double Hero::GetNextStarHp() const {
  return EconomyFormulas::GetHeroHpMultiplier(level, std::min(stars + 1, maxStars), GetRarity());
}

HeroRarity Hero::GetRarity() const { return Data().rarity; }
UltiType Hero::GetUltiType() const { return Data().ulti; }
UltiType Hero::GetActiveUltiType() const { return stars < 1 ? UltiType::none : GetUltiType(); }
const engine::List<StatData>& Hero::GetStarBonusStats() const { return Data().starBonusStats; }
const engine::List<StatData>& Hero::GetLevelBonusStats() const { return Data().levelBonusStats; }
const engine::AssetRef& Hero::GetUltiRef() const { return Data().ultiSettingRef; }

std::string Hero::GetName() const { return LanguageManager::GetString("ui_heroName_" + engine::EnumName(type)); }
std::string Hero::GetShortName() const {
  return LanguageManager::GetString("ui_heroName_" + engine::EnumName(type) + "Short");
}
std::string Hero::GetRarityName() const {
  return LanguageManager::GetString("ui_heroRarity_" + engine::EnumName(GetRarity()));
}

void Hero::GetIconSprite(const std::function<void(const engine::AssetRef&)>& action) const {
  if (heroDataState) heroDataState->WhenLoaded([action](const HeroData& data) { action(data.menuIconRef); });
}
void Hero::GetPortraitSprite(bool isActive, const SpriteAction& action) const {
  const HeroData& data = Data();
  CustomResourceManager::LoadAsset<engine::Sprite>(isActive ? data.activePortraitRef : data.deactivePortraitRef,
                                                   action);
}
void Hero::GetShardSprite(const SpriteAction& action) const {
  CustomResourceManager::LoadAsset<engine::Sprite>(Data().shardIconRef, action);
}
void Hero::GetBgSprite(bool isActive, const SpriteAction& action) const {
  const RarityData& rarity = CustomResourceManager::LoadRarityData(GetRarity());
  CustomResourceManager::LoadAsset<engine::Sprite>(isActive ? rarity.activeBgSpriteRef : rarity.deactiveBgSpriteRef,
                                                   action);
}
