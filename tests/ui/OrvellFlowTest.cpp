/*
 * Sends rewards from a start object to their counter and checks how many pieces fly, how much
 * arrives, where the pieces go and what is left behind. The fixture puts start, target and a
 * handler on a bare canvas and registers the target as the place for gold; tests with other
 * rewards add a place first. Fly reaches the handler through the item, and the tests ask its
 * static methods what is still in the air. A flight goes on only while Step or StepSeconds let
 * time pass, so checks right after Fly see it at its beginning.
 */
#include "base/content/AddressableService.h"
#include "engine/content/Template.h"
#include "engine/core/Scene.h"
#include "engine/ui/Canvas.h"
#include "player/PlayerTest.h"
#include "player/items/ItemKinds.h"
#include "player/progress/ConvertedPlayerData.h"
#include "ui/flow/OrvellFlowHandler.h"
#include "ui/flow/OrvellFlowPiece.h"

using namespace engine;

namespace {

class OrvellFlowTest : public PlayerTest {
 protected:
  OrvellFlowTest() {
    AddressableServiceInstaller().InstallBindings();
    canvas->Add<Rect>();
    canvas->Add<Canvas>();
    target = SceneObject::Make("target", canvas);
    target->Add<Rect>()->SetAnchoredPosition({300, 700});
    start = SceneObject::Make("start", canvas);
    start->Add<Rect>();
    SceneObject* flow = SceneObject::Make("flow", canvas);
    flow->Add<Rect>()->SetAnchors({0, 0}, {1, 1});
    handler = flow->Add<OrvellFlowHandler>();
    handler->places.Add({.type = ItemType::Gold, .target = target});
    Step();
  }
  void Fly(ItemType type, int amount) const { std::make_shared<Currency>(type, amount)->Flow(start); }
  int Pieces() const { return static_cast<int>(handler->Object().GetAllInChildren<OrvellFlowPiece>().size()); }

  SceneObject* canvas = SceneObject::Make("canvas");
  SceneObject *target, *start;
  OrvellFlowHandler* handler;
};

TEST_F(OrvellFlowTest, AsManyFlyAsTheyAreWorth) {
  // No time passes between the cases, so earlier pieces are still there and each case counts from
  // `before`: 4 and 5 pieces are in the air when 37 gold brings 4 more. Even 0 gold sends one
  // piece.
  for (const auto& [amount, count] : {std::pair(1, 4), {5, 5}, {37, 4}, {600, 6}, {10'000, 30}, {0, 1}}) {
    SCOPED_TRACE(amount);
    const int before = Pieces();
    Fly(ItemType::Gold, amount);
    EXPECT_EQ(Pieces() - before, count);
  }
}

TEST_F(OrvellFlowTest, CountersEndOnTheBalance) {
  // Game time stands still for the whole test, and yet the flights must end: they can't depend on
  // the scaled time.
  Time::SetScale(0);
  double lowest = 0, most = 0;
  OrvellFlowHandler::OnAmountChanged->Add({}, [&] {
    const double amount = OrvellFlowHandler::AmountInAir(ItemType::Gold);
    lowest = std::min(lowest, amount), most = std::max(most, amount);
  });
  Fly(ItemType::Gold, 37);
  // No time has passed, so this holds only if a signal comes once the 37 are counted as in the
  // air.
  EXPECT_EQ(most, 37) << "the counter would show it at once";
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 37);
  StepSeconds(0.3);
  Fly(ItemType::Gold, 10);
  // None of the 37 has landed after 0.3 seconds, so both flights add up: 37 + 10 = 47.
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 47);
  EXPECT_TRUE(OrvellFlowHandler::IsFlowing());
  StepSeconds(5);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(ItemType::Gold), 0);
  EXPECT_EQ(lowest, 0);
  EXPECT_FALSE(OrvellFlowHandler::IsFlowing());
  EXPECT_EQ(Pieces(), 0);
}

// However the amount is spread over the pieces.
TEST_F(OrvellFlowTest, AsMuchArrivesAsHasFlown) {
  handler->places.Add({.type = ItemType::EventProgressXp, .target = target});
  double arrived = 0;
  OrvellFlowHandler::OnProgressXp->Add({}, [&arrived](ProgressXpType, double value) { arrived += value; });
  for (const int amount : {1, 7, 37, 1234}) {
    arrived = 0;
    std::make_shared<EventProgressXp>(amount, ProgressXpType::newbieXp)->Flow(start);
    // Five seconds let all pieces land before the next round, whose sum would otherwise take in
    // the rest. The comparison is exact: the shares of 7 or 1234 must add up without a loss by
    // rounding.
    StepSeconds(5);
    EXPECT_EQ(arrived, amount);
  }
}

