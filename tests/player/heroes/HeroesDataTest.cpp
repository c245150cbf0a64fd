#include "TestGame.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/core/Log.h"
#include "engine/core/Scene.h"
#include "player/config/GameSettings.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroShopData.h"
#include "player/heroes/HeroesData.h"
#include "player/rewards/Chests.h"

namespace {

// Dived from the start, Zada and Zoz as assets; Zoz's can't be read.
class HeroesDataTest : public TestGame {
 protected:
  HeroesDataTest() {
    WriteAsset("ulti", R"({"kind": "UltiData", "damage": 7})");
    WriteAsset("zada", R"({"kind": "HeroData", "type": "Zada", "rarity": "Adept", "ulti": "FrostAura",
      "ultiSettingRef": "ulti", "starBonusStats": [{"type": "Dodge", "value": 3}]})");
    WriteAsset("zoz", R"({"kind": "HeroData", "type": "Zoz", "rarity": "no such rarity"})");
    Begin(true);
    Step(5);
  }

  static void Begin(bool withZoz) {
    orvell::OrvellFrameworkSettings& settings = orvell::OrvellFramework::Settings();
    settings.simConfigJson = R"({
      "heroStarLevelLimits": "20,40,60,80,100", "heroStarMultipliers": "1,2,3,4,5", "heroRarityMultipliers": "1,2,3,1",
      "heroUpgradeGoldCost": 100, "heroUpgradeGoldCostPow": 10, "heroRuneCostMultiplier": 1, "heroRuneCostRepeat": 5,
      "heroRuneCostSplit": 10, "heroPowerBase": 1, "heroPowerUpgradeIncrease": 0.5, "maxEnergy": 30})";
    settings.heroShopConfig = R"({"smallChestPrice": 10, "smallChest10Price": 90, "smallChestWeight": [1, 0, 0],
      "megaChestPrice": 30, "megaChest10Price": 270, "megaChestWeight": [1, 0, 0], "inXOpens": 10,
      "shardCostsForStarUp": [5, 10, 20, 40, 80]})";
    const auto game = std::make_shared<GameSettings>();
    HeroSettings& heroes = game->heroSettings;
    heroes.startingHeroData.ulti = UltiType::SonicLance;
    heroes.startingHeroData.ultiSettingRef = "ulti";
    heroes.startingHeroData.levelBonusStats = {{StatType::AttackPower, 10}, {StatType::CritChance, 5}};
    heroes.startingHeroData.starBonusStats = {{StatType::MaxHealth, 50}};
    heroes.placeholderHeroData.type = HeroType::Placeholder;
    heroes.availableHeroDataRefs = engine::Map<HeroType, engine::AssetRef>::New();
    heroes.availableHeroDataRefs[HeroType::Zada] = "zada";
    if (withZoz) heroes.availableHeroDataRefs[HeroType::Zoz] = "zoz";
    SaveLoadManager::SetRefs(game);
    SaveLoadManager::Initialize();
  }

  engine::Log::Capture log;  // the missing hero Zoz is logged

  static HeroesData& Roster() { return Saved<HeroesData>(); }
  static Hero& HeroOf(HeroType type) { return *Roster().GetHero(type); }
  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
};

TEST_F(HeroesDataTest, TheRosterStandsBeforeItsContentIsLoaded) {
  Begin(true);
  EXPECT_EQ(Roster().GetCurrentHeroType(), HeroType::Dived);
  EXPECT_TRUE(HeroOf(HeroType::Dived).IsUnlocked());
  EXPECT_FALSE(HeroOf(HeroType::Zada).IsUnlocked());
  EXPECT_EQ(HeroOf(HeroType::Zada).GetLevel(), 1);

  int calls = 0;
  const HeroDataState& zoz = **Roster().HeroDataStateDict().Find(HeroType::Zoz);
  const HeroDataState& zada = **Roster().HeroDataStateDict().Find(HeroType::Zada);
  zada.WhenLoaded([&](const HeroData& data) { calls += data.rarity == HeroRarity::Adept; });
  zoz.WhenLoaded([&](const HeroData&) { calls += 100; });
  Step(5);
  EXPECT_EQ(calls, 1);
  EXPECT_EQ(HeroOf(HeroType::Zada).GetRarity(), HeroRarity::Adept);
  EXPECT_EQ((*Roster().UltiDict().Find(UltiType::FrostAura))->damage, 7);
  EXPECT_FALSE(zoz.IsLoaded());
  EXPECT_TRUE(log.Contains("the content of the hero Zoz is missing"));
  EXPECT_EQ(engine::Tasks::Count(), 0);  // no task still waits for Zoz
}

