#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/data/Record.h"
#include "player/items/ItemTypes.h"

namespace engine {
struct Sprite;
}
using SpriteAction = std::function<void(std::shared_ptr<const engine::Sprite>)>;

// What worn gear of a kind gives besides attack or health, from a rarity on.
struct GearBonus {
  StatType type = StatType::Custom;  // told by texts and given by rules of the run
  float value = 0;
  ItemRarity from = ItemRarity::Common;
  RECORD(GearBonus, type, value, from)
};

// One kind of gear of a slot: 0 to 3 are the ordinary ones, 4 the enchanted set.
struct ItemArchetype {
  std::string id;
  engine::List<ItemStat> stats;  // the first one decides whether it raises attack or health
  GearBonus bonus;
  int dropWeight = 100;
  engine::List<engine::AssetRef> mainSpriteRefs;  // plain, better, best
  engine::List<engine::AssetRef> heldSpriteRefs;  // as a hero holds them, plain, better, best: weapons only
  void GetSprite(const SpriteAction& action, int quality = 0) const;
  RECORD(ItemArchetype, id, stats, bonus, dropWeight, mainSpriteRefs, heldSpriteRefs)
};

struct ItemRefs {
  engine::AssetRef mainSpriteRef, bgSpriteRef;
  engine::Color color;  // colour of the name
  float scale = 1;      // scale of the picture
  RECORD(ItemRefs, mainSpriteRef, bgSpriteRef, color, scale)
};

// Bonuses for wearing several pieces of the enchanted set.
struct EnchantedSet {
  float overcharge = 0;                  // seconds that each worn piece but the weapon adds
  ItemRarity from = ItemRarity::Common;  // the lowest rarity of pieces that add any
  int piecesForMore = 0;                 // with so many pieces all seconds are multiplied by `more`
  float more = 1;                        // applied again for each further piece
  RECORD(EnchantedSet, overcharge, from, piecesForMore, more)
};

// The kinds of gear and what they give; pictures and colours of all items.
struct ItemSettings {
  engine::Map<TokenType, ItemRefs> tokenRefs;
  engine::Map<ItemSlot, engine::List<ItemArchetype>> itemArchetypes;
  engine::Map<ItemSlot, engine::AssetRef> blueprintRefs, hiddenGearRefs;
  engine::Map<ItemSlot, engine::Map<ItemRarity, engine::AssetRef>> jokerRefs;
  engine::Map<ItemType, ItemRefs> currencyRefs;
  engine::Map<ProgressXpType, ItemRefs> progressXpRefs;
  engine::List<ItemRefs> keyRefs;
  engine::Map<ItemRarity, engine::AssetRef> rarityBgRefs;
  engine::Map<HeroRarity, engine::AssetRef> heroShardBgRefs;
  engine::AssetRef blueprintBgRef, blueprintHiddenBgRef;
  // Percent of all attack or health that a worn piece adds for each rarity up to its own.
  engine::Map<ItemRarity, int> rarityPower, enchantedRarityPower;
  EnchantedSet enchantedSet;
  engine::Map<ItemRarity, engine::Color> rarityColors, enchantColors, disguiseColors;
  engine::Map<HeroRarity, engine::Color> heroRarityColors;
  engine::Color blueprintColor;
  RECORD(ItemSettings, tokenRefs, itemArchetypes, blueprintRefs, hiddenGearRefs, jokerRefs, currencyRefs,
         progressXpRefs, keyRefs, rarityBgRefs, heroShardBgRefs, blueprintBgRef, blueprintHiddenBgRef, rarityPower,
         enchantedRarityPower, enchantedSet, rarityColors, enchantColors, disguiseColors, heroRarityColors,
         blueprintColor)
};
