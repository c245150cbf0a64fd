#include <set>

#include "Finger.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Image.h"
#include "menu/events/FollowScrollElement.h"
#include "menu/events/PriceButtonContainer.h"
#include "menu/events/RewardPanel.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/progress/StageProgressData.h"
#include "ui/KitPart.h"
#include "ui/OnCanvas.h"

using namespace engine;

namespace {

class EventWidgetsTest : public OnCanvas {
 protected:
  static std::vector<ItemType> Shown(const RewardPanel& panel) {
    std::vector<ItemType> all;
    for (int i = 0; i < panel.ActiveItemCount(); i++) all.push_back(panel.uiRewardItems->Tile(i).Shown()->type);
    return all;
  }
};

// ---- RewardPanel

TEST_F(EventWidgetsTest, WhatIsWonAddsUpInItsTile) {
  using enum ItemType;
  auto* panel = Make<RewardPanel>("kit/reward-panel");
  panel->Initialize({.gem = 5, .gold = 100, .ignoreScale = true});
  const std::vector<ItemType> before = Shown(*panel);
  panel->UpdateRewards({.energy = 3, .gold = 20});
  std::vector<ItemType> after = Shown(*panel);
  ASSERT_EQ(after.size(), 3u);
  EXPECT_EQ(after.back(), Energy);  // whatever the order in a bundle
  after.pop_back();
  EXPECT_EQ(after, before);
  const RewardTile* gold = panel->GetRewardItem({.gold = 1});
  ASSERT_TRUE(gold);
  EXPECT_EQ(gold->Shown()->GetAmount(), 120);
  panel->CurrentRewards = {.energy = 3, .rune = 2};
  panel->UpdateRewardsPanel();
  EXPECT_EQ(Shown(*panel).size(), 2u) << "what is gone isn't promised any longer";
}

TEST_F(EventWidgetsTest, TilesShrinkAsThePanelFills) {
  auto* panel = Make<RewardPanel>("kit/reward-panel");
  panel->scaleLimit = {4, 8};
  panel->minRewardScale = 0.6f;
  panel->uiRewardItems->room = {5000, 180};
  const RemoteRewardData nine{.energy = 1,
                              .gem = 1,
                              .gold = 1,
                              .experience = 1,
                              .rerollToken = 1,
                              .reviveToken = 1,
                              .silverKey = 1,
                              .goldKey = 1,
                              .rune = 1};
  const std::pair<RemoteRewardData, float> all[] = {
      {{.energy = 1, .gem = 1, .gold = 1, .rune = 1}, 1},
      {{.energy = 1, .gem = 1, .gold = 1, .silverKey = 1, .goldKey = 1, .rune = 1}, 0.8f},
      {nine, 0.6f}};
  for (const auto& [rewards, scale] : all) {
    panel->Initialize(rewards);
    Step();
    EXPECT_NEAR(panel->uiRewardItems->Tile(0).Get<Rect>()->Size().x, 170 * scale, 0.1f);
  }
}

TEST_F(EventWidgetsTest, ARewardFliesToItsTileWhichAnswers) {
  auto* panel = Make<RewardPanel>("kit/reward-panel");
  panel->Initialize({});
  EXPECT_EQ(panel->GetRewardPosition({.gem = 1}), panel->Object().Position());
  panel->Initialize({.gem = 5, .gold = 100});
  Step();
  RewardTile& gems = *panel->GetRewardItem({.gem = 1});
  EXPECT_EQ(panel->GetRewardPosition({.gem = 1}), gems.Object().Position());
  EXPECT_GT(panel->GetRewardPosition({.rune = 1}).x, panel->uiRewardItems->Tile(1).Object().Position().x);
  panel->AnimateItemBounce({.rune = 1});  // nothing to move
  for (int i = 0; i < 2; i++) {           // the second one comes while the tile still moves
    panel->AnimateItemBounce({.gem = 1});
    Step(2);
    EXPECT_GT(gems.Object().LocalScale().x, 1.1f);
    EXPECT_LE(gems.Object().LocalScale().x, 1.3f);
  }
  StepSeconds(0.3);
  EXPECT_EQ(gems.Object().LocalScale().x, 1);
}

// Each is drawn as it is offered: the prize that was seen is the one that is given, however many others join it.
TEST_F(EventWidgetsTest, WhatWasSeenIsGiven) {
  Saved<StageProgressData>().lastUnlockedStage = 20;
  const auto namesOf = [](const ItemList& items) {
    std::multiset<std::string> names;
    for (const ItemPtr& item : items) names.insert(fmt::format("{} {}", item->GetName(true), item->GetAmount()));
    return names;
  };
  auto* panel = Make<RewardPanel>("kit/reward-panel");
  panel->Initialize({});
  std::multiset<std::string> seen;
  for (int i = 1; i <= 6; i++) {
    RemoteRewardData prize{.silverKey = i == 1, .ignoreScale = i == 6};
    prize.gold = i == 5 || i == 6 ? 100 : 0;
    prize.gearCommon = i % 2;
    if (i % 2 == 0) prize.heroShardList = {{HeroType::Random, i}};
    if (i < 5) seen.merge(namesOf(RewardPanel::GetItemsToShow(prize)));
    panel->UpdateRewards(prize);
  }
  const std::multiset<std::string> given = namesOf(RewardPanel::GetItemsToGain(panel->CurrentRewards));
  EXPECT_TRUE(std::ranges::includes(given, seen));
  const auto gold = static_cast<int>(100 * EconomyFormulas::GetDropMultiplier(20)) + 100;
  EXPECT_EQ(panel->GetRewardItem({.gold = 1})->Shown()->GetAmount(), gold);
}

TEST_F(EventWidgetsTest, AnEmptyBundleStillHasAPicture) {
  EXPECT_EQ(RewardPanel::GetFirstItemToShow({})->type, ItemType::Key);
  EXPECT_EQ(RewardPanel::GetFirstItemToGain({.gem = 3})->GetAmount(), 3);
}

// ---- PriceButtonContainer

TEST_F(EventWidgetsTest, APriceTakesWhatItShowsAndOnlyOnce) {
  auto& wallet = Saved<CurrencyData>();
  auto* button = Make<PriceButtonContainer>("kit/price");
  std::vector<bool> bought;
  std::vector<int> gems;
  ItemType lacking{};
  const auto offer = [&](const RemoteRewardData& price) {
    wallet.gold = 600, wallet.gem = 70;
    bought.clear(), gems.clear();
    button->Initialize(
        price,
        [&](bool isPaid, ItemType type) {
          bought.push_back(isPaid);
          lacking = type;
        },
        [&gems](int amount) { gems.push_back(amount); });
    for (int tap = 0; tap < 3; tap++) button->Buy();
  };
  struct Case {
    RemoteRewardData price;
    std::vector<bool> bought;
    float gold, gem;
    std::vector<int> told;
    ItemType lacking = ItemType::Gem;
  };
  for (const Case& each :
       {Case{{.gold = 500, .ignoreScale = true}, {true}, 100, 70, {}, ItemType::Gold},
        {{.gold = 700, .ignoreScale = true}, {false, false, false}, 600, 70, {}, ItemType::Gold},
        {{.gem = 50}, {true}, 600, 20, {50}},
        {{.gem = 80}, {false, false, false}, 600, 70, {80, 80, 80}},
        {{.energy = 1}, {false, false, false}, 600, 70, {}, ItemType::Energy},  // nobody can pay with it
        {{}, {true}, 600, 70, {}}}) {
    offer(each.price);
    EXPECT_EQ(bought, each.bought);
    EXPECT_EQ(wallet.gold, each.gold);
    EXPECT_EQ(wallet.gem, each.gem);
    EXPECT_EQ(gems, each.told);
    EXPECT_EQ(lacking, each.lacking);
  }
}

TEST_F(EventWidgetsTest, APriceKnowsWhenThePlayerHasEnough) {
  Saved<CurrencyData>().gem = 10;
  auto* button = Make<PriceButtonContainer>("kit/price");
  button->Initialize({.gem = 50}, [](bool, ItemType) {});
  EXPECT_TRUE(button->priceButtonGo->Need<CustomButton>()->IsDisabled());
  EXPECT_FALSE(button->freeButtonGo->IsActive());
  Saved<CurrencyData>().GainGem(ContextCategory::Null, 60);  // from the small shop
  EXPECT_FALSE(button->priceButtonGo->Need<CustomButton>()->IsDisabled());
  StepSeconds(0.5);
  ASSERT_TRUE(Finger::Find("priceButtonGo"));
  button->ToggleButtons(false);
  EXPECT_FALSE(Finger::Find("priceButtonGo"));
  button->Initialize({}, [](bool, ItemType) {});
  EXPECT_TRUE(button->freeButtonGo->IsActive());
}

// ---- FollowScrollElement

TEST_F(EventWidgetsTest, TheOwnRowStaysAtTheEdgeWhileItLiesBeyond) {
  auto* list = Make<RecyclingList>("kit/list");
  list->Get<Rect>()->SetSize({900, 1000});
  list->Fill<KitPart>("kit/row", 40, [](KitPart&, int) {});
  auto* own = Make<FollowScrollElement>("kit/followed-row");
  own->Get<Rect>()->SetAnchoredPosition({0, -430});
  auto* first = Make<Rect>("kit/row");
  own->Init(list, first, 20);
  auto* copy = Make<Rect>("kit/row");
  const Ref<Rect> gone = first;
  own->ConfigureContent(copy);
  Step(2);
  EXPECT_FALSE(gone);
  const auto isShown = [copy] { return copy->Object().IsActive(); };
  EXPECT_TRUE(isShown());
  EXPECT_EQ(own->transitionImage->Alpha(), 1);
  const auto below = [&] {
    return (copy->WorldCorners().points[0] - list->ViewOf(20)->Get<Rect>()->WorldCorners().points[0]).y;
  };
  list->JumpTo(20, 0.5f, 0.93f);  // it has come to the same height
  Step(2);
  const float atCopy = list->Position() + below();
  for (const auto& [distance, shown, alpha] : {std::tuple{90.0f, true, 0.8f},
                                               {75, true, 0.5f},
                                               {40, true, 0.0f},
                                               {1, true, 0},
                                               {-10, false, 0},
                                               {-400, false, 0}}) {
    list->SetPosition(atCopy - distance);
    Step(2);
    EXPECT_EQ(isShown(), shown) << distance;
    EXPECT_NEAR(own->transitionImage->Alpha(), alpha, 0.03f) << distance;
  }
  list->JumpTo(39);  // it lies above now
  Step(2);
  EXPECT_TRUE(isShown());
  EXPECT_GT(copy->WorldCorners().points[0].y, list->Get<Rect>()->WorldCorners().points[0].y + 800) << "at the top";
  EXPECT_EQ(own->transitionImage->Alpha(), 0);
  list->JumpTo(20, 0.5f, 0.5f);
  Step(2);
  EXPECT_FALSE(isShown());
  own->CancelFollowTask();
  list->JumpTo(0);
  Step(2);
  EXPECT_FALSE(isShown());
}

}  // namespace
