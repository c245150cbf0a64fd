#include <set>

#include "engine/core/Log.h"
#include "engine/data/Json.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/items/Item.h"
#include "player/items/ItemTestGame.h"
#include "player/rewards/Chests.h"
#include "player/rewards/RemoteRewardData.h"
#include "player/rewards/RewardData.h"

class ItemTest : public ItemTestGame {
 protected:
  static std::shared_ptr<Blueprint> MakeBlueprint(ItemSlot slot, int amount, bool isHidden = false) {
    const auto blueprint = std::make_shared<Blueprint>();
    blueprint->slot = slot;
    blueprint->amount = amount;
    blueprint->hidden = isHidden;
    return blueprint;
  }
};

TEST_F(ItemTest, GoesToTheRightBalance) {
  const auto token = std::make_shared<Token>();
  token->subType = TokenType::NIGHTGUARD;
  token->amount = 3;
  const int before = Saved<SecondaryCurrencyData>().GetToken(TokenType::NIGHTGUARD);
  const ItemList items{std::make_shared<Currency>(ItemType::Gold, 7),
                       std::make_shared<Currency>(ItemType::Gem, 8),
                       std::make_shared<Currency>(ItemType::Rune, 9),
                       MakeBlueprint(Boot, 4),
                       token,
                       std::make_shared<ItemKey>(),
                       Make(Ring)};
  for (const ItemPtr& item : items) item->Gain(ContextCategory::Mail);
  EXPECT_EQ(wallet().gold, 7);
  EXPECT_EQ(wallet().gem, 8);
  EXPECT_EQ(wallet().runes, 9);
  EXPECT_EQ(wallet().silverKeys.Count(), 1);
  EXPECT_EQ(gears().blueprints[3]->amount, 4);
  EXPECT_EQ(gears().unequippedGears.Count(), 1);
  EXPECT_EQ(Saved<SecondaryCurrencyData>().GetToken(TokenType::NIGHTGUARD), before + 3);
}

TEST_F(ItemTest, ATypeAloneMakesWhatRewardsHoldOfIt) {
  RemoteRewardData data;
  engine::ReadJson(engine::Json::Parse(R"({ "gold": 1, "gem": 1, "rune": 1, "energy": 1, "bossRushEnergy": 1,
    "experience": 1, "reviveToken": 1, "silverKey": 1, "newbieXp": 1, "blueprint": 1, "heroShardList": [{ "amount": 1 }],
    "gearDataList": [{ "slot": 1 }] })"),
                   data);
  const ItemList items = RemoteRewardData::GetRewardData(data, 0, false).GetItemsToGain();
  EXPECT_GE(items.Count(), 12);
  for (const ItemPtr& each : items) {
    const ItemPtr made = Item::CreateItemFromType(each->type, false);
    const Item &one = *made, &other = *each;
    EXPECT_TRUE(typeid(one) == typeid(other)) << engine::EnumName(each->type);
  }
}

TEST_F(ItemTest, AChestIsShownAndItsContentGiven) {
  int shown = 0;
  Chests::OnOpened->Add({}, [&](const OpenedChests& opened) {
    shown = opened.items.Count() * 10 + static_cast<int>(opened.kind);
    throw engine::Error("the popup is broken");
  });
  engine::Log::Capture log;
  Item::OpenChest({std::make_shared<Currency>(ItemType::Gold, 7)}, nullptr, 2, ContextCategory::DailyQuestChest);
  EXPECT_EQ(shown, 12);
  EXPECT_EQ(wallet().gold, 7);
}

