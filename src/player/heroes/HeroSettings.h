#pragma once
#include <memory>
#include <string>

#include "engine/content/AssetRef.h"
#include "engine/core/Task.h"
#include "engine/data/Record.h"
#include "player/items/ItemTypes.h"

// One bonus of a hero, in percent or percentage points.
struct StatData {
  StatType type = StatType::AttackPower;
  float value = 0;
  bool ShowValue() const { return type != StatType::Ulti && type != StatType::Custom; }
  RECORD(StatData, type, value)
};

// What a hero's ultimate can do before his stars improve it.
struct UltiData {
  engine::AssetRef iconRef;
  float damage = 0, cooldown = 0, duration = 0, crit = 0;
  int additionalCharge = 0;  // charges beyond the first
  RECORD(UltiData, iconRef, damage, cooldown, duration, crit, additionalCharge)
};

// The colours of the screens that show a hero or his rarity.
struct HeroTheme {
  engine::Color bgColor, fieldBgColor, fieldTitleBgColor, starInfoBgColor, starInfoTitleBgColor, selectedBgColor,
      topGradientColor, fogColor, bgGlowColor, wallColor, platformColor, groundColor, magicCircleBaseColor,
      magicCircleGlowColor, inventorySlotColor;
  RECORD(HeroTheme, bgColor, fieldBgColor, fieldTitleBgColor, starInfoBgColor, starInfoTitleBgColor, selectedBgColor,
         topGradientColor, fogColor, bgGlowColor, wallColor, platformColor, groundColor, magicCircleBaseColor,
         magicCircleGlowColor, inventorySlotColor)
};

struct HeroData : HeroTheme {
  HeroType type = HeroType::Dived;
  std::string productId;  // of the store's star
  engine::AssetRef activePortraitRef, deactivePortraitRef;
  engine::AssetRef ingamePrefabRef, uiPrefabRef;  // templates: in a run and in the menu
  engine::AssetRef menuIconRef, shardIconRef, ultiSettingRef;
  HeroRarity rarity = HeroRarity::Apprentice;
  UltiType ulti = UltiType::none;
  engine::List<StatData> starBonusStats, levelBonusStats;  // bonuses of each star, and of each 20 levels

  const StatData& GetStarBonusStat(int stars) const { return starBonusStats[stars]; }
  RECORD_OF(HeroData, HeroTheme, type, productId, activePortraitRef, deactivePortraitRef, ingamePrefabRef, uiPrefabRef,
            menuIconRef, shardIconRef, ultiSettingRef, rarity, ulti, starBonusStats, levelBonusStats)
};

struct RarityData : HeroTheme {
  engine::AssetRef activeBgSpriteRef, deactiveBgSpriteRef;
  HeroRarity rarity = HeroRarity::Apprentice;
  RECORD_OF(RarityData, HeroTheme, activeBgSpriteRef, deactiveBgSpriteRef, rarity)
};

struct HeroSettings {
  HeroData startingHeroData;                                      // ships with the game
  HeroData placeholderHeroData;                                   // stands in while a hero's content loads
  engine::Map<HeroType, engine::AssetRef> availableHeroDataRefs;  // all but the starting hero
  engine::List<RarityData> rarityDatas;                           // by HeroRarity
  engine::AssetRef hiddenShardRef;
  float walkingSpeed = 0, lootRadius = 0;  // of every hero without bonuses, in world units

  engine::Task<std::shared_ptr<const HeroData>> GetHeroData(HeroType type) const;
  RECORD(HeroSettings, startingHeroData, placeholderHeroData, availableHeroDataRefs, rarityDatas, hiddenShardRef,
         walkingSpeed, lootRadius)
};