// The callback isn't called, since its object is destroyed with the scene.
TEST_F(HeroesDataTest, WhatComesAfterAChangeOfScenesIsToldToNobody) {
  for (const bool leaves : {false, true}) {
    Begin(true);
    const HeroDataState& zada = **Roster().HeroDataStateDict().Find(HeroType::Zada);
    ASSERT_FALSE(zada.IsLoaded());
    int calls = 0;
    zada.WhenLoaded([&calls](const HeroData&) { calls++; });
    zada.WhenUltiLoaded([&calls](const UltiData&) { calls++; });
    if (leaves) engine::Scene::Make("next")->Activate();
    Step(5);
    EXPECT_TRUE(zada.IsUltiLoaded());
    EXPECT_EQ(calls, leaves ? 0 : 2);
  }
}

TEST_F(HeroesDataTest, MissingContentIsTriedAgain) {
  EXPECT_EQ(Roster().GetHeroTypesOfRarity(HeroRarity::Master).Count(), 0);
  WriteAsset("zoz", R"({"kind": "HeroData", "type": "Zoz", "rarity": "Master", "ulti": "DivinePalm",
    "ultiSettingRef": "ulti"})");
  engine::Task<> again = Roster().LoadMissing();
  const HeroDataState& zoz = **Roster().HeroDataStateDict().Find(HeroType::Zoz);
  int calls = 0;
  zoz.WhenLoaded([&calls](const HeroData& data) { calls += data.rarity == HeroRarity::Master; });
  zoz.WhenUltiLoaded([&calls](const UltiData& ulti) { calls += ulti.damage == 7; });
  Step(5);
  EXPECT_TRUE(again.IsDone());
  EXPECT_EQ(calls, 2);
  EXPECT_EQ(HeroOf(HeroType::Zoz).GetRarity(), HeroRarity::Master);
  EXPECT_EQ(Roster().GetHeroTypesOfRarity(HeroRarity::Master).Count(), 1);
  EXPECT_EQ(Roster().GetHeroTypesOfRarity(HeroRarity::Adept).Count(), 1);  // heroes that were there aren't doubled
}

TEST_F(HeroesDataTest, TheRosterFollowsTheBuild) {
  HeroOf(HeroType::Zoz).UnlockHero();
  EXPECT_EQ(Roster().GetCurrentHeroType(), HeroType::Zoz);
  Roster().heroesDict.Remove(HeroType::Zada);
  SaveLoadManager::SaveAllDirty();
  Begin(false);
  EXPECT_EQ(Roster().GetCurrentHeroType(), HeroType::Dived);
  EXPECT_FALSE(HeroOf(HeroType::Zada).IsUnlocked());
  Begin(true);
  EXPECT_TRUE(HeroOf(HeroType::Zoz).IsUnlocked());
}

TEST_F(HeroesDataTest, LevelsCostGoldAndRunesUpToALimit) {
  Hero& dived = HeroOf(HeroType::Dived);
  std::vector<int> told;
  Hero::OnLevelUp->Add({}, [&](int level) { told.push_back(level); });
  EXPECT_FALSE(dived.TryLevelUp());
  Wallet().gold = 100 + 110 + 120 + 50;
  Wallet().runes = 1000;
  EXPECT_TRUE(dived.TryLevelUpAll());
  EXPECT_EQ(told, std::vector{4});
  EXPECT_EQ(Wallet().gold, 50);
  EXPECT_LT(Wallet().runes, 1000);
  for (int i = 0; i < 2; i++) {  // the second time there is nothing to salvage
    dived.Salvage();
    EXPECT_EQ(dived.GetLevel(), 1);
    EXPECT_EQ(Wallet().gold, 380);
    EXPECT_EQ(Wallet().runes, 1000);
  }
  Wallet().gold = Wallet().runes = 1e6f;
  EXPECT_TRUE(dived.TryLevelUpAll());
  EXPECT_EQ(dived.GetLevel(), 20);
  EXPECT_FALSE(dived.IsReadyToLevelUp());
  EXPECT_EQ(dived.GetNextLevelAtk(), dived.GetAttackMultiplier());
}

TEST_F(HeroesDataTest, StarsRaiseTheLimitOfLevelsFromTheSecondOn) {
  const int limits[] = {20, 20, 40, 60, 80, 100, 100};
  for (int stars = 0; stars <= Hero::maxStars; stars++) {
    const Hero hero(HeroType::Dived, true, stars, 1);
    EXPECT_EQ(hero.GetMaxLevel(), limits[stars]) << stars;
    EXPECT_EQ(hero.GetNextMaxLevel(), limits[stars + 1]) << stars;
  }
}