TEST_F(ItemTest, IsTheSameWhateverTheAmount) {
  const auto reroll = std::make_shared<Token>();
  reroll->subType = TokenType::REROLL;
  EXPECT_FALSE(reroll->IsExactlySame(Token()));
  EXPECT_TRUE(MakeBlueprint(Ring, 1)->IsExactlySame(*MakeBlueprint(Ring, 9)));
  EXPECT_FALSE(MakeBlueprint(Ring, 1)->IsExactlySame(*MakeBlueprint(Boot, 1)));
  EXPECT_TRUE(Make(Ring, Epic, 1, 3)->IsExactlySame(*Make(Ring, Epic, 1, 40)));
  EXPECT_FALSE(Make(Weapon)->IsExactlySame(Token()));
  EXPECT_FALSE(Item().IsExactlySame(Item()));
}

// For each kind of item an example and a different one.
TEST_F(ItemTest, NoOtherOfItsKindIsTakenForIt) {
  const auto named = []<class T>(std::shared_ptr<T> item, const char* key) -> ItemPtr {
    item->key = key;
    return item;
  };
  const auto collectable = [&](const char* key) { return named(std::make_shared<ItemEventCollectable>(), key); };
  const auto ticket = [&](const char* key) { return named(std::make_shared<ItemTowerOfFortuneTicket>(), key); };
  const auto ulti = [](UltiType type) -> ItemPtr { return std::make_shared<ItemUlti>(type); };
  const auto skill = [](SkillType type, bool isEvolved) -> ItemPtr {
    return std::make_shared<ItemSkill>(type, isEvolved);
  };
  const auto xp = [](ProgressXpType type) -> ItemPtr { return std::make_shared<EventProgressXp>(1, type); };
  const auto shard = [](HeroType type) -> ItemPtr { return std::make_shared<HeroShard>(type, HeroRarity::Adept, 1); };
  const ItemPtr pairs[][3] = {
      {collectable("pumpkin"), collectable("pumpkin"), collectable("shell")},
      {ticket("tower"), ticket("tower"), ticket("wheel")},
      {ulti(UltiType(0)), ulti(UltiType(0)), ulti(UltiType(1))},
      {skill(SkillType::METEOR, false), skill(SkillType::METEOR, false), skill(SkillType::FIREBALL, false)},
      {skill(SkillType::METEOR, false), skill(SkillType::METEOR, false), skill(SkillType::METEOR, true)},
      {xp(ProgressXpType(0)), xp(ProgressXpType(0)), xp(ProgressXpType(1))},
      {shard(HeroType::Zada), shard(HeroType::Zada), shard(HeroType::Zoz)},
      {Make(Ring, Epic), Make(Ring, Epic), Make(Boot, Epic)},
      {Make(Ring, Epic), Make(Ring, Epic), Make(Ring, Rare)},
      {Make(Ring, Epic), Make(Ring, Epic), Make(Ring, Epic, 1)},
      {Make(Ring, Epic), Make(Ring, Epic), Make(Ring, Epic, 0, 1, 1)}};
  for (const auto& [one, twin, other] : pairs) {
    EXPECT_TRUE(one->IsExactlySame(*twin)) << engine::EnumName(one->type);
    EXPECT_FALSE(one->IsExactlySame(*other)) << engine::EnumName(one->type);
    EXPECT_FALSE(one->IsExactlySame(Token())) << engine::EnumName(one->type);
  }
}

TEST_F(ItemTest, ABlueprintDrawnForAttackOrHealthIsOfAPieceThatGivesIt) {
  std::set<ItemSlot> attack, health;
  for (int i = 0; i < 60; i++) {
    Blueprint blueprint;
    blueprint.RandomizeAttack(), attack.insert(blueprint.slot);
    blueprint.RandomizeHp(), health.insert(blueprint.slot);
  }
  for (const ItemSlot slot : {Weapon, Chest, Glove, Boot, Ring, Amulet}) {
    EXPECT_EQ(attack.contains(slot), Make(slot)->HasAttackPower()) << engine::EnumName(slot);
    EXPECT_EQ(health.contains(slot), !Make(slot)->HasAttackPower()) << engine::EnumName(slot);
  }
}

