#pragma once
#include <string>

#include "player/items/Item.h"
#include "player/skills/SkillTypes.h"

// All kinds of items except gear.

// An item with an amount.
class CountedItem : public Item {
 public:
  int amount;

  explicit CountedItem(ItemType type = ItemType::Gear, int amount = 0) : amount(amount) { this->type = type; }
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }

  RECORD_OF(CountedItem, Item, amount)
};

// What gear of a slot is levelled up with.
class Blueprint final : public CountedItem {
 public:
  Blueprint() : CountedItem(ItemType::Material) {}
  void RandomizeAttack();  // a slot that raises attack
  void RandomizeHp();

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(Blueprint, CountedItem)
};

// Gold, gems, energy, experience, boss-rush energy or runes.
class Currency final : public CountedItem {
 public:
  Currency() = default;
  Currency(ItemType type, int amount);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  float GetScale() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override { return item.type == type; }

  RECORD_OF(Currency, CountedItem)
};

// A key that opens chests.
class ItemKey final : public CountedItem {
 public:
  int subType = kSilverKey;  // a KeyKind
  int stageIndex = 0;

  ItemKey() : CountedItem(ItemType::Key, 1) {}

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(1, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemKey, CountedItem, subType, stageIndex)
};

// Pays for a revive, a night guard or another offer of skills.
class Token final : public CountedItem {
 public:
  TokenType subType = TokenType::REVIVE;

  Token() : CountedItem(ItemType::Token, 1) {}

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(Token, CountedItem, subType)
};

class HeroShard final : public CountedItem {
 public:
  HeroType heroType = HeroType::Dived;
  HeroRarity heroRarity = HeroRarity::Apprentice;

  HeroShard() : CountedItem(ItemType::Shard) {}
  HeroShard(HeroType heroType, HeroRarity heroRarity, int amount);  // Random is drawn here

  // Called twice when the hero's own content was still loading: first with a stand-in.
  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(1, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  std::string GetRarityString() const;  // the name in its rarity's colour
  static engine::Color GetRarityColor(HeroRarity rarity);

  RECORD_OF(HeroShard, CountedItem, heroType, heroRarity)
};

// Experience of the newcomers' or the weekly quests.
class EventProgressXp final : public CountedItem {
 public:
  ProgressXpType xpType = ProgressXpType::newbieXp;

  EventProgressXp() : CountedItem(ItemType::EventProgressXp) {}
  EventProgressXp(int amount, ProgressXpType xpType);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  // Heard by the quests that count it.
  static inline engine::Static<engine::Event<ProgressXpType, int>> OnGained;

  RECORD_OF(EventProgressXp, CountedItem, xpType)
};

// Shows what ultimate a hero or a feature brings.
class ItemUlti final : public Item {
 public:
  UltiType ultiType = UltiType::InfernoRush;

  ItemUlti() { type = ItemType::Ulti; }
  explicit ItemUlti(UltiType ultiType);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  int GetAmount() const override { return 0; }
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  float GetScale() const override { return 0.55f; }
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemUlti, Item, ultiType)
};

// Shows what spell becomes available.
class ItemSkill final : public Item {
 public:
  SkillType skillType = SkillType::LIGHTNINGAURA;
  bool isEvolved = false;

  ItemSkill() { type = ItemType::Skill; }
  ItemSkill(SkillType skillType, bool isEvolved);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  int GetAmount() const override { return 0; }
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  float GetScale() const override { return 0.55f; }
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemSkill, Item, skillType, isEvolved)
};

// What a live event lets players collect.
class ItemEventCollectable final : public CountedItem {
 public:
  std::string key;  // key of the event

  ItemEventCollectable() : CountedItem(ItemType::EventCollectable, 1) {}

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  void Gain(ContextCategory category) override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemEventCollectable, CountedItem, key)
};

class ItemTowerOfFortuneTicket final : public CountedItem {
 public:
  std::string key;  // key of the event

  ItemTowerOfFortuneTicket() : CountedItem(ItemType::TowerOfFortuneTicket, 1) {}

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemTowerOfFortuneTicket, CountedItem, key)
};
