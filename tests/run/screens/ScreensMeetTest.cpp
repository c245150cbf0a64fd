/*
 * Brings a run to moments when two or more screens want to appear at once, and checks that it then
 * goes on or ends. The tests set levels, health, chests and the end of the game directly, step the
 * time and answer with taps or a Pilot. GetPaused() without pausedUntilTouch means that a screen
 * still holds the run, while pausedUntilTouch means that it waits for the player's touch. Events
 * that should meet are set with no step between them, so a step added there would take away what
 * the test is about.
 */
#include <functional>

#include "Finger.h"
#include "engine/App.h"
#include "partners/brennet/Ads.h"
#include "partners/brennet/Application.h"
#include "player/economy/CurrencyData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/display/BuffManager.h"
#include "run/flow/RunPause.h"
#include "run/screens/EndGameUI.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/PausePopup.h"
#include "run/screens/QuitPopup.h"
#include "run/screens/ReviveUI.h"
#include "ui/AdvertScreen.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// Several things happen in one pass, or something fails: the run goes on or ends, and never stands still for good.
class ScreensMeetTest : public RunGame {
 protected:
  ScreensMeetTest() {
    Play();
    StepSeconds(1);
  }
  static SlotMachineUI& Machine() { return *(*InGameUIManager::instance)->slotMachineUI; }
  static ReviveUI& Offer() { return *Popups::Get<ReviveUI>("popups/revive"); }
  static void Tap(const CustomPopup& popup, const char* name) { TestGame::Tap(PlaceOf(popup, name)); }
  // Searches below the given popup, so equal button names in two popups aren't mixed up. The name
  // has to exist there, since the result is used without a check.
  static Vec2 PlaceOf(const CustomPopup& popup, const char* name) {
    return Vec2(popup.Object().FindDescendant(name)->Position());
  }
  // The chest gets two steps before anyone takes it. The caller takes it by setting
  // gettingDestroyed, and so decides what falls into the same frame.
  GameEntity& MakeChest() {
    GameEntity& chest = *game.CreateEntity();
    chest.isChest(true);
    Step(2);
    return chest;
  }
  // The way home leads through the results: their button can be used after five seconds, and three
  // seconds later the GameController is gone. The machine is checked first, while the run still
  // stands behind the results.
  static void ExpectWayHome() {
    StepSeconds(5);
    EXPECT_FALSE(Machine().IsOpen());
    Tap(*Popups::Get("popups/results"), "continueButton");
    StepSeconds(3);
    EXPECT_FALSE(*GameController::instance);
  }
};

TEST_F(ScreensMeetTest, AChestTakenInAFallOpensOnceHeStands) {
  // The gems are there before he falls, so that the offer can be paid. The chest is taken in the
  // same frame in which his health becomes 0, and has to wait until the offer is answered.
  Saved<CurrencyData>().gem = 100;
  GameEntity& chest = MakeChest();
  hero().ReplaceHealth(0);
  chest.gettingDestroyed(true);
  StepSeconds(5, 0.05);
  ASSERT_TRUE(Offer().isOpen);
  EXPECT_FALSE(Machine().IsOpen());
  Tap(Offer(), "gemButton");
  StepSeconds(1);
  EXPECT_TRUE(Machine().IsOpen() && run().GetPaused() && !run().pausedUntilTouch);
}

// Cards come some time after a new level. Whichever comes first, the other one waits, also within one frame.
TEST_F(ScreensMeetTest, AChestAndCardsAreNeverOpenTogether) {
  const auto& cards = **OfferedSkills::instance;
  const auto gainLevel = [this] { hero().ReplaceXpAmount(hero().xpAmount().value + 100); };
  int way = 0;
  // Counts the steps from the new level to the open cards. The rounds below use this to place the
  // chest: were it 60, the chest would be taken after 60, 59, 58 and 57 steps.
  for (gainLevel(); !cards.IsOpen(); way++) Step();
  Pilot pilot(Pilot::Manner::Stands);
  for (int early = 0; early < 4; early++) {
    const auto answer = [&] {
      EXPECT_FALSE(cards.IsOpen() && Machine().IsOpen()) << early;
      pilot.Steer();
      Step();
    };
    while (run().GetPaused()) answer();
    // Made before the level is gained, as its two steps would otherwise shift the count.
    GameEntity& chest = MakeChest();
    gainLevel();
    Step(way - early);
    chest.gettingDestroyed(true);
    for (int i = 0; i < 1000; i++) answer();
    // An empty queue and equal levels show that both were answered, not merely that nothing is
    // open at the moment.
    EXPECT_TRUE(Machine().chests.empty() && cards.lastPlayerLevel == cards.targetLevel) << early;
  }
}

