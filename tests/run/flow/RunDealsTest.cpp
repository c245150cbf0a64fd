#include "Finger.h"
#include "Golden.h"
#include "engine/data/Text.h"
#include "player/Diary.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/waves/BossRush.h"

using engine::DateTime;

namespace {

// What runs do to what a player owns, from the energy that they cost to what they bring. golden/run-deals.txt has the
// whole effect of each deed.
class RunDealsTest : public RunGame {
 protected:
  RunDealsTest() {
    UseSteadyNumbers();
    Step(20);  // loads all heroes
    diary.Begin(DateTime::Of(2026, 12, 24, 12));
    SaveLoadManager::SetTutorialComplete(true);
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 1);
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 1);
    Saved<SecondaryCurrencyData>().GainEnergy(ContextCategory::Mail, 500, true);
    Saved<CurrencyData>().GainGem(ContextCategory::Mail, 500);
  }
  void Do(const std::string& name, const std::function<void()>& deed) { diary.Do(name, deed); }

  static void Tap(const char* button, double seconds = 3) {
    Finger::Tap(button);
    StepSeconds(seconds);
  }
  void Begin(const char* how) {
    Do(how, [] { Play(), StepSeconds(1); });
    Disarm();
  }
  static void GoOn() { TestGame::Tap({500, 900}); }  // touches the field, if the run waits for that
  void Rise() {                                      // gains a level
    GoOn();
    hero().ReplaceXpAmount(hero().xpAmount().value + 100);
    StepSeconds(4);
  }
  void Fall() {
    GoOn();
    hero().ReplaceAvailableRevives(1);
    hero().ReplaceHealth(0);
    StepSeconds(5);
  }
  void GetUp(const char* button) {
    Fall();
    Do(std::string("gets up by the ") + button, [&] { Tap(button); });
  }
  // Gives each thing that he did a number of its own.
  void Fight() {
    state.ReplaceTime(4000);
    state.ReplaceGoldCollected(70);
    state.ReplaceTotalOpenedContainer(9);
    hero().ReplaceTotalDistanceWalked(3456);
    hero().ReplaceKillCount(123);
  }
  void End(const std::string& how, int wave, bool isWon, bool isQuit = false) {
    GoOn();
    Fight();
    state.ReplaceWave(wave);
    Do(how, [&] { state.SetGameOver(isWon, isQuit), StepSeconds(5); });
    Do("comes home", [] { Tap("continueButton", 4); });
  }

  Diary diary;
};

TEST_F(RunDealsTest, CostAndBringWhatTheyShouldAndNothingElse) {
  Begin("begins his first run");
  End("wins it", 89, true);

  Begin("begins the next one");
  Rise();
  Do("wants other cards", [] { Tap("tokenButton"); });
  Do("takes one", [] { Tap("card2"); });
  Rise();
  Do("wants other cards for an advert", [] { Tap("adButton"); });
  Do("takes another", [] { Tap("card1"); });
  for (const char* each : {"tokenButton", "gemButton", "adButton"}) GetUp(each);
  game.isNaked(true);  // wins without gear are counted
  End("loses it", 40, false);

  Begin("tries again");
  game.isNaked(true);
  state.ReplaceTotalDamageTaken(5);
  End("wins with nothing on", 89, true);
  Saved<StageProgressData>().TryChangeCurrentStage(0);
  Begin("plays the first stage again");
  End("wins again", 89, true);
  Begin("begins another");
  End("gives up", 20, false, true);

  for (const int difficulty : {0, 1}) {
    for (const bool isWon : {false, true}) {
      Do("goes to a boss rush", [&] { BossRush::Begin(difficulty), StepSeconds(5); });
      End(isWon ? "wins it" : "loses it", 3, isWon);
    }
  }
  std::string told;
  for (const std::string_view line : engine::Split(diary.Text(), '\n')) {
    // Lines about the player's state are left out, since they follow from the changes.
    constexpr std::string_view kState = "  tells player_state";
    if (!line.empty() && !line.starts_with("  may."))
      told += std::string(line.starts_with(kState) ? kState : line) + "\n";
  }
  ExpectGolden("run-deals", told);
}

}  // namespace
