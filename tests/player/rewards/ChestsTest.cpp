#include <set>

#include "engine/core/Log.h"
#include "engine/core/Services.h"
#include "player/PlayerTest.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroShopData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/MetaChestData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"
#include "player/rewards/Chests.h"
#include "player/rewards/EnchantedChestData.h"

namespace {

class ChestsTest : public PlayerTest {
 protected:
  ChestsTest() {
    Chests::OnOpened->Add({}, [this](const OpenedChests& each) { opened.push_back(each); });
  }

  static CurrencyData& Wallet() { return Saved<CurrencyData>(); }
  static void GiveKeys(int type, int amount) {
    const auto key = std::make_shared<ItemKey>();
    key->subType = type;
    key->amount = amount;
    key->Gain(ContextCategory::Null);
  }

  std::vector<OpenedChests> opened;
};

// What the shop's cards say about a kind of chest.
struct Card {
  ChestKind kind;
  engine::List<int> weights;    // weights of the rarities
  std::function<int()> sureIn;  // chests until the best rarity is sure
};

TEST_F(ChestsTest, HoldWhatTheirCardsSay) {
  const RemoteConfigData& config = SaveLoadManager::remoteConfigData();
  const RemoteHeroShopData& heroes = Saved<HeroShopData>().RemoteData;
  const auto& enchanted = Saved<EnchantedChestData>();
  Saved<TrackingEventData>().totalOpenedSmallChests = 50;  // the first ones are chosen
  const Card cards[] = {
      {ChestKind::Silver, config.SilverChestGearWeights, [] { return 1000; }},
      {ChestKind::Mega, config.GoldChestGearWeights, &Chests::MegaEpicIn},
      {ChestKind::Enchanted, enchanted.remoteData.rarityWeights, [&] { return enchanted.GetEnchantedIn(); }},
      {ChestKind::SmallHero, heroes.smallChestWeight, [] { return 1000; }},
      {ChestKind::MegaHero, heroes.megaChestWeight, [] { return Saved<HeroShopData>().GetBonusIn(); }}};
  const auto rankOf = [](const Item& item) {
    if (const auto* shard = dynamic_cast<const HeroShard*>(&item)) return static_cast<int>(shard->heroRarity);
    const auto& gear = static_cast<const Gear&>(item);
    return static_cast<int>(gear.rarity) + gear.isEnchanted();
  };
  for (const Card& card : cards) {
    const std::string name = engine::EnumName(card.kind);
    std::vector<int> counts(static_cast<size_t>(card.weights.Count()));
    int drawn = 0;
    for (int i = 0; i < 100'000; i++) {
      const int sureIn = card.sureIn();
      const bool isEpicSure = card.kind == ChestKind::Enchanted && enchanted.GetEpicIn() == 1;
      Chests::Open(card.kind, 1, ContextCategory::Null, SpendType::Key);
      ASSERT_EQ(opened.size(), 1u);
      const int rank = rankOf(*opened[0].items[0]);
      opened.clear();
      ASSERT_GE(sureIn, 1) << name;
      if (sureIn == 1) {
        ASSERT_EQ(rank, card.weights.Count() - 1) << name;
      } else if (isEpicSure) {
        ASSERT_GE(rank, static_cast<int>(ItemRarity::Epic)) << name;
      } else {
        counts.at(static_cast<size_t>(rank))++;
        drawn++;
      }
      if (i % 1000 == 0) Saved<GearsData>().unequippedGears = GearList::New();
    }
    int sum = 0;
    for (const int weight : card.weights) sum += weight;
    for (int i = 0; i < card.weights.Count(); i++) {
      EXPECT_NEAR(100.0 * counts[static_cast<size_t>(i)] / drawn, 100.0 * card.weights[i] / sum, 1) << name << " " << i;
    }
  }
}

TEST_F(ChestsTest, KeysOpenAllChestsOfTheirKindAtOnce) {
  GiveKeys(kSilverKey, 2);
  GiveKeys(kSilverKey, 3);
  EXPECT_TRUE(Chests::TryOpenWithKeys(ChestKind::Silver));
  EXPECT_FALSE(Chests::TryOpenWithKeys(ChestKind::Silver));
  EXPECT_FALSE(Chests::TryOpenWithKeys(ChestKind::Mega));
  ASSERT_EQ(opened.size(), 1u);
  EXPECT_EQ(opened[0].kind, ChestKind::Silver);
  EXPECT_EQ(opened[0].category, ContextCategory::SmallChest);
  EXPECT_EQ(opened[0].amount, 5);
  EXPECT_EQ(Saved<TrackingEventData>().totalOpenedSmallChests, 5);
  int gear = 0, gold = 0;
  for (const ItemPtr& item : opened[0].items) {
    gear += item->type == ItemType::Gear;
    if (item->type == ItemType::Gold) gold += item->GetAmount();
  }
  EXPECT_EQ(gear, 5);
  EXPECT_EQ(opened[0].items[0]->type, ItemType::Gear);
  EXPECT_EQ(Wallet().gold, static_cast<float>(gold));
}

// Whichever chests they open, one by one or together: nobody goes without gloves for days.
TEST_F(ChestsTest, TheFirstSixPiecesAreForSixSlots) {
  for (const int together : {1, 2, 6}) {
    Saved<GearsData>().equippedGears = {};
    Saved<GearsData>().unequippedGears = GearList::New();
    constexpr ChestKind kKinds[] = {ChestKind::Silver, ChestKind::Mega, ChestKind::Enchanted};
    for (int i = 0; i < 6; i += together) {
      Chests::Open(kKinds[i / together % 3], together, ContextCategory::Null, SpendType::Key);
    }
    std::set<ItemSlot> slots;
    for (const GearPtr& gear : Saved<GearsData>().GetAllGear()) slots.insert(gear->slot);
    EXPECT_EQ(slots.size(), 6u) << together << " at once";
  }
}

TEST_F(ChestsTest, AtMostEveryThirdTileIsABlueprint) {
  for (const ChestKind kind : {ChestKind::Silver, ChestKind::Mega}) {
    for (int amount = 1; amount <= 20; amount++) {
      opened.clear();
      Chests::Open(kind, amount, ContextCategory::Null, SpendType::Key);
      const ItemList& tiles = opened.at(0).items;
      const auto blueprints =
          std::ranges::count(tiles, ItemType::Material, [](const ItemPtr& each) { return each->type; });
      EXPECT_GE(blueprints, 1) << amount;
      EXPECT_LE(3 * blueprints, tiles.Count()) << amount << " " << engine::EnumName(kind);
    }
  }
}

TEST_F(ChestsTest, ThePriceOfTenSilverOnesIsCutNotRounded) {
  EXPECT_EQ(Chests::PriceOf(ChestKind::Silver, true), 540);
  EXPECT_EQ(Chests::PriceOf(ChestKind::Mega, false), 0);
  Wallet().gem = 539;
  EXPECT_FALSE(Chests::TryBuy(ChestKind::Silver, true, ContextCategory::MetaChest));
  EXPECT_FALSE(Chests::TryBuy(ChestKind::Mega, false, ContextCategory::MegaChest));
  EXPECT_TRUE(opened.empty());
  Wallet().gem = 541;
  EXPECT_TRUE(Chests::TryBuy(ChestKind::Silver, true, ContextCategory::MetaChest));
  EXPECT_EQ(Wallet().gem, 1);
  EXPECT_EQ(opened.at(0).category, ContextCategory::MetaChest);
}

TEST_F(ChestsTest, WhatCanNotBeFilledCostsNothing) {
  EnchantedChestData& chest = Saved<EnchantedChestData>();
  chest.remoteData.rarityWeights = nullptr;
  Wallet().gem = 1e6f;
  GiveKeys(kEnchantedKey, 1);
  EXPECT_FALSE(Chests::TryBuy(ChestKind::Enchanted, false, ContextCategory::EnchantedChest));
  EXPECT_THROW(Chests::TryOpenWithKeys(ChestKind::Enchanted), engine::Error);
  EXPECT_EQ(Wallet().GetKeyCount(kEnchantedKey), 1);
  EXPECT_EQ(Wallet().gem, 1e6f);
}

TEST_F(ChestsTest, WhatCanNotBeFilledIsNotCounted) {
  engine::List<HeroType> heroes = Saved<HeroesData>().AvailableHeroTypes();  // shares the record's list
  heroes.Clear();
  const int before = Saved<HeroShopData>().GetBonusIn();
  GiveKeys(kMegaHeroKey, 3);
  EXPECT_ANY_THROW(Chests::TryOpenWithKeys(ChestKind::MegaHero));
  EXPECT_EQ(Wallet().GetKeyCount(kMegaHeroKey), 3);
  EXPECT_EQ(Saved<HeroShopData>().GetBonusIn(), before);
}

// The publisher may lower after how many chests something is sure.
TEST_F(ChestsTest, WhatIsOverdueComesNext) {
  auto& heroes = Saved<HeroShopData>();
  heroes.RemoteData.megaChestWeight = {1, 0, 0};
  heroes.RemoteData.inXOpens = 5;
  heroes.bonusCounter = 7;
  EXPECT_EQ(heroes.GetBonusIn(), 1);
  EXPECT_EQ(heroes.GetShard(true)->heroRarity, HeroRarity::Master);
  EXPECT_EQ(heroes.GetBonusIn(), 5);

  auto& enchanted = Saved<EnchantedChestData>();
  enchanted.remoteData.epicDropOpenCount = enchanted.remoteData.enchantedDropOpenCount = 5;
  enchanted.epicCounter = enchanted.enchantedCounter = 7;
  EXPECT_EQ(enchanted.GetEpicIn(), 1);
  EXPECT_EQ(enchanted.GetEnchantedIn(), 1);
  enchanted.GetRewards();
  EXPECT_EQ(enchanted.GetEnchantedIn(), 5);
}

// Luck with the one doesn't delay the other, and an enchanted piece is epic, too.
TEST_F(ChestsTest, EpicAndEnchantedPiecesAreCountedEachByItself) {
  auto& chest = Saved<EnchantedChestData>();
  chest.remoteData.rarityWeights = {1, 0, 0, 0, 0};
  chest.remoteData.epicDropOpenCount = 3;
  chest.remoteData.enchantedDropOpenCount = 8;
  std::string found;
  for (int i = 0; i < 16; i++) {
    const ItemList items = chest.GetRewards();
    const auto& gear = static_cast<const Gear&>(*items[0]);
    found += gear.isEnchanted() ? "!" : gear.rarity == ItemRarity::Epic ? "e" : "-";
  }
  EXPECT_EQ(found, "--e--e-!--e--e-!");
}

TEST_F(ChestsTest, ACountBelowOneMakesNothingSure) {
  EnchantedChestData& chest = Saved<EnchantedChestData>();
  chest.remoteData.rarityWeights = {1, 0, 0, 0, 0};
  chest.remoteData.epicDropOpenCount = chest.remoteData.enchantedDropOpenCount = 0;
  EXPECT_EQ(chest.GetEpicIn(), 0);
  for (int i = 0; i < 30; i++) {
    const ItemList items = chest.GetRewards();
    EXPECT_EQ(static_cast<const Gear&>(*items[0]).rarity, ItemRarity::Common);
  }
}

TEST_F(ChestsTest, WavesFillTheMetaChest) {
  const int usual = MetaChestData::Requirement();
  Configure(engine::Json::Object{{"ChestRewardProgressRequirement", 10}});
  auto& chest = Saved<MetaChestData>();
  EXPECT_EQ(engine::Services::Find<IMetaChest>(), &chest);
  chest.Unlock();
  EXPECT_EQ(chest.GetTotalKeyCount(), 1);
  chest.progress = 7;
  chest.FlowComplete();
  chest.GainProgress(8);
  EXPECT_EQ(chest.progress, 5);
  EXPECT_EQ(chest.UnflowedKeyAmount(), 1);
  EXPECT_EQ(chest.UnflowedProgressAmount(), 8);
  chest.GainProgress(19);
  EXPECT_EQ(chest.progress, 4);
  EXPECT_EQ(chest.keys[2]->amount, 2);
  chest.ResetProgress();  // as for a new stage
  EXPECT_EQ(chest.progress, 0);
  EXPECT_EQ(chest.UnflowedProgressAmount(), 40);  // home still shows four keys' worth: nothing is taken back
  chest.progress = usual + 2;                     // saved while a key needed more waves

  StartAgain();
  auto& loaded = Saved<MetaChestData>();
  EXPECT_EQ(loaded.GetTotalKeyCount(), 6);
  EXPECT_EQ(loaded.progress, 2);
  EXPECT_FALSE(loaded.CanFlow());
  Chests::OnOpened->Add({}, [this](const OpenedChests& each) { opened.push_back(each); });
  EXPECT_TRUE(Chests::TryOpenMetaChest());
  EXPECT_FALSE(Chests::TryOpenMetaChest());
  ASSERT_EQ(opened.size(), 1u);
  EXPECT_EQ(opened[0].category, ContextCategory::MetaChest);
  EXPECT_EQ(opened[0].amount, 6);
}

}  // namespace
