/*
 * Plays the battle pass through simulated seasons and checks progress, claims, skips, payments,
 * the bank and the reward tables. The fixture first gives the player enough runs and a stage, then
 * starts the game in the middle of season 1, so a test begins with one open tier. Tests move time
 * in two ways: BeginAgain saves, restarts and delivers the calendar of the new date, while
 * ComeHome moves the server time of a running game and lets the pass look at its events. Kills go
 * through CustomEventTracker with the task of the current season, and State sums up the result in
 * one line of text. Saved data is shared by these steps, so their order matters.
 */
#include <map>

#include "Allocations.h"
#include "base/settings/FrameworkServices.h"
#include "engine/core/Random.h"
#include "engine/data/ToJson.h"
#include "partners/brennet/EventRhythm.h"
#include "player/PlayerTest.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/MetaConverter.h"
#include "player/events/Fair.h"
#include "player/items/GearsData.h"
#include "player/items/ItemKinds.h"
#include "player/progress/BattlePassData.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TrackingEventData.h"

using brennet::EventRhythm;
using engine::DateTime;
using SeasonEvent = orvell::CalendarData::EventData;

namespace {

// Tier indices given to TryClaim and GetReward run from 0 to 29, while GetCurrentStep(true) counts
// open tiers, from 1 to 30.
constexpr int kTiers = 30;

// A player who has come to the pass, and the seasons that ship with the game.
class BattlePassDataTest : public PlayerTest {
 protected:
  // Runs and stage are set before the game begins, because the pass looks at them when it starts:
  // with 5 runs instead of 60 it stays uninitialized.
  BattlePassDataTest() {
    Play(60);
    ComeTo(3);
    Begin(MiddleOf(1));
  }
  static void Play(int runs) {
    Saved<TrackingEventData>().stageAttempts = {runs};
    Saved<TrackingEventData>().SetDirty();
  }
  // Takes the stage as players count it and stores the one before it as unlocked last: ComeTo(3)
  // writes 2.
  static void ComeTo(int stage) {
    Saved<StageProgressData>().lastUnlockedStage = stage - 1;
    Saved<StageProgressData>().SetDirty();
  }

  // Seasons count from 1.
  static SeasonEvent SeasonOf(int number) {
    // Occurrence counts from 0, so season 1 is occurrence 0. The result is dereferenced unchecked,
    // so the number must be one for which the rhythm has an occurrence.
    const auto rhythm = engine::Assets::Load<EventRhythm>("services/events/battle-pass");
    return *rhythm->Occurrence("battle-pass", number - 1);
  }
  static DateTime StartOf(int number) { return DateTime::FromUnixSeconds(SeasonOf(number).startDateSec); }
  static DateTime MiddleOf(int number) { return StartOf(number).AddDays(14); }
  static BattlePassData& Pass() { return Saved<BattlePassData>(); }
  static float Gems() { return Saved<CurrencyData>().gem; }

  // The game starts at that time, with the publisher's calendar of then.
  static void Begin(DateTime now) {
    const auto calendar = EventRhythm::CalendarAt(now);
    BeginWith(now, R"({"events":)" + engine::ToJson(calendar).ToText() + "}");
  }
  // Clock, server time and calendar text are in place before FairCalendar begins. Tests with a
  // broken calendar call this directly, the others come through Begin.
  static void BeginWith(DateTime now, const std::string& calendar) {
    now.kind = engine::DateKind::Utc;
    ServerTimeController::SetClock(now);
    ServerTimeController::SetServerTime(now);
    FairCalendar::KeepText(calendar);
    FairCalendar::Begin();
    Step(3);
  }
  // Saving comes first, so that the restart finds what the player has done. Tests that change
  // stored data or listeners do it between Quit and the next Begin.
  void Quit() {
    engine::Preferences::Save();
    StartAgain();
  }
  void BeginAgain(DateTime now) {
    Quit();
    Begin(now);
  }
  // The player comes home at that time, with the game open since long ago.
  static void ComeHome(DateTime now) {
    // The calendar stays the one given at the last Begin, so a season reached this way must
    // already be in it.
    ServerTimeController::SetServerTime(now);
    Pass().HandleEventInfos();
  }

