/*
 * Checks what a fallen hero is offered, what each way back costs and how the run goes on
 * afterwards. Most tests set his health to 0, step the game until the offer opens, then tap its
 * buttons or call their handlers, and read back gems, tokens, health, pause and game over. The
 * waits between the steps matter, since the offer, the adverts and the getting up each take their
 * time. Tests that fall more than once give him back his revives, gems or tokens first, because
 * the passes of a loop share one saved game.
 */
#include "Finger.h"
#include "engine/core/Services.h"
#include "engine/ui/Canvas.h"
#include "engine/world/Pointer.h"
#include "partners/brennet/Ads.h"
#include "partners/brennet/Application.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/AdData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/TrackingEventData.h"
#include "run/RunGame.h"
#include "run/screens/ReviveUI.h"
#include "run/waves/Waves.h"
#include "ui/AdvertScreen.h"
#include "ui/Popups.h"
#include "ui/buying/IapManager.h"
#include "ui/buying/StoreGame.h"

using namespace engine;

namespace {

class ReviveUITest : public RunGame {
 protected:
  ReviveUITest() {
    Play();
    Saved<CurrencyData>().gem = 100;
  }
  void Fall() {
    hero().ReplaceHealth(0);
    // These are 80 frames of 0.05 seconds, long enough for the offer to open if he has a revive
    // left, or for the game over if he has none.
    StepSeconds(4, 0.05);
  }
  static ReviveUI& Offer() { return *Popups::Get<ReviveUI>("popups/revive"); }
  static Vec2 PlaceOf(const CustomPopup& popup, const char* name) {
    return Vec2(popup.Object().FindDescendant(name)->Position());
  }
  static void Tap(const CustomPopup& popup, const char* name) { TestGame::Tap(PlaceOf(popup, name)); }
  static AdvertPopup& Advert() { return *AdvertScreen::Get().page; }
  double Health() { return hero().health().value / hero().maxHealth().value; }
  // Call it right after the revive, as it follows the order of getting up: paused in the first
  // moment, running after 0.4 seconds, waiting for a touch after 0.9, and free again once tapped.
  // It expects a revive count of 1, so it fits only the first revive of a run.
  void ExpectOnHisFeet(double health) {
    EXPECT_FALSE(hero().isDead());
    EXPECT_NEAR(Health(), health, 1e-6);
    EXPECT_EQ(hero().reviveCount().value, 1);
    EXPECT_TRUE(run().GetPaused());
    StepSeconds(0.4);
    EXPECT_FALSE(run().GetPaused());  // the hero gets up
    StepSeconds(0.5);
    EXPECT_TRUE(run().pausedUntilTouch);
    TestGame::Tap({540, 1500});
    EXPECT_FALSE(run().GetPaused());
    EXPECT_EQ(*CustomPopup::count, 0);
    EXPECT_FALSE(state.hasGameOver());
  }
};

TEST_F(ReviveUITest, ShowsHimWithWhatHeHeld) {
  // Looks the picture up at each call, because the second run may have another popup.
  const auto weapon = [] { return Offer().Object().FindDescendant("staff")->Need<Image>(); };
  Offer().Open();
  EXPECT_FALSE(weapon()->Object().IsActive());
  // He goes home first, so that the weapon is on before the next Play and the new hero holds it.
  run().LoadMainMenu();
  StepSeconds(3);
  Wear(ItemSlot::Weapon, 3, ItemRarity::Common);
  Play();
  Offer().Open();
  EXPECT_TRUE(weapon()->Object().IsActive());
  EXPECT_EQ(weapon()->picture.Path(), "people/chakram bronze");
}

TEST_F(ReviveUITest, OffersWhatHeCanHave) {
  struct Case {
    int tokens;
    bool forced, token, gem, advert;
  };
  // Without a token he sees gems and advert, even if tokens are forced. With one the token takes
  // the place of the gems, and the advert stays beside it unless tokens are forced.
  for (const Case& each :
       {Case{0, true, false, true, true}, {1, true, true, false, false}, {1, false, true, false, true}}) {
    Saved<SecondaryCurrencyData>().tokens[TokenType::REVIVE] = each.tokens;
    orvell::OrvellFramework::Settings().forceReviveToken = each.forced;
    Offer().Open();
    EXPECT_EQ(Offer().tokenButton->Object().IsActive(), each.token);
    EXPECT_EQ(Offer().gemButton->Object().IsActive(), each.gem);
    EXPECT_EQ(Offer().adButton->Object().IsActive(), each.advert);
    Offer().Close();
    StepSeconds(0.3);
  }
}

TEST_F(ReviveUITest, EachReviveOfABossRushCostsMore) {
  Go(SceneEnum::UI);
  Saved<CurrencyData>().gem = 1000;
  std::optional<std::string>& config = orvell::OrvellFramework::Settings().bossRushConfig;
  // The settings hold the config as text, so it is parsed, changed and written back. This must
  // come before LoadRemoteData, and that before Play, for the run to have three revives, two of
  // them with an advert.
  Json changed = Json::Parse(*config);
  changed.Find("normal")->Set("reviveCount", 3);
  changed.Find("normal")->Set("reviveAdCount", 2);
  config = changed.ToText();
  Saved<BossRushData>().LoadRemoteData();
  Saved<GameStateSaveData>().dailyModeType = DailyModeType::BossRush;
  Play();
  int& tokens = Saved<SecondaryCurrencyData>().tokens[TokenType::REVIVE];
  for (int number = 1; number <= 3; number++) {
    const float before = Saved<CurrencyData>().gem;
    // He holds 0, 1 and then 5 tokens. The first two revives are paid with 30 and 60 gems, while
    // the third costs 3 tokens, which leaves 2 and touches no gems.
    tokens = number == 3 ? 5 : number - 1;  // one token isn't enough for the second revive
    Fall();
    EXPECT_EQ(Offer().adButton->Object().IsActive(), number <= 2);
    EXPECT_EQ(Offer().tokenButton->Object().IsActive(), number == 3);
    number == 3 ? Offer().OnClickToken() : Offer().OnClickGem();
    EXPECT_EQ(before - Saved<CurrencyData>().gem, number == 3 ? 0 : 30 * number);
    EXPECT_EQ(tokens, number == 3 ? 2 : number - 1);
    StepSeconds(1);
    // The run waits for a touch after each revive, and must go on before he can fall again.
    TestGame::Tap({540, 1500});
  }
}

TEST_F(ReviveUITest, GemsGiveAllHealthAndArePaidOnce) {
  Fall();
  ASSERT_TRUE(Offer().isOpen);
  const Vec2 gems = PlaceOf(Offer(), "gemButton"), giveUp = PlaceOf(Offer(), "giveUp");
  Press(gems, 1);
  Press(giveUp, 2);
  // Both releases are fed before a single Step, so the game meets them together, the gems first.
  // He must pay 30 of his 100 gems and get up, without the question whether he gives up.
  Pointer::Feed({Pointer::Change::Release, 1, gems});
  Pointer::Feed({Pointer::Change::Release, 2, giveUp});
  Step();
  EXPECT_EQ(Saved<CurrencyData>().gem, 70);
  ExpectOnHisFeet(1);
  Fall();  // he has nothing left to revive with
  EXPECT_TRUE(state.hasGameOver());
}

// The thumb that steered goes on tapping, wherever it is.
TEST_F(ReviveUITest, AThumbThatTapsOnDecidesNothing) {
  for (const char* under : {"gemButton", "giveUp"}) {
    // The pass before has used up his revive. Without a new one the loop below would wait for an
    // offer that never comes.
    hero().ReplaceAvailableRevives(1);
    hero().ReplaceExtraLives(0);
    hero().ReplaceHealth(0);
    while (!Offer().isOpen) Step();
    Step();
    const Vec2 place = PlaceOf(Offer(), under);
    // With 0.16 seconds between them the taps keep the offer deaf for more than 3 seconds. Only
    // after the further rest of 0.3 seconds below does a tap count.
    for (int i = 0; i < 20; i++) {
      TestGame::Tap(place);
      StepSeconds(0.16);
    }
    EXPECT_TRUE(Offer().isOpen && !Popups::Get("popups/quit")->isOpen);
    EXPECT_EQ(Saved<CurrencyData>().gem, 100);
    StepSeconds(0.3);
    Tap(Offer(), "giveUp");  // even then there is a question first
    StepSeconds(0.5);
    EXPECT_FALSE(state.hasGameOver());
    Tap(*Popups::Get("popups/quit"), "no");
    StepSeconds(0.5);
    Tap(Offer(), "gemButton");
    StepSeconds(1);
    // Lets the revived hero go on, and the next line gives back the gems he paid, so that the
    // second button is tried under the same terms.
    TestGame::Tap({540, 600});
    Saved<CurrencyData>().gem = 100;
  }
}

TEST_F(ReviveUITest, AThumbThatSteersOnDecidesNothing) {
  Fall();
  StepSeconds(1);
  for (const char* under : {"gemButton", "giveUp"}) {
    const Vec2 place = PlaceOf(Offer(), under);
    // The finger goes down on the button but slides 60 aside before it lifts, so it must not count
    // as a tap.
    Press(place);
    Move(place + Vec2(60, 0));
    Release(place + Vec2(60, 0));
    StepSeconds(0.5);
    EXPECT_TRUE(Offer().isOpen && !Popups::Opened("popups/quit")) << under;
  }
}

TEST_F(ReviveUITest, WhoGivesUpSeesHisResultsAlone) {
  Fall();
  StepSeconds(1);
  Tap(Offer(), "giveUp");
  StepSeconds(0.5);
  Tap(*Popups::Get("popups/quit"), "yes");
  Step();
  EXPECT_FALSE(state.gameOver().canceled) << "he has lost, though he was asked";
  StepSeconds(2);
  EXPECT_TRUE(Popups::Opened("popups/results"));
  // Goes through all that lies in the popup layer. Children that are no popup, or a closed one,
  // don't matter; of the open ones only the results may be left.
  for (const SceneObject* each : Popups::Layer().Object().Children()) {
    const auto* popup = each->Get<CustomPopup>();
    EXPECT_TRUE(!popup || !popup->isOpen || popup == Popups::Opened("popups/results")) << each->Name();
  }
}

// With two thumbs: else he pays for a run that the open question may still end.
TEST_F(ReviveUITest, NobodyPaysWhileHeIsAskedToGiveUp) {
  Fall();
  StepSeconds(1);
  const Vec2 gems = PlaceOf(Offer(), "gemButton"), giveUp = PlaceOf(Offer(), "giveUp");
  Press(giveUp, 1);
  Press(gems, 2);
  // Here the finger on giving up is released first, the other way round than in
  // GemsGiveAllHealthAndArePaidOnce. The question is then open when the gems are released, and
  // they must stay at 100.
  Pointer::Feed({Pointer::Change::Release, 1, giveUp});
  Pointer::Feed({Pointer::Change::Release, 2, gems});
  StepSeconds(0.5);
  EXPECT_TRUE(hero().isDead() && Popups::Get("popups/quit")->isOpen);
  EXPECT_EQ(Saved<CurrencyData>().gem, 100);
}

// He was told that there is none. Was he helped otherwise, or has he given up, the advert helps him another time.
TEST_F(ReviveUITest, ALateAdvertStillPays) {
  int& tokens = Saved<SecondaryCurrencyData>().tokens[TokenType::REVIVE];
  // The last number is the tokens he should hold at the end: none if the advert itself helped him
  // up, one if it came too late for that. Giving up stands last because it ends the run that the
  // other passes need.
  const struct {
    const char* name;
    void (*act)();
    int tokens;
  } meanwhile[] = {{"he waits", [] {}, 0},
                   {"he pays", [] { Offer().OnClickGem(); }, 1},
                   {"he gives up", [] { Offer().Close(); }, 1}};
  for (const auto& each : meanwhile) {
    SCOPED_TRACE(each.name);
    tokens = 0;
    hero().ReplaceAvailableRevives(1);
    hero().ReplaceExtraLives(0);
    Fall();
    // The advert answers only after 5 seconds. At 3.5 the offer must still be open without it,
    // then he acts, and at 5.5 the advert must have come up all the same.
    brennet::Application::AnswerNext(brennet::Ads::kShow, {.after = 5});
    Offer().OnClickAd();
    StepSeconds(3.5);
    EXPECT_TRUE(Offer().isOpen);
    each.act();
    StepSeconds(2);
    ASSERT_TRUE(Advert().isOpen);
    StepSeconds(4);
    Advert().Close();
    StepSeconds(1);
    EXPECT_EQ(tokens, each.tokens);
    // Holds in each case: either he is up and the run goes on, or he is dead and it is over.
    EXPECT_EQ(hero().isDead(), state.hasGameOver());
    TestGame::Tap({540, 600});
  }
}

// In the very frame in which the offer would come, or of a hit that is dealt out only as it opens.
TEST_F(ReviveUITest, NobodyPaysOnceTheLastBossIsDead) {
  for (const bool isOpen : {false, true}) {
    SCOPED_TRACE(isOpen);
    Go(SceneEnum::UI);
    Play();
    Disarm();
    GameEntity& boss = SendLastBoss();
    hero().ReplaceHealth(0);
    Step();
    // The loop below stops either once the offer is there or one frame before the fall ends. With
    // an end at 3.02 and frames of 0.05 it stops at 3.00, so the boss dies just before the step to
    // 3.05 that would bring the offer.
    const float end = hero().endTime().value;
    while (isOpen ? !state.hasRevive() : state.time().value + Time::Delta() <= end) Step();
    // Makes sure that the pass has met the moment it is meant for.
    ASSERT_EQ(state.hasRevive(), isOpen);
    boss.ReplaceHealth(0);
    Step(3);
    EXPECT_FALSE(state.hasRevive() || Offer().isOpen);
    StepSeconds(6);
    EXPECT_TRUE(state.hasGameOver() && state.gameOver().success);
    // The flag belongs to Waves and not to the run, so it is set again before the next pass.
    Waves::areHeld = true;
  }
}

// The offer fades for a moment after he has given up.
TEST_F(ReviveUITest, NobodyPaysForARunThatIsLost) {
  int& tokens = Saved<SecondaryCurrencyData>().tokens[TokenType::REVIVE];
  tokens = 2;
  Fall();
  Offer().Close();
  // The handlers are called directly and in the same frame as Close. He could pay with gems or
  // tokens, so only the end of the run can hold them back.
  Offer().OnClickGem();
  Offer().OnClickToken();
  Offer().OnClickAd();
  StepSeconds(1);
  EXPECT_EQ(Saved<CurrencyData>().gem, 100);
  EXPECT_EQ(tokens, 2);
  EXPECT_FALSE(AdvertScreen::Get().page->isOpen);
  EXPECT_TRUE(hero().isDead());
}

TEST_F(ReviveUITest, TheClockDecidesNothing) {
  Fall();
  const float left = Offer().fill->FillAmount();
  StepSeconds(1, 0.05);
  EXPECT_LT(Offer().fill->FillAmount(), left);
  // That makes 12 seconds in all. The number is gone by then, but the offer stays until he
  // chooses.
  StepSeconds(11, 0.05);
  EXPECT_EQ(Offer().countText->Shown(), "") << "it urges no more";
  EXPECT_TRUE(Offer().isOpen);
  Tap(Offer(), "giveUp");
  StepSeconds(0.5);
  Tap(*Popups::Get("popups/quit"), "yes");
  EXPECT_TRUE(state.hasGameOver());
  EXPECT_TRUE(run().GetPaused());
  // The run is paused for good, not until a touch: a tap must not bring a lost run back.
  EXPECT_FALSE(run().pausedUntilTouch);
}

// Only the button that he can pay shines.
TEST_F(ReviveUITest, GemsThatHeLacksDontLead) {
  // A revive costs 30, so 30 gems are just enough and 29 are one too few. The third pass goes back
  // to 30 to show that the buttons change places again.
  for (const auto& [gems, lead] : {std::pair{30, "gemButton"}, {29, "adButton"}, {30, "gemButton"}}) {
    Saved<CurrencyData>().gem = gems;
    Offer().Open();
    StepSeconds(0.5);
    for (const char* each : {"gemButton", "adButton"}) {
      const SceneObject& choice = *Offer().Object().FindDescendant(each);
      EXPECT_EQ(choice.FindDescendant("gold")->IsActive(), each == std::string(lead)) << gems << each;
    }
    EXPECT_EQ(PlaceOf(Offer(), "gemButton").y > PlaceOf(Offer(), "adButton").y, gems == 30);
    EXPECT_FALSE(Offer().gemButton->IsDisabled()) << "it leads to more gems";
    Offer().Close();
    StepSeconds(0.3);
  }
}

TEST_F(ReviveUITest, GemsThatHeBuysSwapNoButtons) {
  Saved<CurrencyData>().gem = 0;
  Fall();
  Saved<CurrencyData>().gem = 100;
  // Raised by hand in place of a real purchase. The order of the buttons is settled when the offer
  // opens, so the gems stay in the lower rank they had with 0 gems, though they shine now.
  IapManager::OnBought->RaiseSafely("test");
  StepSeconds(0.5);
  EXPECT_GT(PlaceOf(Offer(), "adButton").y, PlaceOf(Offer(), "gemButton").y);
  EXPECT_TRUE(Offer().gemButton->Object().FindDescendant("gold")->IsActive()) << "it leads where it stands";
}

TEST_F(ReviveUITest, HeGetsUpBeforeTheRunWaitsForATouch) {
  for (const bool steers : {false, true}) {
    hero().ReplaceAvailableRevives(1);
    hero().ReplaceExtraLives(0);
    Saved<CurrencyData>().gem = 100;
    Fall();
    ASSERT_TRUE(Offer().isOpen);
    Tap(Offer(), "gemButton");
    StepSeconds(0.4);
    // The finger comes down while he gets up, before the run would begin to wait for a touch.
    // After 0.6 seconds more that moment is past.
    if (steers) Press({540, 600});
    StepSeconds(0.6);
    EXPECT_EQ(run().pausedUntilTouch, !steers);      // a hero who walks already isn't stopped
    EXPECT_FALSE(run().heroFallEffect->IsActive());  // the light around the fallen hero is gone
    // Both ways leave the run going and no finger down, as the next pass needs it.
    steers ? Release({540, 600}) : TestGame::Tap({540, 600});
    Step();
  }
}

TEST_F(ReviveUITest, AnAdvertSeenToItsEndGivesHalf) {
  const RewardedAdData& adverts = Saved<AdData>().GetRewardedAdData(RewardedType::Revive);
  // A copy of the number, since adverts is a reference and shows later changes.
  const int attempts = adverts.currentAttempts;
  Fall();
  Tap(Offer(), "adButton");
  const std::string count = Offer().countText->Shown();
  StepSeconds(2, 0.05);
  // The clock of the offer must stand while the advert covers it, and go on only after he has
  // left.
  EXPECT_EQ(Offer().countText->Shown(), count);
  Tap(Advert(), "take");  // too early to take the reward
  EXPECT_TRUE(Advert().isOpen);
  // Leaving early costs no attempt and gives no revive, so the same button can be tried again
  // below.
  Tap(Advert(), "leave");
  EXPECT_EQ(adverts.currentAttempts, attempts);
  StepSeconds(2, 0.05);
  EXPECT_NE(Offer().countText->Shown(), count);
  EXPECT_TRUE(hero().isDead());

  Tap(Offer(), "adButton");
  // The first advert was 2 seconds old when its reward was refused; after 3.2 it can be taken.
  // This uses one attempt and gives half of his health.
  StepSeconds(3.2, 0.05);
  Tap(Advert(), "take");
  Step(3);
  EXPECT_EQ(adverts.currentAttempts, attempts - 1);
  ExpectOnHisFeet(0.5);
}

TEST_F(ReviveUITest, AnAdvertThatOutlivesTheRunReachesNobody) {
  struct Adverts final : AdPresenter {
    bool ShowRewarded(RewardedType, std::function<void()>, std::function<void()> onFailure) override {
      // Keeps only the callback for a failure and says that the advert is shown, so that the test
      // decides when it ends.
      end = std::move(onFailure);
      return true;
    }
    void ShowInterstitial(const std::string&) override {}
    void ShowAttemptToast(int) override {}
    std::function<void()> end;
  };
  const auto adverts = std::make_shared<Adverts>();
  Services::Set<AdPresenter>(adverts);
  Fall();
  Tap(Offer(), "adButton");
  Go(SceneEnum::UI);
  // The scene that asked for the advert is gone by now. Nothing is expected but that the late call
  // does no harm, which is why no check follows.
  adverts->end();
}

TEST_F(ReviveUITest, ALifeToSpareIsUsedAtOnce) {
  hero().ReplaceExtraLives(1);
  hero().ReplaceHealth(0);
  // The spare life works without the offer: in 3.2 seconds he is up with full health, and by 4 the
  // run waits for a touch.
  StepSeconds(3.2);
  EXPECT_FALSE(hero().isDead());
  EXPECT_EQ(Health(), 1);
  EXPECT_FALSE(run().GetPaused());
  StepSeconds(0.8);
  EXPECT_TRUE(run().pausedUntilTouch);  // he isn't left standing among them until the player is back
}

// Rules of a run may kill the hero at a touch: healing in that moment doesn't help.
TEST_F(ReviveUITest, WhoIsKilledAtOnceIsNotHealedBefore) {
  // Gives him two sources of health in the very frame in which he falls. Were they dealt out
  // before the death, he would stand again without a revive.
  hero().ReplaceHpRegen(0.2f);
  hero().ReplaceHealed(20);
  hero().ReplaceHealth(0);
  Step();
  EXPECT_TRUE(hero().isDead());
  EXPECT_EQ(Health(), 0);
}

TEST_F(ReviveUITest, WhatHeWearsAndHasLearnedAddsToIt) {
  game.hasArmor4_1(true), game.hasArmor4_2(true), game.hasGlove5_3(true), game.hasZoz_1(true);
  game.ReplaceTalentPhoenix(1);
  game.ReplaceOverchargeDuration(3);
  // Puts a common enemy and a boss beside him. The revive clears away the common one, so the boss
  // must be the only enemy at the end.
  AddCreature({60, 0, 0});
  GameEntity& boss = AddCreature({0, 60, 0});
  boss.isBoss(true);
  GameEntity& gem = *game.CreateEntity();
  gem.isXp(true);
  hero().ReplaceExtraLives(1);
  hero().ReplaceHealth(0);
  while (hero().health().value <= 0) Step();
  // Taken in the first frame in which he has health again, from which the buffs are measured: 8
  // seconds for one, and 6 for the overcharge whose duration was set to 3.
  const float now = state.time().value;
  EXPECT_NEAR(game.berserkBuffEntity()->endTime().value, now + 8, 0.1);
  EXPECT_NEAR(game.overchargedBuffEntity()->endTime().value, now + 6, 0.1);
  EXPECT_FLOAT_EQ(hero().permaDamage().value, 1.15f);
  // The gem is not pulled at once, only within the next 0.6 seconds.
  EXPECT_FALSE(gem.gettingPulled());
  StepSeconds(0.6);
  EXPECT_TRUE(gem.gettingPulled());
  EXPECT_EQ(game.GetGroup(GameMatcher::Enemy).Single(), &boss);
}

// If he closes the game under the offer it comes again; if he has paid, the run goes on.
TEST_F(ReviveUITest, ARunThatWasClosedGoesOnWhereItWas) {
  Fall();
  CloseAndStartAgain();
  Play();
  StepSeconds(5, 0.05);
  ASSERT_TRUE(Offer().isOpen);
  Saved<CurrencyData>().gem = 100;
  Tap(Offer(), "gemButton");
  // Closes right after the payment, before he has got up. The next start must know both that he
  // lives and that his revive is spent.
  CloseAndStartAgain();
  Play();
  StepSeconds(5, 0.05);
  EXPECT_FALSE(hero().isDead());
  EXPECT_EQ(hero().availableRevives().value, 0);
}

// Whatever he opens there, the clock waits, and goes on with the seconds that it had.
TEST_F(ReviveUITest, TheClockStandsWhileHeIsInTheShop) {
  Saved<CurrencyData>().gem = 0;
  Fall();
  const std::string second = Offer().countText->Shown();
  Offer().OnClickGem();
  // Longer than the 12 seconds after which the number vanishes in TheClockDecidesNothing, so a
  // clock that ran on behind the shop would be noticed.
  StepSeconds(15);
  CustomPopup* const shop = Popups::Opened("popups/small-shop");
  ASSERT_TRUE(shop);
  EXPECT_EQ(Offer().countText->Shown(), second);
  EXPECT_FALSE(Offer().gemButton->isInteractable);
  shop->Close();
  StepSeconds(0.5);
  EXPECT_TRUE(Offer().gemButton->isInteractable);
  StepSeconds(2);
  EXPECT_NE(Offer().countText->Shown(), second);
}

// Starts each test with the hero fallen and the offer open, in a game that has a store. The saved
// attempts are set before Play, so that the run starts with them.
class RevivePackTest : public StoreGame {
 protected:
  RevivePackTest() {
    Saved<TrackingEventData>().stageAttempts = {100};
    Grant();
    Play();
    hero().ReplaceHealth(0);
    StepSeconds(4, 0.05);
  }
  static ReviveUI& Offer() { return *Popups::Get<ReviveUI>("popups/revive"); }
};

TEST_F(RevivePackTest, ItsTokensAreAWayBack) {
  ASSERT_TRUE(Offer().reviveOffer->Object().IsActive());
  EXPECT_FALSE(Offer().tokenButton->Object().IsActive());
  Finger::Tap(*Offer().reviveOffer->buyButton);
  Step(2);
  // While the purchase is under way the other buttons are locked, so that he can't pay twice for
  // one fall. They are free again once the tokens have come.
  EXPECT_FALSE(Offer().gemButton->isInteractable);
  StepSeconds(4);
  EXPECT_EQ(Saved<SecondaryCurrencyData>().GetToken(TokenType::REVIVE), 10);
  EXPECT_TRUE(IapManager::unseen->IsEmpty()) << "home would show them once more";
  EXPECT_TRUE(Offer().tokenButton->isInteractable);
  EXPECT_EQ(Offer().reviveTotalAmount->Shown(), "10");
  Finger::Tap(*Offer().tokenButton);
  StepSeconds(1);
  EXPECT_FALSE(hero().isDead());
}

// The strip has faded away, but still lies there.
TEST_F(RevivePackTest, WhatHasGoneSellsNothing) {
  // The first tap buys the pack of 10 tokens, and the other three hit the place where it stood. A
  // second sale would make 20.
  for (int taps = 0; taps < 4; taps++) {
    Tap(Vec2(Offer().reviveOffer->buyButton->Object().Position()));
    StepSeconds(1.2);
  }
  EXPECT_EQ(Saved<SecondaryCurrencyData>().GetToken(TokenType::REVIVE), 10);
}

// Whatever answers, with a no, late or never: his clock stands until then, and goes on where it stood.
TEST_F(RevivePackTest, TheClockGoesOnWhereItStood) {
  using brennet::Application;
  const struct {
    const char *name, *operation;
    Application::Answer answer;
    double least, longest;  // seconds until the clock goes on
  } cases[] = {{"an advert that is refused", brennet::Ads::kShow, {.error = 0}, 0, 0.1},
               {"an advert that never comes", brennet::Ads::kShow, {.isLost = true}, 2, 4},
               {"an advert whose reward is lost", brennet::Ads::kReward, {.isLost = true}, 3, 5},
               {"a store that refuses", "Billing.Purchase", {.error = 0}, 0.4, 1},
               {"a store that is late", "Billing.Purchase", {.error = 0, .after = 8}, 7, 9},
               {"a store that is silent", "Billing.Purchase", {.isLost = true}, 19, 21}};
  const auto clock = [] { return Offer().fill->FillAmount(); };
  // The locked gem button serves as the sign that the clock stands.
  const auto stands = [] { return !Offer().gemButton->isInteractable; };
  for (const auto& each : cases) {
    Application::AnswerNext(each.operation, each.answer);
    // One side is made a std::string, so that the texts are compared and not their addresses.
    const bool isAdvert = each.operation != std::string("Billing.Purchase");
    Finger::Tap(isAdvert ? *Offer().adButton : *Offer().reviveOffer->buyButton);
    Step(2);
    const float stood = clock();
    double seconds = 0;
    // Steps until the buttons are free and counts the time in pieces of 0.05 seconds. The limit of
    // 30 lies above the longest wait allowed, 21, so a game that never wakes fails below and
    // doesn't hang.
    for (; stands() && seconds < 30; seconds += 0.05) {
      ASSERT_EQ(clock(), stood) << each.name;
      // An advert that did come is played through by taking its reward as soon as the button can
      // be found.
      if (Finger::Find("take")) Finger::Tap("take");
      StepSeconds(0.05, 0.05);
    }
    EXPECT_GE(seconds, each.least) << each.name;
    EXPECT_LE(seconds, each.longest) << each.name;
    Step(2);
    // Two frames later the clock must have moved, but by less than 0.03 of its fill: it neither
    // starts anew nor makes up for the time it stood.
    EXPECT_LT(clock(), stood) << each.name;
    EXPECT_GT(clock(), stood - 0.03f) << each.name;
    StepSeconds(0.5);
  }
}

}  // namespace
