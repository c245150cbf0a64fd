#include "engine/core/Log.h"
#include "player/economy/CurrencyData.h"
#include "player/offers/StepsGame.h"

namespace {

class EndlessRewardDataTest : public StepsGame {
 protected:
  static int Silver() { return Saved<CurrencyData>().GetKeyCount(0); }
};

TEST_F(EndlessRewardDataTest, GoesRoundAndBeginsAnewWithEachOpening) {
  const auto& cards = Steps().remoteData.Offers;
  Steps().currentReward = cards.Count() + 1;
  EXPECT_EQ(Steps().GetItemData(0).productId, cards[1].productId);
  EXPECT_EQ(Steps().GetItemData(cards.Count() - 1).productId, cards[0].productId);
  Later(49);
  EXPECT_FALSE(Steps().IsThere()) << "two days of it are enough";
  LoadEvent(1, 21);
  EXPECT_TRUE(Steps().IsThere());
  EXPECT_EQ(Steps().GetItemData(0).productId, cards[0].productId);
}

TEST_F(EndlessRewardDataTest, OpensWithItsStageAndRunsFromThereOn) {
  const struct {
    std::vector<int> runs;
    bool isOpen;
  } cases[] = {{{90, 9, 4}, false}, {{0, 0, 5}, true}, {{90, 9, 0, 5}, true}};
  const auto later = [](Settings& each) { each.UnlockStage = 3, each.UnlockAttempts = 5; };
  LoadEvent(1, 21, later);
  Saved<TrackingEventData>().stageAttempts = {90, 9, 5};
  EXPECT_FALSE(Steps().IsUnlocked()) << "the stage isn't open";
  Saved<StageProgressData>().UnlockAllStages();
  for (const auto& each : cases) {
    Saved<TrackingEventData>().stageAttempts = engine::List<int>(each.runs);
    EXPECT_EQ(Steps().IsUnlocked(), each.isOpen);
  }
}

TEST_F(EndlessRewardDataTest, EachOfTheTwoHasItsOwnEvent) {
  EXPECT_TRUE(Steps().IsThere());
  EXPECT_FALSE(Saved<EndlessRewardDataV2>().IsThere());
  LoadEvent(1, 20, {}, "step-offer-2");
  EXPECT_FALSE(Steps().IsThere());
  EXPECT_TRUE(Saved<EndlessRewardDataV2>().IsThere());
  EXPECT_FALSE(Saved<EndlessRewardDataV2>().CanForce(OfferTriggerType::GameStart));
  EXPECT_TRUE(Saved<EndlessRewardDataV2>().CanForce(OfferTriggerType::MainMenuEnter));
}

// What nobody could take is left out. What would pay for ever, or hold nothing, is off.
TEST_F(EndlessRewardDataTest, ABrokenChainHarmsNobody) {
  const int whole = Steps().remoteData.Offers.Count();
  const struct {
    std::function<void(Settings&)> change;
    int cards;
  } cases[] = {{[](Settings& each) { each.Offers[1].purchaseType = static_cast<PurchaseType>(7); }, whole - 1},
               {[](Settings& each) { each.Offers = {}; }, 0},
               {[](Settings& each) {
                  each.Offers.RemoveWhere([](const auto& card) { return card.purchaseType == PurchaseType::Paid; });
                },
                0}};
  for (const auto& each : cases) {
    const engine::Log::Capture log;
    LoadEvent(1, 21, each.change);
    EXPECT_EQ(Steps().remoteData.Offers.Count(), each.cards);
    EXPECT_EQ(Steps().IsThere(), each.cards > 0);
    EXPECT_FALSE(log.lines.empty());
  }
  LoadEvent(1, 21, [](Settings& each) { each.Offers[4].productId = "nobody sells this"; });
  EXPECT_FALSE(Steps().IsThere());
}

TEST_F(EndlessRewardDataTest, ACardThatCostsNothingIsGivenOnce) {
  const EndlessRewardItemData card = Steps().GetItemData(0);
  ASSERT_EQ(card.purchaseType, PurchaseType::Free);
  EXPECT_TRUE(Steps().Claim(card));
  const int silver = Silver();
  EXPECT_GT(silver, 0);
  EXPECT_FALSE(Steps().Claim(card));
  EXPECT_EQ(Silver(), silver);
  EXPECT_EQ(Steps().currentReward, 1);
}

// A payment that ends after the offer has opened anew gives all the same, and the new chain begins with its first card.
TEST_F(EndlessRewardDataTest, WhatWasPaidForIsGivenAndMovesOnlyItsOwnChain) {
  Steps().currentReward = 2;
  const EndlessRewardItemData card = Steps().GetItemData(0);
  ASSERT_EQ(card.purchaseType, PurchaseType::Paid);
  LoadEvent(1, 21);
  EXPECT_TRUE(Steps().Claim(card));
  EXPECT_EQ(Steps().currentReward, 0);
}

// Opening the popup until the best piece lies there would cost nothing.
TEST_F(EndlessRewardDataTest, ShowsTheSameEachTimeAndGivesIt) {
  std::set<std::string> seen;
  for (int i = 0; i < 5; i++) {
    LoadEvent(6 + i, 20, {}, "step-offer-2");
    const auto& mine = Saved<EndlessRewardDataV2>();
    seen.insert(Told(mine.GetItemData(0).GetRewards().GetItemsToGain()));
  }
  EXPECT_EQ(seen.size(), 1u);
  auto& mine = Saved<EndlessRewardDataV2>();
  EXPECT_EQ(Told(mine.Claim(mine.GetItemData(0))), *seen.begin());
}

}  // namespace
