#include <algorithm>
#include <set>

#include "Finger.h"
#include "audio/engine/Core.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/SettingsSaveData.h"
#include "engine/audio/Audio.h"
#include "engine/audio/AudioClip.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "engine/device/Haptics.h"
#include "engine/ui/Button.h"
#include "engine/world/Pointer.h"
#include "menu/rewards/ChestPopup.h"
#include "menu/shell/NavMenuController.h"
#include "player/economy/CurrencyData.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/TutorialData.h"
#include "player/rewards/EnchantedChestData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

class ChestPopupTest : public RunGame {
 protected:
  ChestPopupTest() {
    Go(SceneEnum::UI);
    StepSeconds(1);
  }
  static ItemPtr Piece(ItemRarity rarity) {
    const auto gear = std::make_shared<Gear>();
    gear->rarity = rarity;
    return gear;
  }
  static ItemList Ten(ItemRarity rarity) {
    ItemList items = ItemList::New();
    for (int i = 0; i < 18; i++) items.Add(Piece(rarity));
    items.Add(std::make_shared<Currency>(ItemType::Gold, 500));
    return items;
  }
  static void Show(const ItemList& items, ChestKind kind = ChestKind::Silver) {
    ChestPopup::Show({items, kind, ContextCategory::SmallChest, items.Count()});
  }
  static ChestPopup& Popup() { return *Popups::Get<ChestPopup>("popups/chest"); }
  static const std::string& Prompt() { return Popup().tapToText->GetKey(); }
  static constexpr Vec2 kChest{540, 480};
};

TEST_F(ChestPopupTest, ThreeTapsWithinASecondAreEnough) {
  Show(Ten(ItemRarity::Epic));
  Tap(kChest);  // the second one on the card that was paid
  EXPECT_EQ(Prompt(), "ui_tapToOpen");
  StepSeconds(0.25);
  Tap(kChest);
  EXPECT_EQ(Prompt(), "ui_tapToSkip");
  Tap(kChest);
  EXPECT_EQ(Prompt(), "ui_lucky_continue");
  Tap(kChest);  // too early: the chest is still opening
  EXPECT_FALSE(ChestPopup::IsDone());
  StepSeconds(0.3);
  Tap(kChest);
  EXPECT_TRUE(ChestPopup::IsDone());
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 500);
}

TEST_F(ChestPopupTest, ATapThatClosesATooltipIsNoFarewell) {
  Show({Piece(ItemRarity::Common), std::make_shared<Currency>(ItemType::Gold, 500)});
  StepSeconds(0.5);
  Tap(kChest);
  Tap(kChest);
  StepSeconds(0.5);
  const auto tiles = Popup().rewardItems->Object().GetAllInChildren<RewardTile>();
  const auto gold =
      std::ranges::find(tiles, ItemType::Gold, [](const RewardTile* each) { return each->Shown()->type; });
  Finger::Tap(*(*gold)->Need<Button>());
  StepSeconds(0.5);
  EXPECT_TRUE((*gold)->tip->GetIsOpen());
  Tap(kChest);
  StepSeconds(0.5);
  EXPECT_FALSE((*gold)->tip->GetIsOpen());
  EXPECT_FALSE(ChestPopup::IsDone());
  Tap(kChest);
  EXPECT_TRUE(ChestPopup::IsDone());
}

TEST_F(ChestPopupTest, TheWalletCountsWhatHasArrived) {
  const auto shown = [] {
    return SceneObject::Find("wallet")->FindDescendant("gold")->FindDescendant("text")->Get<Text>()->Shown();
  };
  const ItemList items{std::make_shared<Currency>(ItemType::Gold, 500)};
  items[0]->Gain(ContextCategory::SmallChest);
  Show(items);
  StepSeconds(0.5);
  Tap(kChest);
  Tap(kChest);
  StepSeconds(1);
  EXPECT_TRUE(Finger::Find("one"));  // the button to buy one is back
  EXPECT_EQ(shown(), "0");
  Tap(kChest);
  StepSeconds(4);
  EXPECT_EQ(shown(), "500");
}

