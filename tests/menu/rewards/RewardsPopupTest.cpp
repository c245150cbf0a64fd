#include <cmath>
#include <map>

#include "Finger.h"
#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "menu/rewards/RewardsPopup.h"
#include "player/items/Gear.h"
#include "player/items/ItemKinds.h"
#include "run/RunGame.h"
#include "ui/Popups.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/items/RewardTile.h"

using namespace engine;

namespace {

class RewardsPopupTest : public RunGame {
 protected:
  RewardsPopupTest() {
    Go(SceneEnum::UI);
    StepSeconds(1);
  }
  static ItemList Items(int gold, int gems) {
    return ItemList{std::make_shared<Gear>(), std::make_shared<Currency>(ItemType::Gold, gold),
                    std::make_shared<Currency>(ItemType::Gem, gems)};
  }
  static ItemList Coins(int heaps) {
    ItemList items = ItemList::New();
    for (int i = 0; i < heaps; i++) items.Add(std::make_shared<Currency>(ItemType::Gold, i + 1));
    return items;
  }
  static RewardsPopup& Popup() { return *Popups::Get<RewardsPopup>("popups/rewards"); }
  // The rewards in reading order.
  static std::vector<ItemType> Read() {
    std::map<std::pair<float, float>, ItemType> all;
    for (const SceneObject* each : Popup().itemsParent->scrollRect->content->Object().Children()) {
      const Vec2 place = each->Get<Rect>()->AnchoredPosition();
      if (each->IsActive()) all[{-place.y, place.x}] = each->Need<RewardTile>()->Shown()->type;
    }
    std::vector<ItemType> types;
    for (const auto& [place, type] : all) types.push_back(type);
    return types;
  }
  static constexpr Vec2 kAnywhere{200, 300};
};

TEST_F(RewardsPopupTest, OneTapShowsAllAndTheNextLetsThemFly) {
  int closed = 0;
  Popup().Open(Items(500, 30), {ItemType::Gem}, [&closed] { closed++; });
  EXPECT_TRUE(Popup().isOpen);
  EXPECT_EQ(Popup().Held().Count(), 2);  // the wallet doesn't count them yet
  StepSeconds(0.35);
  EXPECT_EQ(Read(), std::vector{ItemType::Gear});
  Tap(kAnywhere);
  EXPECT_EQ(Read(), (std::vector{ItemType::Gear, ItemType::Gold, ItemType::Gem}));
  Tap(kAnywhere);  // of a quick thumb
  StepSeconds(0.5);
  EXPECT_TRUE(Popup().isOpen);
  Tap(kAnywhere);
  EXPECT_FALSE(Popup().isOpen);
  EXPECT_EQ(closed, 1);
  EXPECT_TRUE(Popup().Held().IsEmpty());
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 500);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gem), 0);
}

TEST_F(RewardsPopupTest, TheWalletCountsNothingThatStillWaits) {
  Popup().Open(Coins(2));
  Popup().Open(Coins(3));
  EXPECT_EQ(Popup().Held().Count(), 2 + 3);
}

TEST_F(RewardsPopupTest, EachRowStandsInTheMiddle) {
  for (const int count : {1, 5, 8, 11}) {
    Popup().Open(Coins(count));
    StepSeconds(4);
    std::map<float, float> rows;  // tiles by the height of their row
    for (const SceneObject* each : Popup().itemsParent->scrollRect->content->Object().Children()) {
      const Vec2 place = each->Get<Rect>()->AnchoredPosition();
      if (each->IsActive()) rows[std::round(place.y)] += place.x;
    }
    for (const auto& [height, sum] : rows) EXPECT_NEAR(sum, 0, 1) << count << " at " << height;
    Tap(kAnywhere);
    StepSeconds(1);
  }
}

TEST_F(RewardsPopupTest, WhatHasNoRoomIsScrolledTo) {
  Popup().Open(Items(1, 1));
  StepSeconds(1);
  RewardTiles& tiles = *Popup().itemsParent;
  for (int count = 1; count <= 40; count++) {
    tiles.Init(Coins(count));
    tiles.Finish();
    const float seen = tiles.scrollRect->Get<Rect>()->Size().y, all = tiles.scrollRect->content->Size().y;
    EXPECT_EQ(tiles.scrollRect->vertical, all > seen + 1) << count;
  }
}

// Money flies even if its tile is out of view, since all of it must reach the wallet.
TEST_F(RewardsPopupTest, GearFliesOnlyFromWhereItIsSeen) {
  ItemList items = Coins(1);
  for (int i = 0; i < 39; i++) items.Add(std::make_shared<Gear>());
  Popup().Open(items);
  StepSeconds(1);
  Tap(kAnywhere);
  StepSeconds(1);
  ASSERT_TRUE(Popup().itemsParent->scrollRect->vertical);
  Tap(kAnywhere);
  EXPECT_FALSE(Popup().isOpen);
  const double flying = OrvellFlowHandler::AmountInAir(ItemType::Gear);
  EXPECT_GT(flying, 0);
  EXPECT_LT(flying, 39);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 1);
}

TEST_F(RewardsPopupTest, WhatIsGivenMeanwhileWaits) {
  Popup().Open(Items(1, 1));
  Popup().Open(ItemList{std::make_shared<Currency>(ItemType::Gem, 7)});
  StepSeconds(2);
  EXPECT_EQ(Read().size(), 3u);
  Tap(kAnywhere);
  StepSeconds(2);
  EXPECT_TRUE(Popup().isOpen);
  EXPECT_EQ(Read().size(), 1u);
  Tap(kAnywhere);
  StepSeconds(2);
  EXPECT_FALSE(Popup().isOpen);
}

}  // namespace