TEST_F(OrvellFlowTest, EachKindOfTokenFliesByItself) {
  handler->places.Add({.type = ItemType::Token, .target = target});
  const auto token = [](TokenType type, int amount) {
    const auto made = std::make_shared<Token>();
    made->subType = type;
    made->amount = amount;
    return made;
  };
  token(TokenType::REVIVE, 2)->Flow(start);
  token(TokenType::REVIVE, 1)->Flow(start);
  // The token asked with only tells the kind; its own amount of 1 plays no part. The two flights
  // give 2 + 1 = 3.
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(*token(TokenType::REVIVE, 1)), 3);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(*token(TokenType::REROLL, 1)), 0);
  StepSeconds(5);
  EXPECT_EQ(OrvellFlowHandler::AmountInAir(*token(TokenType::REVIVE, 1)), 0);
}

TEST_F(OrvellFlowTest, GearFliesToItsSlotOnlyWhereHeSeesIt) {
  handler->places.Add({.type = ItemType::Gear, .target = target, .slot = ItemSlot::Ring});
  // A place without a slot takes gear whose own slot has no place, such as gloves, and rings too
  // while their counter can't be seen.
  handler->places.Add({.type = ItemType::Gear, .target = start});
  EXPECT_EQ(OrvellFlowHandler::PlaceOf(ItemType::Gear, ItemSlot::Ring), target);
  EXPECT_EQ(OrvellFlowHandler::PlaceOf(ItemType::Gear, ItemSlot::Glove), start);
  const Vec3 place = target->Position();
  target->SetPosition({-200, 900, 0});  // the counter's page lies beside the screen
  EXPECT_EQ(OrvellFlowHandler::PlaceOf(ItemType::Gear, ItemSlot::Ring), start);
  target->SetPosition(place);
  target->SetActive(false);
  EXPECT_EQ(OrvellFlowHandler::PlaceOf(ItemType::Gear, ItemSlot::Ring), start);
}

// The same when the whole program was closed.
TEST_F(OrvellFlowTest, ExperienceThatNobodySawArriveIsShown) {
  handler->places.Add({.type = ItemType::Xp, .target = target});
  auto& account = Saved<ConvertedPlayerData>();
  account.GainXp(ContextCategory::Mail, 1500);
  Fly(ItemType::Xp, 1500);
  EXPECT_LT(account.unflowedLevel, account.level);
  // The handler goes while the pieces are in the air. The level and points shown must then catch
  // up within two frames, without the landings.
  handler->Object().Destroy();
  Step(2);
  EXPECT_EQ(account.unflowedLevel, account.level);
  EXPECT_EQ(account.unflowedXp, account.xp);
  account.GainXp(ContextCategory::Mail, 3000);
  account.ShowAllXp();
  EXPECT_EQ(account.unflowedLevel, account.level);
  EXPECT_EQ(account.unflowedXp, account.xp);
}

TEST_F(OrvellFlowTest, TheLastPointOfExperienceIsShownToo) {
  handler->places.Add({.type = ItemType::Xp, .target = target});
  auto& account = Saved<ConvertedPlayerData>();
  account.GainXp(ContextCategory::Mail, 1);
  Fly(ItemType::Xp, 1);
  handler->Object().Destroy();
  Step(2);
  EXPECT_EQ(account.unflowedXp, account.xp);
}

TEST_F(OrvellFlowTest, SlowFramesDontMissTheTarget) {
  Fly(ItemType::Gold, 500);
  // In frames of 0.1 seconds a piece leaps far and may never be seen near the target; it has to
  // arrive all the same.
  StepSeconds(8, 0.1);
  EXPECT_FALSE(OrvellFlowHandler::IsFlowing());
}

TEST_F(OrvellFlowTest, NothingFliesOffTheScreen) {
  const float edge = canvas->Get<Rect>()->Size().x / 2;
  // `place` is a part of the half width: with a canvas 1080 wide, 0.7 starts at 378. The case in
  // which the page leaves has to be the last, because the target isn't put back.
  for (const auto& [place, pageLeaves] : {std::pair(-0.7f, false), {0.0f, false}, {0.7f, false}, {0.0f, true}}) {
    start->Get<Rect>()->SetAnchoredPosition({place * edge, 0});
    for (int i = 0; i < 5; i++) Fly(ItemType::Gold, 500);  // each flight may be thrown to either side
    float farthest = 0;
    for (int frame = 0; frame < 120; frame++) {
      if (pageLeaves && frame == 10) {
        target->SetActive(false);
        target->Get<Rect>()->SetAnchoredPosition({-3 * edge, 700});
      }
      Step();
      for (const OrvellFlowPiece* each : handler->Object().GetAllInChildren<OrvellFlowPiece>())
        farthest = std::max(farthest, std::abs(each->Get<Rect>()->AnchoredPosition().x));
    }
    EXPECT_LT(farthest, edge) << place;
    StepSeconds(5);
  }
}

