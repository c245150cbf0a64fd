#pragma once
#include <string>

#include "player/items/Item.h"

struct GearData;
class Gear;
class Joker;
using GearPtr = std::shared_ptr<Gear>;
using GearList = engine::List<GearPtr>;

// A piece of equipment. The inventory (GearsData) owns it and carries out what changes it.
class Gear : public Item {
 public:
  static constexpr int kEnchantedArchetype = 4, kJokerArchetype = 999;

  int archetypeIndex = 0;  // of its slot: 0 to 3 ordinary, then the enchanted set
  bool equipped = false;
  int level = 1;
  int amount = 1;
  ItemRarity rarity = ItemRarity::Common;
  int subRarity = 0;
  HideType hideType = HideType::NONE;
  bool isJoker = false;

  bool isEnchanted() const { return archetypeIndex == kEnchantedArchetype; }
  int GetCumRarity() const;  // its grade on the scale from 0 to 11
  int GetMaxLevel() const;
  bool HasAttackPower() const;  // false: it raises health
  double GetMainStatValue() const { return GetMainStatValue(level); }
  double GetMainStatValue(int atLevel) const;
  double GetMainStatForNextLevel() const { return GetMainStatValue(level + 1); }

  const engine::Map<ItemRarity, int>& RarityPower() const;  // percent of all attack or health, with each rarity reached

  static GearPtr GetRandomGear();
  static GearPtr GetGearFromWeightArray(const engine::List<int>& weights);  // by rarity
  static GearPtr GetBaseSetItem(ItemSlot slot, int archetype);
  static GearPtr GetGearFromData(const GearData& data);
  GearData GetData() const;  // without the sub-rarity
  void Randomize();

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  const engine::AssetRef& GetHeldSpriteRef() const;  // of a weapon in a hero's hand
  engine::Color GetColor() const override { return GetRarityColor(rarity); }
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(1, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  std::string GetRarityString() const;
  std::string GetAttributeString(int rarityIndex) const;  // the bonus that comes with a rarity
  std::string GetSetInfo(int index) const;                // empty but for the enchanted set
  engine::Color GetSpriteColor() const;                   // darkens what is disguised
  engine::Color GetEnchantColor() const;
  std::string GetEventString() const;

  int GetBlueprintCountToLevelUp() const;
  int GetGoldAmountToLevelUp() const;
  bool CanLevelUp() const;
  bool CanLevelUpMaxLevelCheck() const { return level < GetMaxLevel(); }
  bool CanLevelUpBlueprintCheck() const;
  bool CanLevelUpGoldCheck() const;
  bool IsBestGearOption();
  bool BeatsWorn();

  void Equip();
  void Unequip();
  void Downgrade();
  void Salvage();
  void LevelUp();
  void LevelUpAll();

  bool CanBeMergedTo(const Gear& mainGear) const;
  GearPtr GetFusedGear() const;  // the piece one grade up; null at the top
  GearPtr Copy() const;          // a copy to be shown after the piece itself has changed
  std::shared_ptr<Joker> GetJokerYield() const;
  int GetSalvageGoldYield() const;
  int GetSalvageBlueprintYield() const;
  GearPtr GetSalvagedGear() const;
  ItemList GetSalvageYields() const;

  RECORD_OF(Gear, Item, archetypeIndex, equipped, level, amount, rarity, subRarity, hideType, isJoker)

 private:
  int GetQuality() const;  // which of its pictures it has
  std::string TextKey() const;
  GearPtr self() { return std::static_pointer_cast<Gear>(shared_from_this()); }
  void LevelUpBy(int most);
  void ReportLevels(int count) const;
};

// Stands for any piece of its slot and rarity where pieces are fused. The inventory keeps them as counted stacks.
class Joker final : public Gear {
 public:
  Joker();

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override { GetSprite(action); }
  void Gain(ContextCategory category) override;
};
