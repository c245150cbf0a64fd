/*
 * Puts one running tower into the fair calendar and plays it by taps, for the tests that derive
 * from it. Begin turns the floors into an event, keeps and saves it, and goes home; StartAgain
 * kills the program and relies on that saved event. Join opens the board by its icon at home.
 * Climb, CardAt and Turn reach into the open board, while Gems and Runes read the save, so a test
 * can compare them before and after a turn.
 */
#pragma once
#include <string>
#include <vector>

#include "Finger.h"
#include "menu/tower/TowerOfFortuneEventHandler.h"
#include "menu/tower/TowerOfFortuneOnGoingPopup.h"
#include "player/economy/CurrencyData.h"
#include "player/events/Fair.h"
#include "player/progress/FeatureUnlockData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "ui/Popups.h"

// A player with a small tower of made-up floors, at home.
class TowerGame : public RunGame {
 protected:
  using Floor = TowerOfFortuneEventConfig::TowerFloor;
  using Config = TowerOfFortuneEventConfig::ConfigData;
  static constexpr const char* kBoard = "popups/fortune";

  // Each letter is a floor: "." has rewards alone, of "x" the first card that is turned is a trap.
  static Config Tower(const std::string& floors) {
    Config config{.addressableKey = "services/towers/stars",
                  .gracePeriod = 3600,
                  .jackpotFloors = {2, 20},
                  .newDeckFloors = {3},
                  .floors = engine::List<Floor>::New(),
                  .rewardedLimit = 1,
                  .failPrices = {{.gem = 20}, {.gem = 50}},
                  .joinPrices = {{}, {.gem = 30}},
                  .finalPrize = {.rune = 500}};
    for (const char each : floors) {
      const bool isTrap = each == 'x';
      // With "." the only weight lies on the 3 gems. With "x" the fourth one, for the trap,
      // outweighs it 999999 to 1.
      config.floors.Add({.rewards = {{.gem = 3}, {.silverKey = 1}, {.rune = 10}},
                         .trapCount = isTrap,
                         .weights = {1, 0, 0, isTrap ? 999999 : 0}});
    }
    return config;
  }
  // The tower begins, or the program is started again while it runs.
  void Begin(const std::string& floors, double hoursLeft = 40) {
    auto event = FairCalendar::Fair("tower", -1, 0);
    event.templateId = TowerOfFortuneEventConfig::kTemplate;
    // Multiplied before the cast, so parts of an hour count: 0.5 adds 1800 seconds, the usual 40
    // add 144000.
    event.endDateSec += static_cast<int>(hoursLeft * 3600);
    event.config = engine::ToJson(Tower(floors));
    FairCalendar::Keep({event});
    engine::Preferences::Save();
    BeUsual();
    FairCalendar::Begin();
    ComeHome();
  }
  void ComeHome() {
    Go(SceneEnum::UI);
    StepSeconds(2);
  }
  void StartAgain(double hoursLater = 0) {  // after the program was killed
    // Reckoned before the restart, and set before the calendar begins, so that it begins at the
    // later hour. With 0 the clock is left alone.
    const engine::DateTime then = engine::DateTime::UtcNow().AddHours(hoursLater);
    KillAndStartAgain();
    if (hoursLater != 0) ServerTimeController::SetClock(then);
    BeUsual();
    FairCalendar::Begin();
    ComeHome();
  }
  static void BeUsual() {
    orvell::OrvellFramework::Settings().skipTutorial = true;
    orvell::OrvellFramework::Settings().dailyLoginEnabled = false;
  }
  static TowerOfFortuneOnGoingPopup* Board() {
    // Null while the board isn't open, so Climb and CardAt need it open.
    return static_cast<TowerOfFortuneOnGoingPopup*>(Popups::Opened(kBoard));
  }
  static TowerOfFortuneEventHandler& Climb() { return *Board()->tower; }
  static engine::Vec2 CardAt(size_t index) {
    return engine::Vec2(Board()->challengeController->cardHandler->activeCards[index]->Object().Position());
  }
  static void Tap(const char* button) {
    Finger::Tap(button);
    StepSeconds(1);
  }
  static void TapIcon() {
    Finger::Tap(*HomeIcons::ObjectOf(HomeIconPlace::TowerOfFortune)->Get<engine::Button>());
    StepSeconds(1);
  }
  void Join() {
    TapIcon();
    Tap("freeButtonGo");
    StepSeconds(0.5);
  }
  static void Turn(size_t card = 0, double seconds = 5) {
    // Named in full, since the Tap for buttons above hides the one for places.
    TestGame::Tap(CardAt(card));
    StepSeconds(seconds);
  }
  static int Gems() { return static_cast<int>(Saved<CurrencyData>().gem); }
  static int Runes() { return static_cast<int>(Saved<CurrencyData>().runes); }
};
