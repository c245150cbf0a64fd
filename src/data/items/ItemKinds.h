#pragma once
#include <string>

#include "data/items/Item.h"
#include "skills/EntityUtils.h"

// The kinds of items but for gear.

// What gear of a slot is levelled up with.
class Blueprint final : public Item {
 public:
  int amount = 0;

  Blueprint() { type = ItemType::Material; }
  void RandomizeAttack();  // a slot that raises attack
  void RandomizeHp();

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(Blueprint, Item, amount)
};

// Gold, gems, energy, experience, boss-rush energy or runes.
class Currency final : public Item {
 public:
  int amount = 0;

  Currency() = default;
  Currency(ItemType type, int amount);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  float GetScale() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override { return item.type == type; }

  RECORD_OF(Currency, Item, amount)
};

// Opens chests.
class ItemKey final : public Item {
 public:
  int subType = 0;  // 0 silver, 1 mega, 2 enchanted, 3 small hero chest, 4 mega hero chest
  int stageIndex = 0;
  int amount = 1;

  ItemKey() { type = ItemType::Key; }

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(1, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemKey, Item, subType, stageIndex, amount)
};

// Pays for a revive, a night guard or another offer of skills.
class Token final : public Item {
 public:
  TokenType subType = TokenType::REVIVE;
  int amount = 1;

  Token() { type = ItemType::Token; }

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  engine::Color GetColor() const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(Token, Item, subType, amount)
};

class HeroShard final : public Item {
 public:
  HeroType heroType = HeroType::Dived;
  HeroRarity heroRarity = HeroRarity::Apprentice;
  int amount = 0;

  HeroShard() { type = ItemType::Shard; }
  HeroShard(HeroType heroType, HeroRarity heroRarity, int amount);  // Random is drawn here

  // Called twice when the hero's own content was still loading: first with a stand-in.
  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetTypeName(bool english = false) const override { return GetName(english); }
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(1, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  std::string GetRarityString() const;  // the name in its rarity's colour
  static engine::Color GetRarityColor(HeroRarity rarity);

  RECORD_OF(HeroShard, Item, heroType, heroRarity, amount)
};

// Experience of the newcomers' or the weekly quests.
class EventProgressXp final : public Item {
 public:
  int amount = 0;
  ProgressXpType xpType = ProgressXpType::newbieXp;

  EventProgressXp() { type = ItemType::EventProgressXp; }
  EventProgressXp(int amount, ProgressXpType xpType);

  void GetSprite(const SpriteAction& action) const override;
  void GetBackgroundSprite(const SpriteAction& action) const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  void Flow(engine::SceneObject* from) override { StartFlow(amount, from); }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  // The quests that count it.
  static inline engine::Static<engine::Event<ProgressXpType, int>> OnGained;

  RECORD_OF(EventProgressXp, Item, amount, xpType)
};

// Shows what ultimate a hero or a feature brings.
class ItemUlti final : public Item {
 public:
  UltiType ultiType = UltiType::InfernoRush;

  ItemUlti() { type = ItemType::Ulti; }
  explicit ItemUlti(UltiType ultiType);

  void GetSprite(const SpriteAction& action) const override;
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

  int GetAmount() const override { return 0; }
  std::string GetName(bool english = false) const override;
  std::string GetDescription() const override;
  float GetScale() const override { return 0.55f; }
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemSkill, Item, skillType, isEvolved)
};

// What a live event lets players collect.
class ItemEventCollectable final : public Item {
 public:
  std::string key;  // the event's
  int amount = 1;

  ItemEventCollectable() { type = ItemType::EventCollectable; }

  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemEventCollectable, Item, key, amount)
};

class ItemTowerOfFortuneTicket final : public Item {
 public:
  std::string key;  // the event's
  int amount = 1;

  ItemTowerOfFortuneTicket() { type = ItemType::TowerOfFortuneTicket; }

  void GetBackgroundSprite(const SpriteAction& action) const override;
  int GetAmount() const override { return amount; }
  void SetAmount(int value) override { amount = value; }
  void Gain(ContextCategory category) override;
  bool IsExactlySame(const Item& item) const override;

  RECORD_OF(ItemTowerOfFortuneTicket, Item, key, amount)
};
