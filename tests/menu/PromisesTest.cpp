#include <cmath>

#include "Finger.h"
#include "engine/data/Text.h"
#include "engine/ui/Counter.h"
#include "menu/heroes/HeroPopup.h"
#include "menu/home/ContinuePopup.h"
#include "menu/home/MainPanel.h"
#include "menu/inventory/ItemPopup.h"
#include "menu/shop/ChestShopItem.h"
#include "menu/shop/StorePanel.h"
#include "player/economy/CurrencyData.h"
#include "player/heroes/HeroesData.h"
#include "player/items/GearsData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/state/GameStateSaveData.h"
#include "ui/Popups.h"
#include "ui/ToastManager.h"

namespace {

// Numbers on a button that announce its result: after a tap they must be true.
class PromisesTest : public RunGame {
 protected:
  PromisesTest() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    auto& features = Saved<FeatureUnlockData>();
    features.newFeaturePopupShopComplete = features.newFeaturePopupInventoryComplete = true;
    features.newFeaturePopupHeroComplete = features.newFeaturePopupUpgradesComplete = true;
    Saved<CurrencyData>().gold = Saved<CurrencyData>().runes = 1e7f;
    for (int i = 0; i < GearsData::kSlots; i++) Saved<GearsData>().GainBluePrint(static_cast<ItemSlot>(i), 1000);
    Saved<StageProgressData>().lastUnlockedStage = 5;
    Go(SceneEnum::UI);
    StepSeconds(1);
  }

  // The numbers in a text, without its tags.
  static std::vector<double> Numbers(const std::string& shown) {
    std::string words;
    bool isTag = false;
    for (const char letter : shown) {
      if (letter == '<') isTag = true;
      if (!isTag && letter != ',') words += letter;
      if (letter == '>') isTag = false, words += ' ';
    }
    std::vector<double> numbers;
    for (const char* at = words.c_str(); *at;) {
      char* end = nullptr;
      const bool isNumber = std::isdigit(static_cast<unsigned char>(*at)) || *at == '-';
      const double number = isNumber ? std::strtod(at, &end) : 0;
      if (isNumber && end != at) numbers.push_back(number);
      at = isNumber && end != at ? end : at + 1;
    }
    return numbers;
  }
  // Whether an item has the rarity in the text, and is enchanted if the text says so.
  static bool IsPromised(const Item& item, const std::string& words) {
    if (const auto* piece = dynamic_cast<const Gear*>(&item)) {
      Gear usual;
      usual.rarity = piece->rarity;
      const bool isEnoughMagic = piece->isEnchanted() || words.find("<material") == std::string::npos;
      return isEnoughMagic && words.find(usual.GetRarityString()) != std::string::npos;
    }
    const auto* shard = dynamic_cast<const HeroShard*>(&item);
    if (!shard) return false;
    HeroShard any(HeroType::Placeholder, shard->heroRarity, 1);
    any.questionMark = true;
    return words.find(any.GetRarityString()) != std::string::npos;
  }
  static double Number(const engine::Text& text) {
    const std::vector<double> numbers = Numbers(text.Shown());
    return numbers.empty() ? 0 : numbers[0];
  }
};

TEST_F(PromisesTest, ALevelOfAHeroAddsWhatStandsBesideHisNumbers) {
  Hero& hero = *Saved<HeroesData>().GetCurrentHero();
  auto& popup = *Popups::Get<HeroPopup>("popups/hero");
  popup.Open(hero, false);
  StepSeconds(1);
  for (int i = 0; i < 5; i++) {
    std::vector<double> promised;
    for (const HeroValue* each : {popup.attack.Get(), popup.health.Get()}) {
      EXPECT_GT(Number(*each->gain), 0);
      promised.push_back(Number(*each->value->number->Need<engine::Text>()) + Number(*each->gain));
    }
    Finger::Tap("levelUp");
    StepSeconds(3);
    ASSERT_EQ(hero.GetLevel(), i + 2);
    EXPECT_EQ(Number(*popup.attack->value->number->Need<engine::Text>()), promised[0]);
    EXPECT_EQ(Number(*popup.health->value->number->Need<engine::Text>()), promised[1]);
  }
}

TEST_F(PromisesTest, ALevelOfAPieceOfGearAddsWhatStandsBesideIt) {
  const GearPtr piece = Gear::GetBaseSetItem(ItemSlot::Weapon, 0);
  piece->rarity = ItemRarity::Rare;
  Saved<GearsData>().AddGear(piece, false);
  auto& popup = *Popups::Get<ItemPopup>("popups/gear");
  popup.Open(piece, false, ItemPopup::kNoSet);
  StepSeconds(1);
  for (int i = 0; i < 5; i++) {
    const std::vector<double> before = Numbers(popup.head->value->Shown());
    ASSERT_EQ(before.size(), 2u) << popup.head->value->Shown();
    Finger::Tap("levelUp");
    StepSeconds(3);
    ASSERT_EQ(piece->level, i + 2);
    EXPECT_EQ(Number(*popup.head->value), before[0] + before[1]);
  }
}