TEST_F(ScreensMeetTest, NobodyPausesWhatStandsStill) {
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  StepSeconds(2.5);
  ASSERT_TRUE((*OfferedSkills::instance)->IsOpen());
  (*InGameUIManager::instance)->Pause();
  EXPECT_FALSE(Popups::Get("popups/pause")->isOpen);
}

TEST_F(ScreensMeetTest, CardsThatComeWithAPauseWaitBehindIt) {
  auto& cards = **OfferedSkills::instance;
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  // Two steps are too few for the cards to open, so the pause comes first. CheckInitial then
  // brings them while the run already stands still.
  Step(2);
  (*InGameUIManager::instance)->Pause();
  cards.CheckInitial();
  ASSERT_TRUE(cards.IsOpen());
  Pilot pilot(Pilot::Manner::Stands);
  // The limit turns a run that stays paused into a failed check below instead of an endless loop.
  for (int i = 0; i < 1000 && run().GetPaused(); i++) {
    pilot.Steer();
    Step();
  }
  EXPECT_FALSE(run().GetPaused());
  EXPECT_EQ(cards.lastPlayerLevel, cards.targetLevel);
}

TEST_F(ScreensMeetTest, AnAdvertThatComesByItselfIsLeft) {
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  StepSeconds(2.5);
  AdvertPopup& advert = *AdvertScreen::Get().page;
  // Opened by hand and marked as an interstitial, one that he hasn't asked for, on top of the open
  // cards.
  advert.format = brennet::Ads::Format::Interstitial;
  advert.Open();
  Pilot pilot(Pilot::Manner::Gathers);
  for (int i = 0; i < 1000 && (advert.isOpen || run().GetPaused()); i++) {
    pilot.Steer();
    Step();
  }
  EXPECT_FALSE(advert.isOpen || run().GetPaused());
}

TEST_F(ScreensMeetTest, AChestTakenWithTheVictoryStaysBelowTheResults) {
  GameEntity& chest = MakeChest();
  chest.gettingDestroyed(true);
  state.SetGameOver(true, false);
  ExpectWayHome();
}

TEST_F(ScreensMeetTest, AChestThatFailsTakesNoResultsAway) {
  GameEntity& unknown = *game.CreateEntity();
  unknown.isSkill(true);
  unknown.AddName("unknown");
  unknown.AddLevel(0);
  // Queues a chest without a chest entity, so that the machine meets the skill with the unknown
  // name just as the game ends.
  Machine().chests.push_back(false);
  state.SetGameOver(true, false);
  ExpectWayHome();
}

TEST_F(ScreensMeetTest, WhoHasPaidGetsUpWhateverFails) {
  Saved<CurrencyData>().gem = 100;
  hero().ReplaceHealth(0);
  StepSeconds(4, 0.05);
  // Together these two lines prepare the failure while he gets up. The price is 30 gems, from 100
  // to 70, and once it is taken he must stand with health above 0.
  game.hasGlove5_3(true);
  game.RemoveOverchargeDuration();
  Tap(Offer(), "gemButton");
  EXPECT_EQ(Saved<CurrencyData>().gem, 70);
  StepSeconds(1);
  EXPECT_TRUE(run().pausedUntilTouch);
  EXPECT_GT(hero().health().value, 0);
}

TEST_F(ScreensMeetTest, WhoFallsAgainAsHeGetsUpHasLost) {
  Saved<CurrencyData>().gem = 100;
  hero().ReplaceHealth(0);
  StepSeconds(4, 0.05);
  Tap(Offer(), "gemButton");
  // No step lies between the payment and the second fall, so the revival is overtaken before a
  // frame has passed.
  hero().ReplaceHealth(0);
  StepSeconds(5, 0.05);
  ExpectWayHome();
}

TEST_F(ScreensMeetTest, NobodyGivesUpUnderAnAdvert) {
  hero().ReplaceHealth(0);
  StepSeconds(4, 0.05);
  // Both places are read before the first touch, because the second finger must hit where the
  // button stood, whatever the first one has changed by then.
  const Vec2 advert = PlaceOf(Offer(), "adButton"), giveUp = PlaceOf(Offer(), "giveUp");
  Press(advert, 1);
  Press(giveUp, 2);
  // The first release asks for the advert, and the second one then lands on the button that would
  // end the run.
  Release(advert, 1);
  Release(giveUp, 2);
  StepSeconds(4, 0.05);
  Tap(*AdvertScreen::Get().page, "take");
  Step(3);
  EXPECT_FALSE(hero().isDead() || state.hasGameOver());
}