TEST_F(ItemTest, MixedListsAreStored) {
  const auto shard = std::make_shared<HeroShard>(HeroType::Random, HeroRarity::Adept, 5);
  EXPECT_LT(shard->heroType, HeroType::count);
  const ItemList items{Make(Ring, Epic, 2, 9), shard, MakeBlueprint(Boot, 4)};
  engine::Json text;
  WriteJson(items, text);
  ItemList read;
  ReadJson(text, read);
  ASSERT_EQ(read.Count(), 3);
  for (int i = 0; i < 3; i++) {
    EXPECT_TRUE(read[i]->IsExactlySame(*items[i])) << i;
    EXPECT_EQ(read[i]->GetAmount(), items[i]->GetAmount());
  }
}

TEST_F(ItemTest, GearOfARewardStaysWithinItsLimits) {
  const GearPtr gear = Gear::GetGearFromData({9, 7, 500, 9, 1, HideType::HIDESLOT});
  EXPECT_TRUE(gear->IsExactlySame(*Make(Amulet, Artifact, 4)));
  EXPECT_EQ(gear->level, 165);
  EXPECT_EQ(gear->hideType, HideType::HIDESLOT);
  std::set<ItemSlot> drawn;
  for (int i = 0; i < 100; i++) {
    const GearPtr any = Gear::GetGearFromData({-1, -1, 1, 0, 1});
    drawn.insert(any->slot);
    EXPECT_LT(any->archetypeIndex, 4);
    EXPECT_TRUE(Gear::GetGearFromData({0, 0, 1, 0, 1})->IsExactlySame(*Make(Weapon)));  // both named: nothing is drawn
  }
  EXPECT_EQ(drawn.size(), 6u) << "any slot may come";
}

TEST_F(ItemTest, HiddenItemsBecomeQuestionMarks) {
  const GearPtr hiddenGear = Make(Ring, Epic);
  hiddenGear->hideType = HideType::HIDESLOT;
  const auto collectable = std::make_shared<ItemEventCollectable>();
  collectable->amount = 5;
  collectable->hidden = true;
  const ItemList items{MakeBlueprint(Ring, 3, true), std::make_shared<Currency>(ItemType::Gold, 7),
                       MakeBlueprint(Chest, 4, true), hiddenGear, collectable};
  const RewardData reward(items);
  EXPECT_TRUE(reward.GetItemsToGain().IsSame(items));
  const ItemList& shown = reward.GetItemsToShow();
  ASSERT_EQ(shown.Count(), 4);
  EXPECT_EQ(shown[0], items[1]);
  EXPECT_TRUE(shown[1]->questionMark);
  EXPECT_FALSE(hiddenGear->questionMark);
  EXPECT_EQ(shown[2]->GetAmount(), 7);
  EXPECT_EQ(shown[2]->type, ItemType::Material);
  EXPECT_EQ(shown[3]->type, ItemType::EventCollectable);
  EXPECT_EQ(shown[3]->GetAmount(), 1);
  const ItemList open{Make(Ring)};
  EXPECT_EQ(RewardData(open).GetItemsToShow()[0], open[0]);
}

TEST_F(ItemTest, ANewStackIsEmpty) {
  using enum ItemType;
  for (const ItemType type : {Energy, BossRushEnergy, Xp, Gem, Gold, Rune, Key, Material, Token, Shard}) {
    const ItemPtr item = Item::CreateItemFromType(type, true);
    EXPECT_EQ(item->type, type);
    EXPECT_EQ(item->GetAmount(), 0) << engine::EnumName(type);
    EXPECT_TRUE(item->questionMark);
  }
}

