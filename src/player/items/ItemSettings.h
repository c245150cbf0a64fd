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
using SpriteAction = std::function<void(std::shared_ptr<engine::Sprite>)>;

// One kind of gear of a slot: 0 to 3 are the ordinary ones, 4 the enchanted set.
struct ItemArchetype {
  std::string id;
  engine::List<ItemStat> stats;  // the first one decides whether it raises attack or health
  int dropWeight = 100;
  engine::List<engine::AssetRef> mainSpriteRefs;  // plain, better, best
  void GetSprite(const SpriteAction& action, int quality = 0) const;
  RECORD(ItemArchetype, id, stats, dropWeight, mainSpriteRefs)
};

struct ItemRefs {
  engine::AssetRef mainSpriteRef, bgSpriteRef;
  RECORD(ItemRefs, mainSpriteRef, bgSpriteRef)
};

// The pictures of all items, and the kinds of gear.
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
  RECORD(ItemSettings, tokenRefs, itemArchetypes, blueprintRefs, hiddenGearRefs, jokerRefs, currencyRefs,
         progressXpRefs, keyRefs, rarityBgRefs, heroShardBgRefs, blueprintBgRef, blueprintHiddenBgRef)
};