TEST_F(ChestPopupTest, AfterASkippedOneTheNextIsHeard) {
  LetSound();
  for (const bool isSkipped : {true, false}) {
    Show({Piece(ItemRarity::Common)});
    StepSeconds(0.5);
    Tap(kChest);
    if (isSkipped) Tap(kChest);
    StepSeconds(3);
    EXPECT_EQ(TimesHeard("ui_reward_piece_land"), isSkipped ? 0 : 1);
    Tap(kChest);
    StepSeconds(1);
  }
}

// Whatever the chest holds besides.
TEST_F(ChestPopupTest, TheLightComesBack) {
  Show({Piece(ItemRarity::Common), std::make_shared<HeroShard>(HeroType::Dived, HeroRarity::Master, 1)});
  StepSeconds(0.5);
  Tap(kChest);
  StepSeconds(4);
  EXPECT_EQ(Popup().backdrop->brightness, 1);
}

// The colour of a great piece lies over everything for a moment.
TEST_F(ChestPopupTest, OnlyWhatIsGreatShines) {
  for (const bool isGreat : {false, true}) {
    const auto rarity = isGreat ? HeroRarity::Master : HeroRarity::Apprentice;
    Show({Piece(ItemRarity::Common), std::make_shared<HeroShard>(HeroType::Dived, rarity, 1)});
    StepSeconds(0.5);
    Tap(kChest);
    StepSeconds(4);
    const Color shine = Popup().flash->color;
    EXPECT_EQ(shine.r < 1 || shine.g < 1 || shine.b < 1, isGreat);
    while (!ChestPopup::IsDone()) Tap(kChest), StepSeconds(0.5);
  }
}

TEST_F(ChestPopupTest, TheRarestComesFirst) {
  ItemList items = ItemList::New();
  for (const HeroRarity each : {HeroRarity::Apprentice, HeroRarity::Adept, HeroRarity::Master}) {
    items.Add(std::make_shared<HeroShard>(HeroType::Dived, each, 1));
  }
  for (int i = 0; i <= static_cast<int>(ItemRarity::Legendary); i++) items.Add(Piece(static_cast<ItemRarity>(i)));
  Show(items);
  std::vector<HeroRarity> shards;
  std::vector<ItemRarity> gear;
  for (const RewardTile* each : Popup().rewardItems->Object().GetAllInChildren<RewardTile>(true)) {  // in reverse order
    if (const auto* piece = dynamic_cast<const Gear*>(each->Shown().get())) gear.push_back(piece->rarity);
    if (const auto* shard = dynamic_cast<const HeroShard*>(each->Shown().get())) shards.push_back(shard->heroRarity);
  }
  EXPECT_EQ(shards.size(), 3u);
  EXPECT_TRUE(std::ranges::is_sorted(shards));
  EXPECT_TRUE(std::ranges::is_sorted(gear));
}

TEST_F(ChestPopupTest, NothingShinesAfterAnotherChest) {
  for (const ItemRarity rarity : {ItemRarity::Epic, ItemRarity::Common}) {
    ItemList many = ItemList::New();
    for (int i = 0; i < 25; i++) many.Add(Piece(rarity));
    Show(many);
    StepSeconds(0.5);
    Tap(kChest);
    Tap(kChest);
    StepSeconds(0.5);
    if (rarity == ItemRarity::Epic) Tap(kChest);
  }
  const auto tiles = Popup().rewardItems->Object().GetAllInChildren<RewardTile>();
  EXPECT_EQ(tiles.size(), 25u);
  for (const RewardTile* each : tiles) EXPECT_FALSE(each->Object().FindDescendant("sparks")->IsActive());
}

