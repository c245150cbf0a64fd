#include "Finger.h"
#include "engine/core/Tweens.h"
#include "engine/ui/Image.h"
#include "menu/events/FollowScrollElement.h"
#include "menu/events/PriceButtonContainer.h"
#include "menu/events/RewardPanel.h"
#include "player/economy/CurrencyData.h"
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
  panel->AnimateItemBounce({.gem = 1});
  Step(2);
  EXPECT_GT(gems.Object().LocalScale().x, 1.1f);
  StepSeconds(0.3);
  EXPECT_EQ(gems.Object().LocalScale().x, 1);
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
  const auto offer = [&](const RemoteRewardData& price) {
    wallet.gold = 600, wallet.gem = 70;
    bought.clear(), gems.clear();
    button->Initialize(
        price, [&bought](bool isPaid) { bought.push_back(isPaid); }, [&gems](int amount) { gems.push_back(amount); });
    for (int tap = 0; tap < 3; tap++) button->Buy();
  };
  struct Case {
    RemoteRewardData price;
    std::vector<bool> bought;
    float gold, gem;
    std::vector<int> told;
  };
  for (const Case& each : {Case{{.gold = 500, .ignoreScale = true}, {true}, 100, 70, {}},
                           {{.gem = 50}, {true}, 600, 20, {50}},
                           {{.gem = 80}, {false, false, false}, 600, 70, {80, 80, 80}},
                           {{.energy = 1}, {false, false, false}, 600, 70, {}},  // nobody can pay with it
                           {{}, {true}, 600, 70, {}}}) {
    offer(each.price);
    EXPECT_EQ(bought, each.bought);
    EXPECT_EQ(wallet.gold, each.gold);
    EXPECT_EQ(wallet.gem, each.gem);
    EXPECT_EQ(gems, each.told);
  }
}

TEST_F(EventWidgetsTest, APriceKnowsWhenThePlayerHasEnough) {
  Saved<CurrencyData>().gem = 10;
  auto* button = Make<PriceButtonContainer>("kit/price");
  button->Initialize({.gem = 50}, [](bool) {});
  EXPECT_TRUE(button->priceButtonGo->Need<CustomButton>()->IsDisabled());
  EXPECT_FALSE(button->freeButtonGo->IsActive());
  Saved<CurrencyData>().GainGem(ContextCategory::Null, 60);  // from the small shop
  EXPECT_FALSE(button->priceButtonGo->Need<CustomButton>()->IsDisabled());
  StepSeconds(0.5);
  ASSERT_TRUE(Finger::Find("priceButtonGo"));
  button->ToggleButtons(false);
  EXPECT_FALSE(Finger::Find("priceButtonGo"));
  button->Initialize({}, [](bool) {});
  EXPECT_TRUE(button->freeButtonGo->IsActive());
}

// ---- FollowScrollElement

TEST_F(EventWidgetsTest, TheOwnRowStaysAtTheEndWhileItLiesBelow) {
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
  EXPECT_FALSE(isShown());
  own->CancelFollowTask();
  list->JumpTo(0);
  Step(2);
  EXPECT_FALSE(isShown());
}

}  // namespace
