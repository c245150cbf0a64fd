/*
 * Opens the slot machine with chests and checks what it gives, how taps lead through it and when
 * it has to wait. Begin starts a run with a weapon and two learned skills, TakeChests takes chests
 * in one frame, and SeeAll taps through one showing. A win is given when the machine opens, before
 * the reels show it, so the tests compare Levels and Gold right after the chest. Chests that can't
 * open yet wait in the machine's queue, and at the end of a run they are given without being
 * shown.
 */
#include "base/save/SaveLoadManager.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Services.h"
#include "engine/world/Screen.h"
#include "player/config/RemoteConfigData.h"
#include "player/economy/CurrencyData.h"
#include "player/progress/AdData.h"
#include "run/RunGame.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/screens/ReviveUI.h"
#include "run/state/GameConfigData.h"
#include "run/waves/Waves.h"
#include "ui/Popups.h"

using M = GameMatcher;

namespace {

// The slot machine that a chest opens, answered by taps.
class SlotMachineTest : public RunGame {
 protected:
  void Begin() {
    // The weapon takes part in the wins too: a chest also raises its level.
    Wear(ItemSlot::Weapon, 0, ItemRarity::Common);
    Play();
    Step(2);
    Learn(true);
    Learn(false);
    Step(2);
  }
  void Learn(bool isActive) {  // learns another skill
    for (GameEntity* each : game.GetGroup(M::AllOf({M::Skill}).NoneOf({M::Level})).All()) {
      if (each->isActive() != isActive) continue;
      each->isFirstLevel(!isActive);
      // Returns at once, because the added level takes this skill out of the group that the loop
      // walks through.
      return each->AddLevel(0);
    }
  }
  static SlotMachineUI& machine() { return *(*InGameUIManager::instance)->slotMachineUI; }

  // Makes the chest and remembers it. It is really taken in TakeChests, which marks the remembered
  // ones together, after two steps in which they settle.
  void TakeChest(bool isRich = false) {
    GameEntity& chest = *game.CreateEntity();
    chest.isChest(true);
    chest.isMin2SkillChest(isRich);
    taken.push_back(&chest);
  }
  void TakeChests(int count, bool isRich = false) {  // takes several chests at once
    for (int i = 0; i < count; i++) TakeChest(isRich);
    Step(2);
    for (const auto& chest : taken) chest->gettingDestroyed(true);
    // Forgotten at once, so that the next call doesn't mark old chests again.
    taken.clear();
    Step();
  }
  static void Touch(double seconds) {
    Tap(engine::Screen::Size() * 0.5f);
    StepSeconds(seconds);
  }
  // Needs an open machine. The first tap stops the reels, seven seconds leave time for the
  // celebration, and the second tap closes. Afterwards the effects must be off, also when the next
  // chest has opened meanwhile.
  static void SeeAll() {
    StepSeconds(1);
    Touch(7);
    Touch(0.4);
    EXPECT_FALSE(machine().particle->IsActive() || machine().confetti->IsActive()) << "that of the last chest";
  }
  int Levels() {
    int sum = 0;
    for (const GameEntity* each : game.GetGroup(M::Level.AnyOf({M::Skill, M::InitialSkill})).All()) {
      // Levels count from 0, so one is added for each skill: values 0, 0 and 3 give 1 + 1 + 4 = 6.
      // Learning a new skill thus raises the sum by 1, just as a higher level does.
      sum += each->level().value + 1;
    }
    return sum;
  }
  int Gold() { return state.goldCollected().value; }
  static int GoldOfAChest() { return static_cast<int>(SaveLoadManager::remoteConfigData().gameplayChestGoldEarnings); }