TEST_F(ChestPopupTest, EverythingIsToldWithinFourSeconds) {
  for (const ItemList& items :
       {Ten(ItemRarity::Artifact), Ten(ItemRarity::Common), ItemList{Piece(ItemRarity::Epic)}, ItemList::New()}) {
    Show(items);
    StepSeconds(0.5);
    Tap(kChest);
    StepSeconds(4);
    EXPECT_EQ(Prompt(), "ui_lucky_continue") << items.Count();
    Tap(kChest);
    StepSeconds(1);
    EXPECT_TRUE(ChestPopup::IsDone());
  }
}

// Many pieces land faster than one could follow by ear.
TEST_F(ChestPopupTest, NotesRiseOneByOneUpToTheLastPieceAndNeverTire) {
  constexpr size_t kSecond = 50;  // as many frames as a second has
  LetSound();
  std::vector<std::string> notes;
  Audio::OnStart->Add({}, [&notes](const AudioClip& clip) {
    if (clip.Name().starts_with("ui_reward_tile_")) notes.push_back(clip.Name().substr(15));
  });
  const auto landed = [] { return Popup().rewardItems->Object().GetAllInChildren<RewardTile>().size(); };
  for (const size_t count : {2, 3, 8, 9, 10, 19, 40, 100}) {
    ItemList items = ItemList::New();
    for (size_t i = 0; i < count; i++) items.Add(Piece(ItemRarity::Common));
    Show(items);
    StepSeconds(0.5);
    notes.clear();
    Tap(kChest);
    std::vector<size_t> heard{0};  // notes heard until each frame
    size_t lastNote = 0, lastPiece = 0;
    const size_t waiting = landed();  // tiles below the screen's edge
    for (size_t before = waiting; Prompt() == "ui_tapToSkip"; heard.push_back(notes.size())) {
      Step(1);
      if (notes.size() > heard.back()) lastNote = heard.size();
      if (landed() > std::exchange(before, landed())) lastPiece = heard.size();
    }
    for (size_t i = 0; i < notes.size(); i++) EXPECT_EQ(notes[i], std::to_string(i + 1)) << count;
    for (size_t i = 0; i < heard.size(); i++) EXPECT_LE(heard[i] - heard[i - std::min(i, kSecond)], 8u) << count;
    EXPECT_GE(notes.size(), std::min(count, size_t{4})) << count;
    if (count <= 8) EXPECT_EQ(notes.size(), count);
    EXPECT_EQ(lastNote, lastPiece) << count;
    StepSeconds(0.5);
    Tap(kChest);
    StepSeconds(1);
  }
}

// The loudest sound of a great reward comes with its landing.
TEST_F(ChestPopupTest, TheLoudestStrokeIsHeardWithTheBlow) {
  constexpr double kFrame = 0.02, kWindow = 0.3, kNear = 0.05;
  constexpr int kHeard = static_cast<int>(Audio::kSampleRate * kFrame), kPart = kHeard / 4;
  Audio::DriveByHand();
  LetSound();
  Go(SceneEnum::UI);  // home once more, now with its sounds
  StepSeconds(1);
  quellon::audio::Core::MuteMusic(true);
  Saved<SettingsSaveData>().hapticDisabled = false;  // so that a vibration tells of each blow
  std::vector<float> heard(2 * kHeard), loudness;    // of 5 ms each
  std::vector<double> blows;
  const auto now = [&loudness] { return static_cast<double>(loudness.size()) * kFrame / 4; };
  Haptics::OnPlay().Add({}, [&](HapticPreset how) {
    if (how != HapticPreset::LightImpact) blows.push_back(now());
  });
  const auto listen = [&](double seconds) {
    for (double left = seconds; left > kFrame / 2; left -= kFrame) {
      Step(1, kFrame);
      Audio::Render(heard.data(), kHeard);
      for (int from = 0; from < 2 * kHeard; from += 2 * kPart) {
        float sum = 0;
        for (int i = from; i < from + 2 * kPart; i++)
          sum += heard[static_cast<size_t>(i)] * heard[static_cast<size_t>(i)];
        loudness.push_back(sum);
      }
    }
  };
  for (const auto& [items, kind] :
       {std::pair{ItemList{Piece(ItemRarity::Common)}, ChestKind::Silver},
        {ItemList{Piece(ItemRarity::Epic)}, ChestKind::Mega},
        {ItemList{Piece(ItemRarity::Legendary), Piece(ItemRarity::Epic)}, ChestKind::Mega}}) {
    blows.clear();
    Show(items, kind);
    listen(1);
    Tap(kChest);
    listen(4);
    const std::vector<double> seen = blows;  // without the blows of what flies away later
    Tap(kChest);
    listen(1);
    EXPECT_GE(seen.size(), 2u);
    for (const double blow : seen) {
      const auto at = [&](double seconds) { return loudness.begin() + static_cast<int>(seconds / kFrame * 4); };
      const auto loudest = std::max_element(at(blow - kWindow), at(blow + kWindow));
      const double late = static_cast<double>(loudest - loudness.begin()) * kFrame / 4 - blow;
      EXPECT_NEAR(late, 0, kNear) << EnumName(kind) << " with " << items.Count();
    }
  }
}