// He had asked for it at home, and begins a run before it appears.
TEST_F(ScreensMeetTest, UnderAnAdvertNoRunBegins) {
  AdvertPopup& advert = *AdvertScreen::Get().page;
  Go(SceneEnum::UI);
  // The answer comes 0.2 s late, so the change of scene has already begun when the advert appears.
  brennet::Application::AnswerNext(brennet::Ads::kShow, {.after = 0.2f});
  orvell::OrvellFramework::ShowRewardedVideo("");
  SceneTransitionManager::LoadNewScene(SceneEnum::Game);
  StepSeconds(4);
  ASSERT_TRUE(advert.isOpen && run().IsSeen());
  const float time = state.time().value;
  StepSeconds(4);
  EXPECT_EQ(state.time().value, time);
  Tap(advert, "take");
  StepSeconds(1);
  EXPECT_TRUE(run().pausedUntilTouch);
}

// Before its end a tap only closes the advert.
TEST_F(ScreensMeetTest, ATapBesideAnAdvertTakesWhatIsEarned) {
  hero().ReplaceHealth(0);
  StepSeconds(4, 0.05);
  // The same offer is used twice. After one second the tap earns nothing and he stays dead, and
  // after four seconds the same tap revives him.
  for (const auto& [seconds, isEarned] : {std::pair{1, false}, {4, true}}) {
    Tap(Offer(), "adButton");
    StepSeconds(seconds);
    TestGame::Tap({540, 60});
    StepSeconds(0.5);
    EXPECT_FALSE(AdvertScreen::Get().page->isOpen);
    EXPECT_EQ(hero().isDead(), !isEarned);
  }
}

TEST_F(ScreensMeetTest, ATapBesideWhatHasPausedTheRunGoesOn) {
  hero().isSpeedBlessing(true);
  Step(2);
  const std::function<void()> screens[] = {
      [] { (*InGameUIManager::instance)->Pause(); },
      [] { (*InGameUIManager::instance)->hud->Object().GetInChildren<BuffManager>()->OpenBuffInfo(); },
      [] { Popups::Open("popups/quit"); }};
  for (const auto& open : screens) {
    open();
    StepSeconds(1);
    ASSERT_TRUE(run().GetPaused() && !run().pausedUntilTouch);
    // This tap closes the screen but must not start the run as well. That takes the second tap, on
    // the field.
    TestGame::Tap({540, 60});
    EXPECT_TRUE(run().pausedUntilTouch);
    StepSeconds(0.5);
    TestGame::Tap({540, 600});
    StepSeconds(0.5);
    EXPECT_FALSE(run().GetPaused());
  }
}

TEST_F(ScreensMeetTest, ARunThatWaitsForATouchCanBePaused) {
  RunPause::AwaitHand();
  // The icon has to win over the waiting run: were this tap taken for the awaited touch, the run
  // would go on instead of opening the pause.
  Finger::Tap("pauseIcon");
  StepSeconds(0.5);
  const CustomPopup& pause = *Popups::Get("popups/pause");
  ASSERT_TRUE(pause.isOpen && run().GetPaused() && !run().pausedUntilTouch);
  TestGame::Tap({540, 60});
  StepSeconds(0.5);
  EXPECT_TRUE(!pause.isOpen && run().pausedUntilTouch);
  engine::App::OnFocus().Raise("test", false);  // in a run that stands still already
  EXPECT_FALSE(pause.isOpen);
  TestGame::Tap({540, 600});
  EXPECT_FALSE(run().GetPaused());
}

TEST_F(ScreensMeetTest, TheRunWaitsUntilHeKnowsWhetherToQuit) {
  (*InGameUIManager::instance)->Pause();
  StepSeconds(1);
  const auto& pause = *Popups::Get<PausePopup>("popups/pause");
  const Vec2 quit = PlaceOf(pause, "quit"), goOn = PlaceOf(pause, "continue");
  // The fingers overlap, so "continue" is released when "quit" has already asked its question. The
  // run must stay held until that is answered.
  Press(quit, 1);
  Press(goOn, 2);
  Release(quit, 1);
  Release(goOn, 2);
  StepSeconds(1);
  const auto& question = *Popups::Get<QuitPopup>("popups/quit");
  EXPECT_TRUE(question.isOpen && run().GetPaused() && !run().pausedUntilTouch);
  Tap(question, "no");
  EXPECT_TRUE(run().pausedUntilTouch);
}

}  // namespace