TEST_F(HeroesDataTest, TheFirstStarUnlocks) {
  Hero& zada = HeroOf(HeroType::Zada);
  std::string told;
  Hero::OnHeroSelected->Add({}, [&](HeroType type) { told += "+" + engine::EnumName(type); });
  Hero::OnHeroDeSelected->Add({}, [&](HeroType type) { told += "-" + engine::EnumName(type); });
  Hero::OnUnlock->Add({}, [&] { told += " unlocked"; });
  Hero::OnStarUp->Add({}, [&](int stars) { told += " " + std::to_string(stars); });
  zada.GainShards(ContextCategory::Null, 4);
  EXPECT_FALSE(zada.TryStarUp());
  EXPECT_FALSE(Roster().IsAnyHeroEvolvable());
  zada.GainShards(ContextCategory::Null, 1000);
  EXPECT_TRUE(Roster().IsAnyHeroEvolvable());
  EXPECT_EQ(zada.GetActiveUltiType(), UltiType::none);
  EXPECT_TRUE(zada.TryStarUp());
  EXPECT_EQ(told, "+Zada-Dived unlocked 1");
  EXPECT_EQ(zada.GetShards(), 999);
  EXPECT_EQ(zada.GetActiveUltiType(), UltiType::FrostAura);
  while (zada.TryStarUp()) {
  }
  zada.StarUppedWithIAP();
  EXPECT_EQ(zada.GetStars(), Hero::maxStars);
  EXPECT_EQ(zada.GetNextStarAtk(), zada.GetAttackMultiplier());
  EXPECT_EQ(zada.GetNextMaxLevel(), 100);
}

TEST_F(HeroesDataTest, TheNextStepKeepsWhatItPromises) {
  Hero& dived = HeroOf(HeroType::Dived);
  Wallet().gold = Wallet().runes = 1e6f;
  dived.GainShards(ContextCategory::Null, 100);
  const auto now = [&dived] { return std::pair(dived.GetAttackMultiplier(), dived.GetHpMultiplier()); };
  for (int i = 0; i < 3; i++) {
    const std::pair level(dived.GetNextLevelAtk(), dived.GetNextLevelHp());
    EXPECT_TRUE(dived.TryLevelUp());
    EXPECT_EQ(now(), level);
    const std::pair star(dived.GetNextStarAtk(), dived.GetNextStarHp());
    EXPECT_TRUE(dived.TryStarUp());
    EXPECT_EQ(now(), star);
  }
}

// Some bonuses are a percentage, others add points.
TEST_F(HeroesDataTest, EachBonusRaisesItsOwnStat) {
  constexpr StatType kInPercent[] = {StatType::AttackPower, StatType::MaxHealth, StatType::LootRadius,
                                     StatType::ExperienceGain, StatType::MovementSpeed};
  const auto values = [](const BaseStats& stats) {
    return std::map<StatType, double>{
        {StatType::AttackPower, stats.attackPower},         {StatType::MaxHealth, stats.maxHealth},
        {StatType::LootRadius, stats.lootRadius},           {StatType::ExperienceGain, stats.xpMultiplier},
        {StatType::MovementSpeed, stats.movementSpeed},     {StatType::CooldownReduction, stats.cooldownReduction},
        {StatType::DamageReduction, stats.damageReduction}, {StatType::Dodge, stats.dodge},
        {StatType::CritChance, stats.critChance},           {StatType::HealPerSecond, stats.healthRegen}};
  };
  for (const auto& [raised, none] : values({})) {
    auto game = std::make_shared<GameSettings>(SaveLoadManager::Refs());
    game->heroSettings.startingHeroData.starBonusStats = {{raised, 10}};
    SaveLoadManager::SetRefs(game);
    SaveLoadManager::Initialize();
    Roster().heroesDict[HeroType::Dived] = std::make_shared<Hero>(HeroType::Dived, true, 1, 1);
    HeroOf(HeroType::Dived).LoadData();
    BaseStats stats;
    stats.attackPower = stats.maxHealth = 200;
    for (float* each : {&stats.movementSpeed, &stats.dodge, &stats.cooldownReduction, &stats.damageReduction,
                        &stats.healthRegen, &stats.lootRadius, &stats.xpMultiplier, &stats.critChance}) {
      *each = 200;
    }
    Roster().UpdateBaseStats(stats);
    for (const auto& [type, value] : values(stats)) {
      const double after = std::ranges::find(kInPercent, raised) != std::end(kInPercent) ? 220 : 210;
      EXPECT_NEAR(value, type == raised ? after : 200, 1e-3)
          << engine::EnumName(raised) << ", " << engine::EnumName(type);
    }
  }
}