TEST_F(ChestPopupTest, ChestsThatOpenMeanwhileFallAfterwards) {
  Show({Piece(ItemRarity::Rare)});
  Show({Piece(ItemRarity::Epic)}, ChestKind::Mega);
  for (const ItemRarity rarity : {ItemRarity::Rare, ItemRarity::Epic}) {
    StepSeconds(0.5);
    EXPECT_EQ(Prompt(), "ui_tapToOpen");
    Tap(kChest);
    StepSeconds(2);
    EXPECT_EQ(RewardTiles::RarityOf(*Popup().rewardItem->Shown()), rarity);
    EXPECT_FALSE(ChestPopup::IsDone());
    Tap(kChest);
  }
  EXPECT_TRUE(ChestPopup::IsDone());
}

// Buttons that buy another chest appear where he taps.
TEST_F(ChestPopupTest, AThumbThatTapsOnBuysNothing) {
  Saved<CurrencyData>().gem = 10'000;
  for (const double pause : {0.1, 0.2, 0.35, 0.5}) {
    Chests::Open(ChestKind::Silver, 10, ContextCategory::SmallChest, SpendType::Ad);
    for (double seconds = 0; seconds < 3 && !ChestPopup::IsDone(); seconds += pause) {
      Tap({770, 194});
      StepSeconds(pause);
    }
    EXPECT_TRUE(ChestPopup::IsDone()) << pause;
  }
  EXPECT_EQ(Saved<CurrencyData>().gem, 10'000);
}

// On cards, chests, tiles and buttons.
TEST_F(ChestPopupTest, EachOneIsShownWhateverTwoFingersDo) {
  Saved<FeatureUnlockData>().newFeaturePopupShopComplete = true;
  auto& lessons = Saved<TutorialData>();
  lessons.keyTutorialDone = lessons.gearEquipTutorialDone = lessons.gearUpgradeTutorialDone = true;
  lessons.gearFuseTutorialDone = true;
  Go(SceneEnum::UI);
  StepSeconds(1);
  LetSound();
  int opened = 0;
  Chests::OnOpened->Add({}, [&opened](const OpenedChests&) { opened++; });
  (*NavMenuController::instance)->ChangePanel(0);
  StepSeconds(1.5);
  const std::set<std::string> wanted{"keys", "buyOne", "one", "ten", "won", "rewardItem", "close"};
  RandomGenerator random(5);
  for (int i = 0; i < 3000; i++) {
    if (i % 300 == 0) {
      Saved<CurrencyData>().gem = 2000;
      std::make_shared<ItemKey>()->Gain(ContextCategory::Null);
      if (*CustomPopup::count == 0) (*NavMenuController::instance)->ChangePanel(0);  // a new feature may lead him away
    }
    for (const int finger : {0, 1}) {
      if (random.Range(0, 4) > 0) continue;
      std::vector<Button*> all = Finger::FindAll();
      std::erase_if(all, [&](const Button* each) { return !wanted.contains(each->Object().Name()); });
      const Vec2 place(random.Range(0, 1080), random.Range(0, 1920));
      if (!all.empty() && random.Range(0, 2) > 0) {
        Finger::Tap(*all[static_cast<size_t>(random.Range(0, static_cast<int>(all.size())))], finger);
      } else if (*CustomPopup::count > 0) {
        Pointer::Feed({Pointer::Change::Press, finger, place});
        Pointer::Feed({Pointer::Change::Release, finger, place});
      }
    }
    Step();
  }
  while (!ChestPopup::IsDone()) {
    Finger::Find("close") ? Finger::Tap("close") : Tap(kChest);
    StepSeconds(0.7);
  }
  EXPECT_GT(opened, 5);
  EXPECT_EQ(TimesHeard("ui_reward_chest_appear"), opened);
}

TEST_F(ChestPopupTest, AnotherOneIsBoughtWithoutLeaving) {
  auto& wallet = Saved<CurrencyData>();
  wallet.gem = static_cast<float>(Chests::PriceOf(ChestKind::Silver, false));
  Chests::Open(ChestKind::Silver, 1, ContextCategory::SmallChest, SpendType::Ad);
  StepSeconds(0.5);
  Tap(kChest);
  Tap(kChest);
  StepSeconds(0.5);
  EXPECT_FALSE(Finger::Find("one"));  // a thumb that taps on buys nothing
  StepSeconds(0.5);
  Finger::Tap("ten");
  StepSeconds(0.1);
  EXPECT_GT(wallet.gem, 0);  // the player can't pay that: some gems are for sale above the chest, which stays
  CustomPopup* const shop = Popups::Opened("popups/small-shop");
  ASSERT_TRUE(shop);
  shop->Close();
  StepSeconds(0.5);
  EXPECT_EQ(Prompt(), "ui_lucky_continue");
  Finger::Tap("one");
  StepSeconds(0.1);
  EXPECT_EQ(Prompt(), "ui_tapToOpen");
  EXPECT_EQ(wallet.gem, 0);
}

// The chest at home and adverts open some while keys lie in the shop.
TEST_F(ChestPopupTest, KeysComeBeforeGems) {
  auto& wallet = Saved<CurrencyData>();
  wallet.gem = 1000;
  for (int i = 0; i < 2; i++) std::make_shared<ItemKey>()->Gain(ContextCategory::Null);
  Chests::Open(ChestKind::Silver, 1, ContextCategory::MetaChest, SpendType::MetaChestReward);
  for (const int gems : {1000, 1000 - Chests::PriceOf(ChestKind::Silver, false)}) {
    StepSeconds(0.5);
    Tap(kChest);
    StepSeconds(4);
    Finger::Tap("one");
    StepSeconds(0.1);
    EXPECT_EQ(Prompt(), "ui_tapToOpen");
    EXPECT_EQ(wallet.GetKeyCount(kSilverKey), 0);
    EXPECT_EQ(wallet.gem, gems);
  }
}

TEST_F(ChestPopupTest, OnlyWhatHasAPriceIsOffered) {
  for (const int several : {10, 0}) {
    Saved<EnchantedChestData>().remoteData.multipleChestAmount = several;
    Show({Piece(ItemRarity::Common)}, ChestKind::Enchanted);
    StepSeconds(0.5);
    Tap(kChest);
    StepSeconds(3);
    EXPECT_TRUE(Finger::Find("one"));
    EXPECT_EQ(Finger::Find("ten") != nullptr, several > 0);
    Tap(kChest);
    StepSeconds(1);
  }
}

}  // namespace
