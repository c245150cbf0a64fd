#pragma once
#include "engine/data/Enum.h"

// What items are made of. Names stand in text keys and analytics, numbers in stored files: neither may change.

ENUM(ItemType, Gear, Material, Gold, Gem, Energy, Key, Skill, Xp, Token, MetaChest, BossRushEnergy, Rune, Shard, Ulti,
     EventProgressXp, EventCollectable, TowerOfFortuneTicket);
ENUM(ItemRarity, Common, Uncommon, Rare, Epic, Legendary, Artifact, count);
ENUM(ItemSlot, Weapon, Chest, Glove, Boot, Ring, Amulet, count);
ENUM(ItemSorting, RARITY, LEVEL, SLOT);
ENUM(HideType, NONE, HIDESLOT, HIDEARCHETYPE);  // how gear is disguised before it is revealed
ENUM(ProgressXpType, newbieXp, weeklyXp, count);
ENUM(TokenType, REVIVE, NIGHTGUARD, REROLL, count);
enum KeyKind : int { kSilverKey, kMegaKey, kEnchantedKey, kSmallHeroKey, kMegaHeroKey, kKeyKinds };

// Values of the hero that bonuses raise.
ENUM(StatType, AttackPower, MaxHealth, Ulti, Custom, LootRadius, CooldownReduction, DamageReduction, Dodge,
     ExperienceGain, CritChance, HealPerSecond, MovementSpeed);

// What a piece of gear raises.
ENUM(ItemStat, AttackPower, MaxHp, MovementSpeed, SpellDamage, FrostShielDamage, FrostBoltProjectile, FireBreathArea,
     HealInMeteor, DoubleArcaneblast, FasterArcaneBeam, LightningBoltCrit, LightningAuraSlow, count);

ENUM(HeroType, Dived, Zada, Vaverov, Ruzazo, Zoz, Dovu, count, Random, Placeholder);
ENUM(HeroRarity, Apprentice, Adept, Master, Locked);
ENUM(UltiType, InfernoRush, Counterspell, UnstableSurge, SonicLance, DivinePalm, FrostAura, none, Placeholder);

// The reason for a gain or an expense, for analytics.
ENUM(ContextCategory, StartStage, EndStage, UnlockStage, LevelUp, SmallChest, MegaChest, StageBoss1, StageBoss2, IAP,
     EnergyTimer, PermanentUpgrade, RewardedAd, Salvage, LevelUpGear, EndTutorial, DailyLogin, Revive, Mail,
     IdleEarnings, NightGuard, StageBoss3, DailyQuest, DailyQuestChest, EndlessReward, DailyOffer, GoldPackFree,
     OfferPopup, StageOffers, Discord, Reroll, ReviveOffer, PiggyBank, IAPGift, BlackMarket, EnchantedChest, Roulette,
     MetaChest, GoldPack, EnergyPack, DailyMode, UpgradeHeroLevel, UpgradeHeroStar, SalvageHero, MegaHeroChest,
     SmallHeroChest, FeatureUnlock, DailyModeNormal, DailyModeExtreme, DailyModeChest1, DailyModeChest2,
     DailyModeChest3, DailyModeChest4, EventTournament, EventCollaborate, EventTowerOfFortune, RewardMeter, Achievement,
     NewbieQuest, Snitch, WeeklyQuest, BattlePass, Null);