TEST_F(HeroesDataTest, AllHeroesRaiseWhatARunBeginsWith) {
  const auto statsWith = [](int stars, int level, HeroType selected) {
    Roster().heroesDict[HeroType::Dived] = std::make_shared<Hero>(HeroType::Dived, true, stars, level);
    HeroOf(HeroType::Dived).LoadData();
    Roster().SelectHero(selected);
    BaseStats stats;
    stats.attackPower = stats.maxHealth = 100;
    Roster().UpdateBaseStats(stats);
    return stats;
  };
  EXPECT_EQ(statsWith(5, 19, HeroType::Dived).attackPower, 100);
  EXPECT_EQ(statsWith(5, 19, HeroType::Dived).maxHealth, 150);
  EXPECT_NEAR(statsWith(0, 20, HeroType::Dived).attackPower, 120, 1e-4);  // the current hero's own levels count twice
  EXPECT_EQ(statsWith(0, 20, HeroType::Dived).critChance, 0);
  EXPECT_NEAR(statsWith(0, 200, HeroType::Zada).attackPower, 110, 1e-4);
  EXPECT_EQ(statsWith(0, 200, HeroType::Zada).critChance, 5);
}

class HeroShopDataTest : public HeroesDataTest {
 protected:
  static HeroShopData& Shop() { return Saved<HeroShopData>(); }
};

TEST_F(HeroShopDataTest, EveryTenthMegaChestHasAMaster) {
  std::vector<OpenedChests> opened;
  Chests::OnOpened->Add({}, [&](const OpenedChests& each) { opened.push_back(each); });
  Wallet().gem = 270 + 29;
  EXPECT_TRUE(Chests::TryBuy(ChestKind::MegaHero, true, ContextCategory::MegaHeroChest));
  EXPECT_FALSE(Chests::TryBuy(ChestKind::MegaHero, false, ContextCategory::MegaHeroChest));
  ASSERT_EQ(opened.size(), 1u);
  ASSERT_EQ(opened[0].items.Count(), 2);
  // The only master's content is missing: his shard is not lost for that.
  EXPECT_EQ(static_cast<const HeroShard&>(*opened[0].items[0]).heroType, HeroType::Zoz);
  EXPECT_EQ(opened[0].items[1]->GetAmount(), 9);
  EXPECT_EQ(HeroOf(HeroType::Dived).GetShards(), 9);
  EXPECT_EQ(HeroOf(HeroType::Zoz).GetShards(), 1);
  EXPECT_EQ(Shop().GetBonusIn(), 10);

  Chests::Open(ChestKind::MegaHero, 4, ContextCategory::MegaHeroChest, SpendType::Ad);
  EXPECT_EQ(Shop().GetBonusIn(), 6);
  Shop().RemoteData.smallChestWeight = {0, 0, 1};
  Chests::Open(ChestKind::SmallHero, 1, ContextCategory::SmallHeroChest, SpendType::Ad);
  EXPECT_EQ(Shop().GetBonusIn(), 10);
}

TEST_F(HeroShopDataTest, EachChestHasItsPrice) {
  const struct {
    ChestKind kind;
    bool several;
    int price;
  } cases[] = {{ChestKind::SmallHero, false, 10},
               {ChestKind::SmallHero, true, 90},
               {ChestKind::MegaHero, false, 30},
               {ChestKind::MegaHero, true, 270}};
  for (const auto& [kind, several, price] : cases) {
    Wallet().gem = static_cast<float>(price - 1);
    EXPECT_FALSE(Chests::TryBuy(kind, several, ContextCategory::SmallHeroChest)) << price;
    Wallet().gem = static_cast<float>(price + 5);
    EXPECT_TRUE(Chests::TryBuy(kind, several, ContextCategory::SmallHeroChest)) << price;
    EXPECT_EQ(Wallet().gem, 5) << price;
  }
}

TEST_F(HeroShopDataTest, KeysOpenAsManyChestsAsTheyHold) {
  Wallet().heroSmallKeys = {std::make_shared<ItemKey>(), std::make_shared<ItemKey>()};
  Wallet().heroSmallKeys[1]->amount = 3;
  EXPECT_TRUE(Chests::TryOpenWithKeys(ChestKind::SmallHero));
  EXPECT_FALSE(Chests::TryOpenWithKeys(ChestKind::SmallHero));
  EXPECT_EQ(HeroOf(HeroType::Dived).GetShards(), 4);
  Shop().RemoteData.smallChestWeight = {2, 1, 1};
  EXPECT_EQ(Shop().GetChance(0, false), 50);
  Shop().RemoteData.smallChestWeight = {4, 1};
  EXPECT_EQ(Shop().GetChance(1, false), 20);
  EXPECT_EQ(Shop().GetChance(2, false), 0);
}

}  // namespace