  // Reads the quest of the running season, so the pass must be initialized before Task, Defeat or
  // OpenTiers is used.
  static CustomEventType Task() { return Pass()._questData->GetCustomEventType(); }
  static void Defeat(int count = 1) { CustomEventTracker::GainProgress(Task(), count); }
  static void OpenTiers(int count) {
    // Gains just what is missing, so nothing spills into the next tier: with a target of 50 and a
    // progress of 20 it adds 30. Both numbers are read again in each round, as targets differ
    // between tiers.
    for (int i = 0; i < count; i++) Defeat(Pass().GetCurrentTarget() - Pass().GetCurrentProgress());
  }
  // The first tier is open from the start, so 29 more make 30.
  static void OpenAll() { OpenTiers(kTiers - 1); }
  static std::string Said(const ItemList& items) { return engine::ToJson(items).ToText(); }
  // How many pieces of that gear, or blueprints for it, the player has; of other items none are counted.
  static int Owned(const Item& item) {
    // Blueprints are an amount per slot, gear is a list of single pieces. Equipped pieces are not
    // counted, so a test should compare two counts and not rely on the total.
    const auto& gear = Saved<GearsData>();
    if (item.type == ItemType::Material) return gear.blueprints[static_cast<size_t>(item.slot)]->GetAmount();
    const auto isIt = [&item](const GearPtr& each) { return each->IsExactlySame(item); };
    return static_cast<int>(std::ranges::count_if(gear.unequippedGears, isIt));
  }
  static std::string State() {
    auto& pass = Pass();
    return fmt::format("season {}, {} open, {} to take{}, bank {}", pass.GetSeasonNumber(), pass.GetCurrentStep(true),
                       pass.GetClaimableRewardCount(), pass.IsPremium() ? ", Magic Pass" : "", pass.GetBankTotalGem());
  }
};

TEST_F(BattlePassDataTest, ASeasonBeginsWithATierThatIsOpen) {
  EXPECT_TRUE(Pass().IsInitialized());
  EXPECT_EQ(State(), "season 1, 1 open, 1 to take, bank 0");
  EXPECT_FALSE(Pass().HasStepsToAnimate());
  EXPECT_EQ(Pass().GetId(), "BattlePass/frozen-crown");
  // Index 1 is the second tier. The flag chooses the track: false is the free one, true the one of
  // the Magic Pass.
  EXPECT_FALSE(Pass().TryClaim(1, false)) << "it is locked";
  EXPECT_FALSE(Pass().TryClaim(0, true)) << "it belongs to the Magic Pass";
  EXPECT_TRUE(Pass().TryClaim(0, false));
  EXPECT_FALSE(Pass().TryClaim(0, false)) << "once is enough";
}

// Collects the texts of two kinds of events in the order in which they arrive and ignores the
// others, so a test can compare the whole story with one string. A player_state event must carry
// bp_state, as the result of Find is dereferenced unchecked.
struct Ears final : EventReceiver {
  std::string told;
  void TrackEvent(const std::string& name, const engine::Json& parameters) override {
    if (name == "battle_pass_action") told += parameters.ToText() + "\n";
    if (name == "player_state") told += parameters.Find("bp_state")->AsText() + "\n";
  }
};

// The first tier opens by itself, and isn't told. Skips name the tier that was skipped.
TEST_F(BattlePassDataTest, AnalyticsHearOfEachTier) {
  Quit();
  const auto ears = std::make_shared<Ears>();
  // The listener is there before the game starts again, so an event for the tier that opens by
  // itself would show up in the text and fail the comparison.
  engine::Services::Set<EventReceiver>(ears);
  Begin(MiddleOf(1));
  OpenTiers(2);
  Saved<CurrencyData>().gem = 1000;
  Pass().TrySkipStep();
  Pass().TryClaim(0, false);
  Defeat(1);
  TrackingEventData::SendPlayerStateEvent();
  // The skip happened with three tiers open. Now there are four, so the price of that skip is
  // asked for by its number.
  const std::string skipped = std::to_string(Pass().GetStepCost(3));
  // One kill in whole percent, rounded down: with a target of 40 it is 100 / 40 = 2, and with a
  // target above 100 it is 0.
  const std::string percent = std::to_string(100 / Pass().GetCurrentTarget());
  EXPECT_EQ(ears->told,
            R"({"bp_action":"Complete","bp_path_type":"free","bp_tier":2,"bp_gem_amount":0,"bp_is_bank":false})"
            "\n"
            R"({"bp_action":"Complete","bp_path_type":"free","bp_tier":3,"bp_gem_amount":0,"bp_is_bank":false})"
            "\n"
            R"({"bp_action":"Skip","bp_path_type":"free","bp_tier":3,"bp_gem_amount":)" +
                skipped + R"(,"bp_is_bank":false})" + "\n" +
                R"({"bp_action":"Claim","bp_path_type":"free","bp_tier":1,"bp_gem_amount":0,"bp_is_bank":false})" +
                "\n1|4|" + percent + "%|0%\n");
}

// Thousands fall in each battle.
TEST_F(BattlePassDataTest, AKillCostsNothing) {
  BeginAgain(MiddleOf(2));
  // One kill before counting, so that whatever is set up once on the first kill doesn't fall into
  // the measured thousand.
  Defeat(1);
  const long before = Allocations();
  for (int i = 0; i < 1000; i++) Defeat(1);
  EXPECT_EQ(Allocations(), before);
}

TEST_F(BattlePassDataTest, WhoHasNotComeToItHasNoneUntilThen) {
  Play(5);
  BeginAgain(MiddleOf(2));
  EXPECT_FALSE(Pass().IsInitialized());
  ComeHome(MiddleOf(3));
  // Five runs were too few at the restart. From here on the date stays the same and just the
  // number of runs changes, so it is the runs that bring the pass.
  Play(60);
  ComeHome(MiddleOf(3));
  EXPECT_EQ(State(), "season 3, 1 open, 1 to take, bank 0");
}

// The first battle that reaches a boss: some hordes, an elite, him. Or the hero falls to him at once.
TEST_F(BattlePassDataTest, TheFirstBattleOpensATierWhateverTheTask) {
  std::map<CustomEventType, int> tasks;
  for (int season = 1; season <= 6; season++) {
    // Seasons 1 to 3 play the lost battle, with 100 kills and a boss who is reached. Seasons 4 to
    // 6 play the won one, with 2500 kills and a boss who falls.
    const bool isWon = season > 3;
    BeginAgain(MiddleOf(season));
    // From the second round on, the season before has progress and would stay until its end is
    // claimed. Without this the kills would not belong to the new season.
    Pass().ClaimEndRewards();
    tasks[Task()]++;
    for (int i = 0; i < (isWon ? 2500 : 100); i++) CustomEventTracker::GainProgress(CustomEventType::DefeatXEnemies, 1);
    if (isWon) CustomEventTracker::GainProgress(CustomEventType::DefeatXBosses, 1);
    CustomEventTracker::GainProgress(CustomEventType::ReachBossXTimes, 1);
    // Exactly 2 is a bound on both sides: the short battle has to open a tier, and the long one
    // must not open two.
    EXPECT_EQ(Pass().GetCurrentStep(true), 2) << season;
  }
  EXPECT_EQ(tasks.size(), 3);
}

// On the eighth stage battles bring twice as many enemies as on the seventh. Only the tiers to come ask for more.
TEST_F(BattlePassDataTest, TheNextTierFollowsTheStage) {
  const DateTime time = MiddleOf(2);
  ComeTo(7);
  BeginAgain(time);
  Pass().ClaimEndRewards();
  OpenTiers(5);
  // Half is rounded down and the rest is played later as before - done: a target of 81 gives 40
  // now and 41 then.
  const int before = Pass().GetCurrentTarget(), done = before / 2;
  Defeat(done);
  ComeTo(8);
  ComeHome(time);
  // The restart at the end of the first round prepares the second, so the same three numbers are
  // checked in the running game and after loading.
  for (const char* when : {"at once", "after a restart"}) {
    EXPECT_EQ(Pass().GetCurrentStep(true), 6) << when;
    EXPECT_EQ(Pass().GetCurrentTarget(), before) << when;
    EXPECT_EQ(Pass().GetCurrentProgress(), done) << when;
    BeginAgain(time);
  }
  Defeat(before - done);
  // The kills above filled the sixth tier exactly, so this one is the first for the next tier and
  // its progress must read 1.
  Defeat(1);
  for (const char* when : {"at once", "after a restart"}) {
    EXPECT_EQ(Pass().GetCurrentStep(true), 7) << when;
    EXPECT_GT(Pass().GetCurrentTarget(), 2 * before) << when;
    EXPECT_EQ(Pass().GetCurrentProgress(), 1) << when;
    BeginAgain(time);
  }
  OpenAll();
  // The stage goes up, down and far up. A finished pass must stay finished, even though targets
  // depend on the stage.
  for (const int stage : {9, 8, 30}) {
    ComeTo(stage);
    ComeHome(time);
    EXPECT_TRUE(Pass().IsFinished()) << stage;
  }
}

TEST_F(BattlePassDataTest, TheBankFillsAfterTheLastTierAndIsPaidAtTheEnd) {
  Pass().AddPaidPass();
  // Leaves 29 tiers open. The last one is reached kill by kill in the loop below, so no surplus
  // can flow into the bank unnoticed.
  OpenTiers(kTiers - 2);
  while (!Pass().IsFinished()) Defeat();
  EXPECT_EQ(Pass().GetCurrentStep(true), kTiers);
  EXPECT_EQ(Pass().GetCurrentStep(false), kTiers - 1);
  EXPECT_EQ(Pass().GetBankCurrentProgress(), 0) << "the last kill belongs to the pass";
  const int value = SeasonOf(1).config.Find("bankStepGemValue")->AsWhole();
  const int steps = Pass()._bankQuestData->GetStepCount();
  // The total grows by whole steps: after i full steps it is i * value, and kills within a step
  // add nothing yet.
  for (int i = 0; i < steps; i++) {
    EXPECT_EQ(Pass().GetBankTotalGem(), i * value);
    Defeat(Pass().GetBankCurrentTarget());
  }
  EXPECT_TRUE(Pass().IsBankFinished());
  // The bank is full, so these kills must not raise the total.
  Defeat(1000);
  EXPECT_EQ(Pass().GetBankTotalGem(), steps * value);
  // Empties both tracks first, so that the bank's gems are the one item left to pay when the
  // season ends.
  for (int i = 0; i < kTiers; i++) Pass().TryClaim(i, false), Pass().TryClaim(i, true);
  EXPECT_FALSE(Pass().ClaimEndRewards()) << "the season still runs";
  const float before = Gems();
  ServerTimeController::SetServerTime(StartOf(2).AddSeconds(1));
  EXPECT_EQ(Pass().ClaimEndRewards().Count(), 1);
  EXPECT_EQ(Gems(), before + static_cast<float>(steps * value));
  EXPECT_EQ(State(), "season 2, 1 open, 1 to take, bank 0");
  EXPECT_FALSE(Saved<CurrencyData>().hasPremiumMaxEnergy);
}

TEST_F(BattlePassDataTest, ATierIsSkippedForItsPriceWhileTheSeasonRuns) {
  auto& wallet = Saved<CurrencyData>();
  const int price = Pass().GetStepCost();
  // One gem too few must be refused and the exact price must do, leaving 0.
  wallet.gem = static_cast<float>(price - 1);
  EXPECT_FALSE(Pass().TrySkipStep());
  wallet.gem++;
  EXPECT_TRUE(Pass().TrySkipStep());
  EXPECT_EQ(Gems(), 0);
  EXPECT_EQ(Pass().GetCurrentStep(true), 2);
  wallet.gem = 100'000;
  while (Pass().TrySkipStep()) {
  }
  EXPECT_EQ(Pass().GetCurrentStep(true), kTiers);
  const float left = Gems();
  EXPECT_FALSE(Pass().TrySkipStep()) << "there is nothing left to open";
  BeginAgain(MiddleOf(2));
  // Moves the time without telling the pass, so it still holds a season that has run out and has
  // to notice this by itself when asked to skip.
  ServerTimeController::SetServerTime(MiddleOf(3));
  EXPECT_FALSE(Pass().TrySkipStep()) << "the season is over";
  EXPECT_EQ(Gems(), left);
}

// All pairs of tracks, on early and late stages; half of it is claimed after a restart.
TEST_F(BattlePassDataTest, WhatATileShowsIsWhatComes) {
  for (const int stage : {3, 12, 25}) {
    for (int season = 1; season <= 5; season++) {
      ComeTo(stage);
      // Gives each combination a season of its own, and later ones in later rounds: stage 3 takes
      // 16 to 20, stage 12 takes 61 to 65, stage 25 takes 126 to 130.
      const DateTime time = MiddleOf(season + 5 * stage);
      BeginAgain(time);
      if (Pass().IsEventFinished()) Pass().ClaimEndRewards();
      OpenAll();
      Pass().AddPaidPass();
      std::map<std::pair<int, bool>, std::string> shown;
      // One counter walks through both tracks: i / 2 is the tier and i % 2 the track, so 7 means
      // tier index 3 of the Magic Pass.
      for (int i = 0; i < 2 * kTiers; i++)
        shown[{i / 2, i % 2}] = Said(Pass().GetReward(i / 2, i % 2).GetItemsToGain());
      // Steps by two from its start, so claim(0) takes the free track and claim(1), after the
      // restart, the Magic Pass. What comes must match the texts noted before the first claim.
      const auto claim = [&](int from) {
        for (int i = from; i < 2 * kTiers; i += 2) {
          // Rewards must not depend on the shared random numbers, or a draw elsewhere would change
          // what a tile has promised.
          engine::Random::Range(0, 7);  // the game draws meanwhile
          const ItemPtr tile = Pass().GetReward(i / 2, i % 2).GetItemsToShow()[0];
          const int before = Owned(*tile);
          // The second argument has parentheses of its own, because the macro would otherwise
          // split it at the comma within the braces.
          ASSERT_EQ(Said(Pass().TryClaim(i / 2, i % 2)), (shown[{i / 2, i % 2}])) << season << ", tier " << i / 2;
          if (tile->type != ItemType::Gear && tile->type != ItemType::Material) continue;
          EXPECT_EQ(Owned(*tile), before + tile->GetAmount()) << tile->GetName();
        }
      };
      claim(0);
      BeginAgain(time);
      claim(1);
      EXPECT_EQ(Pass().GetClaimableRewardCount(), 0);
    }
  }
}

TEST_F(BattlePassDataTest, TwelveSeasonsFollowEachOther) {
  std::string look, rewards, task;
  for (int season = 1; season <= 12; season++) {
    ComeHome(MiddleOf(season));
    if (season > 1) Pass().ClaimEndRewards();
    EXPECT_EQ(State(), fmt::format("season {}, 1 open, 1 to take, bank 0", season));
    // std::exchange stores the new value and hands back the one of the season before, so these
    // lines compare neighbours without another variable.
    EXPECT_NE(std::exchange(look, Pass().GetId()), Pass().GetId());
    EXPECT_NE(std::exchange(task, engine::EnumName(Task())), engine::EnumName(Task()));
    const std::string tier = Said(Pass().GetReward(9, true).items) + Said(Pass().GetReward(10, true).items);
    EXPECT_NE(std::exchange(rewards, tier), tier);
    // A season that was seen and has progress gets an end, which gives the next round something to
    // claim before it can go on.
    Pass().StartPopupShown();
    OpenTiers(1);
    // The calendar given in season 3, for example, has to last for seasons 4 and 5, which are
    // reached by ComeHome.
    if (season % 2 == 1) Begin(MiddleOf(season));  // the publisher's calendar knows the next two
  }
}

// Who was away for three months, or never looked, hears of no end that isn't his.
TEST_F(BattlePassDataTest, OneEndAndOneBeginning) {
  Pass().StartPopupShown();
  OpenTiers(3);
  BeginAgain(MiddleOf(4));
  EXPECT_TRUE(Pass().IsEventFinished());
  EXPECT_EQ(Pass().GetSeasonNumber(), 1);
  // Four tiers were open, the first and three more, and none was claimed. Without the Magic Pass
  // they bring one free item each.
  EXPECT_EQ(Pass().ClaimEndRewards().Count(), 4);
  EXPECT_EQ(State(), "season 4, 1 open, 1 to take, bank 0");
  EXPECT_FALSE(Pass().ClaimEndRewards()) << "a thumb taps on";
  // Season 4 began, but its popup was not shown and no tier was opened in it, so it gives way to
  // season 8 without an end.
  BeginAgain(MiddleOf(8));
  EXPECT_EQ(State(), "season 8, 1 open, 1 to take, bank 0") << "he never saw the fourth";
}

TEST_F(BattlePassDataTest, WhatWasPaidForStaysWhateverHappens) {
  Pass().StartPopupShown();
  Pass().AddPaidPass();
  OpenTiers(4);
  Pass().TryClaim(0, true);
  // Five open tiers on two tracks make ten rewards, and one is claimed, so the text speaks of 9 to
  // take.
  const std::string before = State();
  const DateTime time = MiddleOf(1);
  // An empty object, broken JSON, no text and events without a list: none of them may end or
  // change the season that the player already has.
  for (const char* calendar : {"{}", "{ broken", "", R"({"events":{"calendarId":"events"}})"}) {
    Quit();
    BeginWith(time, calendar);
    EXPECT_EQ(State(), before) << calendar;
    EXPECT_FALSE(Pass().IsEventFinished());
  }
  // An update in the middle of the season has other rewards.
  auto changed = EventRhythm::CalendarAt(time);
  const std::string reward = Said(Pass().GetReward(7, false).items);
  for (SeasonEvent& each : changed.events) {
    // Season 1 gets the rewards of season 3 in the calendar, yet the pass must keep those with
    // which it began.
    if (each.name == "battle-pass") each.config = SeasonOf(3).config;
  }
  Quit();
  BeginWith(time, R"({"events":)" + engine::ToJson(changed).ToText() + "}");
  EXPECT_EQ(State(), before);
  EXPECT_EQ(Said(Pass().GetReward(7, false).items), reward);
  // The clock is ahead for an evening, on which he plays and pays.
  BeginAgain(MiddleOf(2));
  // Pays the nine rewards that were left of season 1, which is why nothing is left to take when
  // the clock goes back.
  Pass().ClaimEndRewards();
  Pass().StartPopupShown();
  Pass().AddPaidPass();
  OpenTiers(2);
  BeginAgain(time);
  EXPECT_EQ(State(), "season 1, 5 open, 0 to take, Magic Pass, bank 0") << "nothing comes twice";
  BeginAgain(MiddleOf(2));
  Pass().ClaimEndRewards();
  // Three open tiers on two tracks make 6. Progress and payment of season 2 have outlasted the
  // return to season 1.
  EXPECT_EQ(State(), "season 2, 3 open, 6 to take, Magic Pass, bank 0");
}

TEST_F(BattlePassDataTest, APassPaidBetweenSeasonsIsForTheNextOne) {
  // The first payment unlocks season 1. The second finds it unlocked and is kept for season 2,
  // where TakeLateGift reports it once.
  Pass().AddPaidPass();
  Pass().AddPaidPass();  // the store's first answer was late
  EXPECT_FALSE(Pass().TakeLateGift());
  BeginAgain(MiddleOf(2));
  Pass().ClaimEndRewards();
  EXPECT_EQ(State(), "season 2, 1 open, 2 to take, Magic Pass, bank 0");
  EXPECT_TRUE(Pass().TakeLateGift());
  EXPECT_FALSE(Pass().TakeLateGift());
}

// Before the calendar is there, as when the program was killed between payment and answer.
TEST_F(BattlePassDataTest, APaymentFromBeforeTheStartCounts) {
  Quit();
  // No calendar has begun since the restart, so there is nothing to hand out yet. The payment must
  // be remembered until Begin.
  EXPECT_TRUE(Pass().AddPaidPass().IsEmpty());
  Begin(MiddleOf(1));
  EXPECT_EQ(State(), "season 1, 1 open, 2 to take, Magic Pass, bank 0");
  EXPECT_TRUE(Pass().TakeLateGift());
}

TEST_F(BattlePassDataTest, ProgressOfALostSeasonGoesOnWithAnotherTask) {
  Pass().StartPopupShown();
  Pass().AddPaidPass();
  OpenTiers(6);
  Quit();
  // Emptied after Quit, since Quit saves. Without the stored season its end can't be paid, so
  // seven open tiers with both tracks, 14 rewards, move to season 2.
  engine::Preferences::SetText("LiveOps_Snapshots", "{}");
  Begin(MiddleOf(2));
  EXPECT_EQ(State(), "season 2, 7 open, 14 to take, Magic Pass, bank 0");
  EXPECT_EQ(Pass().GetCurrentProgress(), 0);
}

TEST_F(BattlePassDataTest, TheSalePromisesWhatTheTiersHold) {
  for (int season = 1; season <= 5; season++) {
    BeginAgain(MiddleOf(season));
    if (Pass().IsEventFinished()) Pass().ClaimEndRewards();
    int promised = 0, held = 0;
    // The showcase and the tiers are compared both ways: the amounts must add up to the same sum,
    // and the item shown for each tier must be among those on sale.
    const ItemList shown = Pass().GetShowcaseRewardData().GetItemsToShow();
    for (const ItemPtr& each : shown) promised += each->GetAmount();
    for (int tier = 0; tier < kTiers; tier++) {
      const ItemPtr item = Pass().GetReward(tier, true).GetItemsToShow()[0];
      held += item->GetAmount();
      EXPECT_TRUE(std::ranges::any_of(shown, [&item](const ItemPtr& each) { return each->IsExactlySame(*item); }))
          << "season " << season << ", " << item->GetName();
    }
    EXPECT_EQ(promised, held) << season;
  }
}

// `assets/services/seasons`: no season may pay worse than its neighbour.
TEST_F(BattlePassDataTest, AllSeasonsAreWorthTheSame) {
  for (const int stage : {3, 12, 25}) {
    ComeTo(stage);
    std::map<bool, std::vector<float>> worths;
    for (int season = 1; season <= 5; season++) {
      const auto config = engine::FromJson<RemoteBattlePassData>(SeasonOf(season).config);
      for (const bool isPremium : {false, true}) {
        float sum = 0;
        for (const RemoteRewardData& each : isPremium ? config.premiumRewards : config.freeRewards) {
          // The worth in gems depends on the stage, so the comparison is made for an early, a
          // middle and a late one.
          sum += MetaConverter::ConvertItemsToGem(each.GetRewardData().items, stage);
        }
        worths[isPremium].push_back(sum);
      }
    }
    for (const auto& [isPremium, all] : worths) {
      const auto [least, most] = std::ranges::minmax(all);
      // The best season may be worth 5 percent more than the poorest: if that one is worth 1000
      // gems, 1050 still pass.
      EXPECT_LE(most, least * 1.05F) << "stage " << stage << (isPremium ? ", Magic Pass" : ", free track");
    }
  }
}

}  // namespace