TEST_F(PromisesTest, APieceChangesHimAsMuchAsItTells) {
  auto& gears = Saved<GearsData>();
  for (const ItemSlot slot : {ItemSlot::Weapon, ItemSlot::Chest}) {
    for (const ItemRarity rarity : {ItemRarity::Epic, ItemRarity::Common}) {
      const GearPtr piece = Gear::GetBaseSetItem(slot, 0);
      piece->rarity = rarity;
      piece->level = 10;
      gears.AddGear(piece, false);
      auto& popup = *Popups::Get<ItemPopup>("popups/gear");
      popup.Open(piece, false, ItemPopup::kNoSet);
      StepSeconds(1);
      const auto strength = [&] {
        const BaseStats& all = gears.RecalculateAndGetBaseStats();
        return piece->HasAttackPower() ? all.attackPower : static_cast<double>(all.maxHealth);
      };
      const double told = Number(*popup.change->text), before = strength();
      Finger::Tap("equip");
      StepSeconds(2);
      ASSERT_TRUE(piece->equipped);
      EXPECT_NE(told, 0);
      EXPECT_NEAR(told, 100 * (strength() / before - 1), 1) << engine::EnumName(slot);
    }
  }
}

TEST_F(PromisesTest, TheChancesOfAChestAreWhole) {
  const engine::SceneObject& shop = (*StorePanel::instance)->Object();
  int count = 0;
  for (ChestShopItem* chest : shop.GetAllInChildren<ChestShopItem>(true)) {
    chest->UpdateState();
    const auto& tip = *chest->tip->contentRt->Object().FindDescendant("text")->Need<engine::Text>();
    double sum = 0;
    for (const double each : Numbers(tip.Shown())) sum += each;
    if (tip.Shown().empty()) continue;
    EXPECT_NEAR(sum, 100, 0.5) << tip.Shown();
    count++;
  }
  EXPECT_GE(count, 3);
}

// A chest keeps its promise, such as "Epic within 7". Of the next one it tells no number.
TEST_F(PromisesTest, AChestHoldsWhatIsSureAfterSoManyOpens) {
  ItemList content;
  Chests::OnOpened->Clear();  // no popup shows the chests
  Chests::OnOpened->Add({}, [&content](const OpenedChests& opened) { content = opened.items; });
  const auto chestsIn = [](const std::string& promise) {
    const auto numbers = Numbers(promise);
    return numbers.empty() ? 1 : numbers.back();
  };
  int count = 0;
  for (ChestShopItem* chest : (*StorePanel::instance)->Object().GetAllInChildren<ChestShopItem>(true)) {
    for (const engine::Text* text : {chest->sure.Get(), chest->surest.Get()}) {
      chest->UpdateState();
      if (!text || !text->Object().IsActive()) continue;
      count++;
      for (double left = 0; left != 1;) {
        const std::string promise = text->Shown();
        left = chestsIn(promise);
        EXPECT_EQ(Numbers(promise).empty(), left == 1) << promise;
        Chests::Open(chest->kind, 1, ContextCategory::Null, SpendType::Ad);
        chest->UpdateState();
        const bool isThere =
            std::ranges::any_of(content, [&promise](const ItemPtr& item) { return IsPromised(*item, promise); });
        ASSERT_TRUE(text->Object().IsActive()) << "after " << promise;
        if (left == 1) {
          EXPECT_TRUE(isThere) << promise;
        } else if (!isThere) {
          EXPECT_EQ(chestsIn(text->Shown()), left - 1) << promise;
        }
      }
    }
  }
  EXPECT_GE(count, 3);
}

TEST_F(PromisesTest, WhoGoesOnIsInTheWaveThatHeIsTold) {
  Play();
  state.ReplaceWave(6);
  Step();
  Saved<GameStateSaveData>().SaveNew(game, state, true);
  auto& popup = *Popups::Get<ContinuePopup>("popups/continue");
  popup.Open();
  EXPECT_EQ(Numbers(popup.progress->Shown()).back(), state.wave().value + 1);  // players count from 1
}

TEST_F(PromisesTest, WhoWinsTheStageThatHeIsToldCanPlayTheOneThatWasClosed) {
  auto& stages = Saved<StageProgressData>();
  StageRoad& road = *(*MainPanel::instance)->stageRoad;
  road.Open();
  StepSeconds(1);
  (*StageUIManager::instance)->scroller->GlideTo(stages.lastUnlockedStage + 1);
  StepSeconds(3);
  road.OnSelect();
  const int told = static_cast<int>(Number(*(*ToastManager::instance)->text));
  EXPECT_EQ(stages.GetCurrentStageIndex(), 0);
  EXPECT_EQ(told, stages.lastUnlockedStage + 1);  // the newest one that is open: players count from 1
}

}  // namespace