TEST_F(ItemTest, ListedKindsAreDisguised) {
  const ItemList items{MakeBlueprint(Ring, 3), std::make_shared<Currency>(ItemType::Gold, 7), Make(Boot)};
  const ItemList hidden = Item::ConvertToHidden(items, {ItemType::Material, ItemType::Gold, ItemType::Gear}, false);
  ASSERT_EQ(hidden.Count(), 2);
  EXPECT_TRUE(hidden[0]->hidden);
  EXPECT_EQ(hidden[0]->GetAmount(), 3);
  EXPECT_EQ(hidden[0]->slot, Ring);
  EXPECT_FALSE(items[0]->hidden);
  EXPECT_EQ(hidden[1]->type, ItemType::Gear);
  EXPECT_EQ(Item::ConvertToHidden(items, {ItemType::Material}, true)[0], items[0]) << "they came as a list of slots";
  items[2]->questionMark = true;
  EXPECT_TRUE(Item::ConvertToHidden(items, {ItemType::Gold}, false).IsSame(items));
}

TEST_F(ItemTest, AnalyticsHearOfEachKindByItsOwnName) {
  const auto key = [](int kind) {
    const auto one = std::make_shared<ItemKey>();
    one->subType = kind;
    return one;
  };
  const auto token = [](TokenType kind) {
    const auto one = std::make_shared<Token>();
    one->subType = kind;
    return one;
  };
  const std::pair<ItemPtr, const char*> kinds[] = {
      {std::make_shared<Currency>(ItemType::Energy, 1), "Energy"},
      {std::make_shared<Currency>(ItemType::Xp, 1), "XP"},
      {std::make_shared<Currency>(ItemType::Gem, 1), "Gem"},
      {std::make_shared<Currency>(ItemType::Gold, 1), "Gold"},
      {std::make_shared<Currency>(ItemType::Rune, 1), "Rune"},
      {std::make_shared<Currency>(ItemType::BossRushEnergy, 1), "BossRushEnergy"},
      {key(kSilverKey), "SmallKey"},
      {key(kMegaKey), "MegaKey"},
      {key(kEnchantedKey), "EnchantedKey"},
      {key(kSmallHeroKey), "HeroSmallKey"},
      {key(kMegaHeroKey), "HeroMegaKey"},
      {token(TokenType::REVIVE), "ReviveToken"},
      {token(TokenType::REROLL), "RerollToken"},
      {std::make_shared<HeroShard>(HeroType::Zoz, HeroRarity::Master, 1), "ZozShard"},
      {MakeBlueprint(Ring, 1), "RingBlueprint"}};
  for (const auto& [item, name] : kinds) {
    item->SetAmount(7);
    const std::string told = "|" + Item::GetEventString({item}) + "|";
    EXPECT_NE(told.find(std::string("|") + name + ",7|"), std::string::npos) << name << ": " << told;
  }
}

TEST_F(ItemTest, AnalyticsGetSums) {
  EXPECT_EQ(Item::GetEventString(nullptr), "null");
  const auto odd = std::make_shared<ItemKey>();
  odd->subType = 7;
  const auto ticket = std::make_shared<ItemTowerOfFortuneTicket>();
  ticket->key = "tower";
  EXPECT_EQ(Item::GetEventString({std::make_shared<ItemKey>(), odd, ticket, std::make_shared<Token>(),
                                  std::make_shared<Currency>(ItemType::Gold, 7), MakeBlueprint(Boot, 4)}),
            "Energy,0|XP,0|Gem,0|Gold,7|SmallKey,2|MegaKey,0|EnchantedKey,0|WeaponBlueprint,0|ChestBlueprint,0|"
            "GloveBlueprint,0|BootBlueprint,4|RingBlueprint,0|AmuletBlueprint,0|ReviveToken,1|NightGuardToken,0|"
            "RerollToken,0|BossRushEnergy,0|HeroSmallKey,0|HeroMegaKey,0|Rune,0|DivedShard,0|ZadaShard,0|"
            "VaverovShard,0|RuzazoShard,0|ZozShard,0|DovuShard,0|newbieXpProgress,0|weeklyXpProgress,0|tower,1");
}
