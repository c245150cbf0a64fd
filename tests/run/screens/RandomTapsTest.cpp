/*
 * Plays runs with random taps at three frame rates and checks after each tap that the run either
 * moves on or shows why it stands still. Each round starts a new run if the last one has ended,
 * now and then closes and reopens the game, stirs up events, taps, and then looks. What a look
 * finds is kept from round to round, so that a pause or a standstill fails only if it lasts, and
 * the counts at the end tell whether the taps reached the screens at all.
 */
#include <cstdlib>
#include <iostream>
#include <map>

#include "engine/App.h"
#include "engine/core/Random.h"
#include "engine/core/Scene.h"
#include "engine/world/Pointer.h"
#include "engine/world/Screen.h"
#include "player/economy/CurrencyData.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/pickups/Chests.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "ui/CustomButton.h"
#include "ui/CustomPopup.h"
#include "ui/Popups.h"

using namespace engine;

namespace {

// Somebody taps at random, with two fingers, too, while much happens at once, and closes the game at any moment.
// TAPS=20000 in the environment lets him go on for some minutes and tells how much he saw.
class RandomTapsTest : public RunGame, public testing::WithParamInterface<int> {  // frames a second
 protected:
  static bool OneIn(int chances) { return Random::Range(0, chances) == 0; }

  void BeginRun() {
    Saved<StageProgressData>().UnlockAllStages();
    Play();
  }
  // Level and end are read before the game closes, since afterwards hero() is the one of the new
  // start. The level must survive only if the run was still open; after a death or an end it may
  // differ.
  void CloseAndGoOn() {
    const int level = hero().level().value;
    const bool isOver = hero().isDead() || state.hasGameOver();
    CloseAndStartAgain();
    // Gives each start its own seed: at 60 frames the first restart takes 1060, the second 2060.
    // The rates lie below 1000, so no two of them share a seed.
    Random::Seed(GetParam() + 1000 * ++starts);
    BeginRun();
    EXPECT_TRUE(isOver || hero().level().value == level);
  }

  void LetHappen() {
    Saved<SecondaryCurrencyData>().tokens[TokenType::REROLL] = 2;  // enough tokens for all that he taps
    Saved<CurrencyData>().gem = 100;
    if (!run().GetPaused()) {
      if (OneIn(4)) hero().ReplaceXpAmount(hero().xpAmount().value + 100 * static_cast<float>(Random::Range(1, 3)));
      if (OneIn(10)) DropChest();
    }
    // Unlike experience and chests, a death may come during a pause, so it can fall together with
    // an open screen.
    if (OneIn(80)) hero().ReplaceHealth(0);
    if (OneIn(150)) App::OnFocus().Raise("test", false);
    if (OneIn(1000) && !state.hasGameOver()) state.SetGameOver(true, false);
  }
  void DropChest() {  // drops a chest at the hero's feet
    GameEntity& chest = *game.CreateEntity();
    chest.AddPosition(hero().position().value);
    SkillChests::Make(chest, false);
  }

  void TapAnywhere() const {
    const double delta = 1.0 / GetParam();
    const int64_t finger = Random::Range(1, 3);
    const Vec2 place = AnyPlace();
    Press(place, finger);
    StepSeconds(0.1 * Random::Value(), delta);
    // One time in three the finger stays down, so the next tap may come beside it or press the
    // same finger again.
    if (!OneIn(3)) Release(place, finger);
    StepSeconds(0.4 * Random::Value(), delta);
  }
  static Vec2 AnyPlace() {
    std::vector<CustomButton*> buttons;
    for (SceneObject* root : Scene::Active()->Roots()) {
      for (CustomButton* each : root->GetAllInChildren<CustomButton>()) buttons.push_back(each);
    }
    // The check for no buttons comes first, so that the index below is drawn from at least one.
    if (buttons.empty() || OneIn(4)) return Screen::Size() * Vec2(Random::Value(), Random::Value());
    return Vec2(buttons[static_cast<size_t>(Random::Range(0, static_cast<int>(buttons.size())))]->Object().Position());
  }

  // Checks that a screen explains each pause, and that the run goes on now and then.
  void Look() {
    if (!*GameController::instance || !state.hasTime()) return;
    const std::pair<const char*, bool> screens[] = {{"offers", (*OfferedSkills::instance)->IsOpen()},
                                                    {"chests", (*InGameUIManager::instance)->slotMachineUI->IsOpen()},
                                                    {"falls", Popups::Get("popups/revive")->isOpen},
                                                    {"pauses", Popups::Get("popups/pause")->isOpen},
                                                    {"touch hints", run().pausedUntilTouch}};
    bool isAnySeen = *CustomPopup::count > 0;
    for (const auto& [what, isSeen] : screens) {
      // Counts openings, not looks: a screen open for five looks adds 1. The line below also makes
      // an entry of 0 for a screen not yet seen, and this fails the test if it never opens.
      const bool wasSeen = std::exchange(seen[what], isSeen);
      counts[what] += isSeen && !wasSeen;
      isAnySeen |= isSeen;
    }
    unexplained = isAnySeen || !run().GetPaused() ? 0 : unexplained + 1;
    ASSERT_LT(unexplained, 2);  // a single frame without a reason may lie between two screens
    // Counts looks in a row at the same game time; one that finds it changed starts again from 0.
    still = std::exchange(time, state.time().value) == state.time().value ? still + 1 : 0;
    ASSERT_LT(still, 500);  // taps without progress
  }

  std::map<std::string, bool> seen;
  std::map<std::string, int> counts;
  float time = 0;
  int unexplained = 0, still = 0, starts = 0;
};

TEST_P(RandomTapsTest, ARunGoesOnOrShowsWhyNot) {
  const char* wanted = std::getenv("TAPS");
  const int taps = wanted ? std::atoi(wanted) : 1000;
  BeginRun();
  for (int i = 0; i < taps; i++) {
    if (!*GameController::instance || *SceneTransitionManager::Loading) {
      StepSeconds(3);
      counts["ends"]++;
      BeginRun();
    }
    if (OneIn(500)) CloseAndGoOn();
    LetHappen();
    TapAnywhere();
    // An ASSERT in Look leaves only Look, so this ends the test as well and names the tap.
    ASSERT_NO_FATAL_FAILURE(Look()) << i;
  }
  for (const auto& [what, count] : counts) {
    EXPECT_GT(count, 0) << what;
    if (wanted) std::cout << what << ": " << count << "\n";
  }
}
INSTANTIATE_TEST_SUITE_P(FramesASecond, RandomTapsTest, testing::Values(20, 60, 144));

}  // namespace