TEST_F(OrvellFlowTest, WhatHasOpenedFliesToItsButton) {
  for (int i = 0; i < 6; i++)
    handler->features.Add({.picture = "emoji/gem-stone", .target = i == 4 ? nullptr : target});
  const auto pictures = [this] {  // only the pieces, not the sparks behind them
    const auto picture = Assets::Load<Sprite>("emoji/gem-stone");
    return std::ranges::count_if(handler->Object().GetAllInChildren<OrvellFlowPiece>(),
                                 [&picture](const OrvellFlowPiece* each) { return each->image->sprite == picture; });
  };
  // Feature 4 has no target, and 6 and 11 have no entry: nothing flies, but they are no errors.
  // The numbers -1 and 12 below do throw.
  for (const auto& [kind, count] : {std::pair(0, 1), {5, 15}, {4, 0}, {6, 0}, {11, 0}}) {
    SCOPED_TRACE(kind);
    const auto before = pictures();
    handler->SpawnFlow(kind);
    EXPECT_EQ(pictures() - before, count);
  }
  for (const int unknown : {-1, 12}) EXPECT_THROW(handler->SpawnFlow(unknown), Error);
  handler->SpawnOfferFlow(nullptr, target);
  EXPECT_TRUE(OrvellFlowHandler::IsFlowing());
  StepSeconds(6);
  EXPECT_FALSE(OrvellFlowHandler::IsFlowing());
  EXPECT_EQ(target->LocalScale().x, 1);  // several flights have pulsed it, but its size is back
}

TEST_F(OrvellFlowTest, ACounterKeepsItsSizeHoweverOftenItIsPaid) {
  // The pauses vary so that flights land at different moments of an earlier pulse. If a pulse took
  // the swollen size for the resting one, the counter would stay larger.
  for (const double pause : {0.9, 1.0, 1.1, 1.2, 1.3}) {
    Fly(ItemType::Gold, 500);
    StepSeconds(pause);
  }
  StepSeconds(5);
  EXPECT_EQ(target->LocalScale().x, 1);
}

// Each picture shows the reward, flies to its counter, and makes it jump.
TEST_F(OrvellFlowTest, WhatArrivesIsSeenToArrive) {
  const auto coin = [] {
    std::shared_ptr<const Sprite> picture;
    Currency(ItemType::Gold, 1).GetSprite([&picture](std::shared_ptr<const Sprite> sprite) { picture = sprite; });
    return picture;
  };
  Fly(ItemType::Gold, 500);
  StepSeconds(0.3);
  int coins = 0;
  for (const OrvellFlowPiece* each : handler->Object().GetAllInChildren<OrvellFlowPiece>()) {
    coins += each->image->sprite == coin();
  }
  EXPECT_GE(coins, 5);
  float largest = 0, nearest = 1e6f;
  while (OrvellFlowHandler::IsFlowing()) {
    for (const OrvellFlowPiece* each : handler->Object().GetAllInChildren<OrvellFlowPiece>()) {
      nearest = std::min(nearest, glm::distance(Vec2(each->Object().Position()), Vec2(target->Position())));
    }
    largest = std::max(largest, target->LocalScale().x);
    Step();
  }
  EXPECT_GT(largest, 1.1f);
  EXPECT_LT(nearest, 60);
}

// The player has gone to another page meanwhile.
TEST_F(OrvellFlowTest, RewardsFollowTheirCounter) {
  Fly(ItemType::Gold, 500);
  StepSeconds(0.4);
  target->Get<Rect>()->SetAnchoredPosition({-900, 700});
  while (OrvellFlowHandler::IsFlowing()) Step();
  // What is left when the flow ends has to be at the counter's new place; the old one is 1200
  // units away, from 300 to -900.
  for (const OrvellFlowPiece* each : handler->Object().GetAllInChildren<OrvellFlowPiece>()) {
    EXPECT_LT(glm::distance(Vec2(each->Object().Position()), Vec2(target->Position())), 110);
  }
}

// The counter's page has just left.
TEST_F(OrvellFlowTest, RewardsFindACounterThatIsHidden) {
  // Gold has no other place here, so the hidden counter stays the goal; gear with a second place
  // goes there instead.
  target->SetActive(false);
  Fly(ItemType::Gold, 500);
  while (OrvellFlowHandler::IsFlowing()) Step();
  for (const OrvellFlowPiece* each : handler->Object().GetAllInChildren<OrvellFlowPiece>())
    EXPECT_LT(glm::distance(Vec2(each->Object().Position()), Vec2(target->Position())), 110);
}

TEST_F(OrvellFlowTest, WhatHasNoPlaceArrivesAtOnce) {
  Fly(ItemType::Gem, 3);
  EXPECT_FALSE(OrvellFlowHandler::IsFlowing());
  EXPECT_EQ(Pieces(), 0);
}

}  // namespace