 private:
  std::vector<ecs::EntityRef<GameEntity>> taken;
};

// The machine is a single button as large as the screen.
TEST_F(SlotMachineTest, WhileOneThumbSteersOnTheOtherTaps) {
  Begin();
  TakeChests(1);
  StepSeconds(1);
  const engine::Vec2 place = engine::Screen::Size() * 0.5f, aside = place + engine::Vec2(80, 0);
  for (int i = 0; i < 2; i++) {  // it spins, then it closes
    EXPECT_TRUE(machine().IsOpen());
    // Finger 1 moves but stays on the button while finger 2 presses, and is lifted first. The tap
    // of finger 2 has to count all the same.
    Press(place, 1);
    Move(aside, 1);
    Press(place, 2);
    Release(aside, 1);
    Release(place, 2);
    StepSeconds(7);
  }
  EXPECT_FALSE(machine().IsOpen());
}

TEST_F(SlotMachineTest, GivesBeforeItShowsAndThenLetsTheRunGoOn) {
  Begin();
  const int before = Levels();
  TakeChests(1);
  EXPECT_TRUE(machine().IsOpen() && run().GetPaused());
  const int won = Levels() - before;
  EXPECT_TRUE(won >= 2 && won <= 4) << won;
  // A win of four levels is the one without gold. With two or three levels the gold of the chest
  // is paid once.
  EXPECT_EQ(Gold(), won == 4 ? 0 : GoldOfAChest());
  Touch(0.1);  // too early: the machine goes on
  StepSeconds(3);
  EXPECT_FALSE(machine().particle->IsActive());
  SeeAll();
  EXPECT_FALSE(machine().IsOpen());
  EXPECT_TRUE(run().pausedUntilTouch);
  Touch(0.1);
  EXPECT_FALSE(run().GetPaused());
  EXPECT_EQ(Levels(), before + won);
}

// A tap skips the reels, but not their result.
TEST_F(SlotMachineTest, AThumbThatTapsOnSeesWhatItHasWon) {
  Begin();
  TakeChests(1);
  const engine::Group& ask = *machine().Object().FindDescendant("continueGroup")->Get<engine::Group>();
  double seen = 0;
  for (int i = 0; i < 100 && machine().IsOpen(); i++) {
    Touch(0.16);
    // Counts touches that find the request to continue fully visible. Each adds 0.2, so five of
    // them are needed to reach 1.
    if (ask.Object().IsActiveInTree() && ask.alpha == 1) seen += 0.2;
  }
  EXPECT_FALSE(machine().IsOpen());
  EXPECT_GE(seen, 1);
}

TEST_F(SlotMachineTest, ATouchLetsTheReelsLandAtOnce) {
  Begin();
  TakeChests(1);
  StepSeconds(1);
  // The touch lands the reels, but the particles come later: they are still off after 1.3 s and on
  // after the next touch.
  Touch(1.3);
  EXPECT_FALSE(machine().particle->IsActive());
  Touch(0.4);
  EXPECT_TRUE(machine().particle->IsActive());
  Touch(3);  // this touch comes while the cards move
  EXPECT_TRUE(machine().IsOpen());
  Touch(0.4);
  EXPECT_FALSE(machine().IsOpen());
}

TEST_F(SlotMachineTest, ARichOneIsCelebrated) {
  Begin();
  auto& settings = orvell::OrvellFramework::Settings();
  settings.mediumChestChance = 0;
  for (const bool isRich : {false, true}) {
    // With no medium chests, a small chance of 100 or 0 leaves just the small or just the big
    // prize. It is set before the chest is taken, since the win is drawn then.
    settings.smallChestChance = isRich ? 0 : 100;
    TakeChests(1);
    StepSeconds(1);
    Touch(1.3);
    Touch(0.4);
    EXPECT_TRUE(machine().particle->IsActive());
    EXPECT_EQ(machine().confetti->IsActive(), isRich);
    Touch(3);
    Touch(0.4);
    ASSERT_FALSE(machine().IsOpen());
    // Lets the run go on, so that the next chest is taken in a running game.
    Touch(0.1);
  }
}

// Only buttons that can't be used are grey, and the whole machine lies on its button.
TEST_F(SlotMachineTest, KeepsItsColoursWhileNobodyMayTouchIt) {
  Begin();
  TakeChests(1);
  EXPECT_TRUE(machine().button->IsUsable());
  StepSeconds(1);
  Touch(0.5);
  EXPECT_TRUE(machine().button->IsUsable());
  StepSeconds(5);
  EXPECT_TRUE(machine().button->IsUsable());
}

TEST_F(SlotMachineTest, ChestsThatComeTogetherOpenInTurn) {
  Begin();
  const int before = Levels();
  TakeChests(2, true);
  // The first chest has left the queue by opening, so one of two remains.
  EXPECT_EQ(machine().chests.size(), 1u);
  const int first = Levels() - before;
  EXPECT_GE(first, 3);  // two levels at least, and that of the weapon
  SeeAll();
  // The second chest opens directly after the first, without asking for a touch of the field in
  // between.
  EXPECT_TRUE(machine().IsOpen() && run().GetPaused() && !run().pausedUntilTouch);
  // The second win arrives as its own showing begins, not together with the first.
  EXPECT_GE(Levels() - before - first, 3);
  SeeAll();
  EXPECT_FALSE(machine().IsOpen());
  Touch(0.1);
  EXPECT_FALSE(run().GetPaused());
}

TEST_F(SlotMachineTest, WhoHasEverythingGetsGoldOnce) {
  Begin();
  const GameConfigData& skills = *Contexts::sharedInstance().config.gameConfig().value;
  for (GameEntity* each : game.GetGroup(M::Name.AnyOf({M::Skill, M::InitialSkill})).Copy()) {
    // Levels count from 0, so the highest value is one below maxLevel.
    each->ReplaceLevel(skills.GetLearned(each->name().value).maxLevel - 1);
  }
  Step(3);
  const int before = Levels();
  TakeChests(1, true);
  EXPECT_EQ(Levels(), before);
  EXPECT_EQ(Gold(), GoldOfAChest());
  StepSeconds(1);
  Touch(7);
  std::vector<std::string> cards;
  for (const Slot* each : machine().slots) {
    if (each->skillUi->Object().IsActiveInTree()) cards.push_back(each->skillUi->goldText->Shown());
  }
  // Two rich reels without a skill to give could each show gold. One card with the sum of one
  // chest is expected.
  EXPECT_EQ(cards, std::vector{"+" + std::to_string(GoldOfAChest()) + " Gold"});
  Touch(0.4);
  EXPECT_FALSE(machine().IsOpen());
}

// A skill two levels below its top can come twice, but never rises above it.
TEST_F(SlotMachineTest, NoSkillRisesAboveItsTop) {
  Begin();
  // The highest value is 5, so two levels are left for each skill. Twelve rich chests offer far
  // more than that.
  for (GameEntity* each : game.GetGroup(M::AllOf({M::Skill, M::Level})).Copy()) each->ReplaceLevel(3);
  Step(2);
  for (int i = 0; i < 12; i++) {
    TakeChests(1, true);
    SeeAll();
    Touch(0.1);
  }
  for (const GameEntity* each : game.GetGroup(M::AllOf({M::Skill, M::Level})).All()) EXPECT_EQ(each->level().value, 5);
}

TEST_F(SlotMachineTest, WaitsForTheCardsOfALevelAndComesBackWithTheRun) {
  Begin();
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  StepSeconds(2.5);
  ASSERT_TRUE((*OfferedSkills::instance)->IsOpen());
  TakeChests(1);
  TakeChests(1, true);
  TakeChests(1);
  EXPECT_FALSE(machine().IsOpen());
  CloseAndStartAgain();
  Play();
  Step(3);
  // Each entry tells whether the chest is a rich one. The kinds and their order have to come back
  // from the save.
  EXPECT_EQ(machine().chests, (std::deque<bool>{false, true, false}));
  ASSERT_TRUE((*OfferedSkills::instance)->IsOpen());
  EXPECT_FALSE(machine().IsOpen());
  // The cards need this time before they take a tap. They are answered first, and then the three
  // chests open one after another.
  StepSeconds(1.5);
  Tap(engine::Vec2((*OfferedSkills::instance)->offeredSkillUis[0]->contentGroup->Object().Position()));
  StepSeconds(1);
  for (int i = 0; i < 3; i++) {
    EXPECT_TRUE(machine().IsOpen());
    SeeAll();
  }
  EXPECT_TRUE(run().pausedUntilTouch);
}

// He closes the advert with a touch that isn't meant for the run.
TEST_F(SlotMachineTest, AnAdvertComesBeforeTheRunWaitsForATouch) {
  struct Adverts final : AdPresenter {
    bool ShowRewarded(RewardedType, std::function<void()>, std::function<void()>) override { return false; }
    void ShowAttemptToast(int) override {}
    // Shows nothing, but notes whether the run was still held by a screen when the advert was due.
    void ShowInterstitial(const std::string&) override { isRunHeld = run().GetPaused() && !run().pausedUntilTouch; }
    // Stays empty if no advert is asked for, so the check below fails in that case too.
    std::optional<bool> isRunHeld;
  };
  Begin();
  ServerTimeController::SetServerTime(engine::DateTime::UtcNow());
  const auto adverts = std::make_shared<Adverts>();
  engine::Services::Set<AdPresenter>(adverts);
  // Makes the advert for this kind of chest due before the chest is taken.
  Saved<AdData>().GetInterstitialData(InterstitialType::LuckyChest).Initialize(InterstitialType::LuckyChest, true, 0);
  TakeChests(1);
  SeeAll();
  EXPECT_EQ(adverts->isRunHeld, true);
  EXPECT_TRUE(run().pausedUntilTouch);
}

TEST_F(SlotMachineTest, WaitsForHimWhoFellMeanwhile) {
  Begin();
  // He falls before the chest is taken, so the machine has to wait for the answer to the revive
  // offer.
  hero().ReplaceHealth(0);
  TakeChests(1);
  StepSeconds(4);
  ASSERT_TRUE(state.hasRevive());
  Saved<CurrencyData>().gem = 100;
  Popups::Get<ReviveUI>("popups/revive")->OnClickGem();
  StepSeconds(0.5);
  EXPECT_TRUE(machine().IsOpen());
  SeeAll();
  EXPECT_TRUE(run().pausedUntilTouch);
}

TEST_F(SlotMachineTest, TheNextChestWaitsForHimWhoFellAsTheFirstOneOpened) {
  Begin();
  TakeChests(2);
  // The first chest is open already and may be finished. The second one must leave the screen to
  // the revive offer, which could otherwise not appear.
  hero().ReplaceHealth(0);
  SeeAll();
  StepSeconds(4);
  EXPECT_TRUE(state.hasRevive());
}

TEST_F(SlotMachineTest, ChestsAtTheEndOfARunDontRaiseASkillAboveItsTop) {
  Begin();
  // One level is left below the highest value of 5, while three rich chests bring more. The
  // surplus must not push a skill to 6.
  for (GameEntity* each : game.GetGroup(M::Level.AnyOf({M::Skill, M::InitialSkill})).Copy()) each->ReplaceLevel(4);
  Step(2);
  TakeChests(3, true);
  state.SetGameOver(true, false);
  Step(3);
  for (const GameEntity* each : game.GetGroup(M::Level.AnyOf({M::Skill, M::InitialSkill})).All()) {
    EXPECT_EQ(each->level().value, 5) << each->name().value;
  }
}

TEST_F(SlotMachineTest, WhatWaitsAtTheEndOfARunIsGivenUnseen) {
  Begin();
  const int before = Levels();
  TakeChests(2, true);
  state.SetGameOver(true, false);
  Step(3);
  EXPECT_FALSE(machine().IsOpen());
  EXPECT_TRUE(machine().chests.empty());
  // Two rich chests bring at least three levels each, hence 6.
  EXPECT_GE(Levels() - before, 6);
  StepSeconds(3);
  EXPECT_FALSE(machine().IsOpen());
}

TEST_F(SlotMachineTest, AChestTakenAfterTheLastBossPaysItsGoldAndLetsTheVictoryCome) {
  Begin();
  orvell::OrvellFramework::Settings().smallChestChance = 100;  // so that two reels show gold
  // Puts the run into its last wave with the boss just killed, and then lets the waves go on, so
  // that the victory is on its way as the chests are taken.
  state.ReplaceWave(state.stageData().value->stageWaveData.Count() - 1);
  Step(2);
  state.ReplaceBossKillTime(state.time().value);
  Waves::areHeld = false;
  TakeChests(2);
  EXPECT_FALSE(machine().IsOpen() || run().GetPaused());
  // Each chest pays once, although two of its reels show gold.
  EXPECT_EQ(Gold(), 2 * GoldOfAChest());
  StepSeconds(4.2);
  EXPECT_TRUE(state.hasGameOver());
}

// He dies of what had hit him as the first of them opened. The other one then opens no more, and must not hold the run.
TEST_F(SlotMachineTest, TheLastBossMayFallWhileChestsAreShown) {
  Begin();
  Disarm();
  GameEntity& boss = SendLastBoss();
  TakeChests(2);
  ASSERT_TRUE(machine().IsOpen());
  // The boss falls while the first chest is shown. The second is still queued then, and a queue
  // that stayed filled would hold back the victory.
  boss.ReplaceHealth(0);
  SeeAll();
  EXPECT_FALSE(machine().IsOpen());
  EXPECT_TRUE(machine().chests.empty());
  StepSeconds(5);
  EXPECT_TRUE(state.hasGameOver());
}

// The machine waits for the cards of a level, and what it waits with is given away meanwhile.
TEST_F(SlotMachineTest, AChestThatWaitsForCardsAsTheLastBossFallsHoldsUpNothing) {
  Begin();
  state.ReplaceWave(state.stageData().value->stageWaveData.Count() - 1);
  Step(2);
  hero().ReplaceXpAmount(hero().xpAmount().value + 100);
  StepSeconds(2.5);
  ASSERT_TRUE((*OfferedSkills::instance)->IsOpen());
  TakeChests(1);
  // The first chest was queued behind the cards before the boss fell, and the second comes after
  // it. Both have to leave the queue, while the cards keep the run paused.
  state.ReplaceBossKillTime(state.time().value);
  Waves::areHeld = false;
  TakeChests(1);
  EXPECT_TRUE(machine().chests.empty());
  EXPECT_TRUE(run().GetPaused());
  Tap(engine::Vec2((*OfferedSkills::instance)->offeredSkillUis[0]->contentGroup->Object().Position()));
  StepSeconds(1.5);
  EXPECT_FALSE(machine().IsOpen());
  // The touch lets the run go on after the cards, and within five seconds the victory has to come.
  Touch(5);
  EXPECT_TRUE(state.hasGameOver());
}

}  // namespace
