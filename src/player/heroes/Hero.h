#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/data/Record.h"
#include "player/heroes/HeroSettings.h"
#include "player/items/ItemSettings.h"

class HeroDataState;

// A hero of the roster. Gold and runes buy levels up to a limit that stars raise; shards buy stars, the first of which
// unlocks him.
class Hero : public std::enable_shared_from_this<Hero> {
 public:
  static constexpr int maxStars = 5;

  Hero() = default;
  Hero(HeroType type, bool unlocked, int stars, int level)
      : type(type), unlocked(unlocked), level(level), stars(stars) {}

  HeroType GetType() const { return type; }
  bool IsUnlocked() const { return unlocked; }
  int GetLevel() const { return level; }
  int GetStars() const { return stars; }
  int GetShards() const { return shards; }

  // `bulk` leaves it to the caller to tell of the new level.
  bool TryLevelUp(bool bulk = false);
  bool TryLevelUpAll();  // as far as limit, gold and runes allow
  bool TryStarUp();
  void StarUppedWithIAP();  // the star was bought in the store
  void GainShards(ContextCategory category, int amount);
  bool TrySpendShards(ContextCategory category, int amount);
  void SpendShards(ContextCategory category, int amount);
  void UnlockHero();
  void Select();
  void Salvage();  // back to level 1; pays back all that the levels cost

  int GetMaxLevel() const;
  int GetNextMaxLevel() const;  // the highest level with one star more
  int GetRequiredGoldToLevelUp() const;
  int GetRequiredRuneToLevelUp() const;
  int GetRequiredShardsToStarUp() const;
  bool IsReadyToLevelUp() const;
  bool IsReadyToStarUp() const;
  int GetSalvageGoldYield() const;
  int GetSalvageRuneYield() const;

  double GetAttackMultiplier() const;
  double GetHpMultiplier() const;
  double GetNextLevelAtk() const;
  double GetNextLevelHp() const;
  double GetNextStarAtk() const;
  double GetNextStarHp() const;

  // From his content, or from the stand-in's while that loads.
  HeroRarity GetRarity() const;
  UltiType GetUltiType() const;
  UltiType GetActiveUltiType() const;  // none before the first star
  const engine::List<StatData>& GetStarBonusStats() const;
  const engine::List<StatData>& GetLevelBonusStats() const;
  const engine::AssetRef& GetUltiRef() const;
  std::string GetName() const;
  std::string GetShortName() const;  // "Zada"
  std::string GetRarityName() const;

  // The picture comes later, or never when it can't be loaded.
  void GetIconSprite(const std::function<void(const engine::AssetRef&)>& action) const;
  void GetPortraitSprite(bool isActive, const SpriteAction& action) const;
  void GetShardSprite(const SpriteAction& action) const;
  void GetBgSprite(bool isActive, const SpriteAction& action) const;

  void LoadData();  // attaches the content that the roster holds

  // A screen that shows a hero must remove its handlers: these outlive scenes.
  static inline engine::Static<engine::Event<HeroType>> OnHeroSelected, OnHeroDeSelected;
  static inline engine::Static<engine::Event<int, HeroType>> OnShardGained, OnShardSpent;
  static inline engine::Static<engine::Event<int>> OnLevelUp, OnStarUp;
  static inline engine::Static<engine::Event<>> OnUnlock;
  static inline engine::Static<engine::Event<HeroType, int, int>> OnSalvage;  // the gold and runes that came back

 private:
  const HeroData& Data() const;
  void LevelUp(bool bulk);
  void StarUp();

  HeroType type = HeroType::Dived;
  bool unlocked = false;
  int level = 1, stars = 0, shards = 0;
  std::shared_ptr<const HeroDataState> heroDataState;

  RECORD(Hero, type, unlocked, level, stars, shards)
};
