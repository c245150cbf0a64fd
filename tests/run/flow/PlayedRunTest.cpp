#include "app/Recording.h"
#include "base/settings/FrameworkServices.h"
#include "engine/core/Log.h"
#include "engine/core/Services.h"
#include "engine/ui/Canvas.h"
#include "partners/analytics/EventFile.h"
#include "player/economy/SecondaryCurrencyData.h"
#include "player/progress/StageProgressData.h"
#include "run/Pilot.h"
#include "run/RecordedRun.h"
#include "run/RunGame.h"
#include "run/pickups/Chests.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"
#include "run/waves/Waves.h"

using engine::SceneObject;

namespace {

// Whole runs from home to home, by touches alone. Only what else would take minutes is brought about: chests, a fall,
// the last waves.
class PlayedRunTest : public RunGame {
 protected:
  PlayedRunTest() {
    Saved<StageProgressData>().UnlockAllStages();
    Saved<StageProgressData>().TryChangeCurrentStage(0);
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REROLL, 100);
    Saved<SecondaryCurrencyData>().GainToken(TokenType::REVIVE, 1);
    Go(SceneEnum::UI);
    Waves::areHeld = false;
  }
  ~PlayedRunTest() override {
    using enum engine::Log::Level;
    for (const auto& line : log.lines) EXPECT_TRUE(line.level == Warning || line.level == Log) << line.text;
  }

  struct Event {
    float time;  // time of the run
    std::function<void()> happen;
  };
  void PlayRun(Pilot& pilot, std::vector<Event> events) {
    pilot.PlayRun([&] {
      Step(1, 1 / 30.0);
      if (!game.playerEntity() || !*GameController::instance) return;
      if (!events.empty() && state.hasTime() && state.time().value > events.front().time) {
        events.front().happen();
        events.erase(events.begin());
      }
      Look();
    });
    EXPECT_TRUE(events.empty());
    EXPECT_FALSE(Saved<GameStateSaveData>().IsBegun());
  }
  void Look() {
    const bool isAskedToTouch = (*InGameUIManager::instance)->tutorialMovementCg->Object().IsActiveInTree();
    ASSERT_TRUE(!run().GetPaused() || isAskedToTouch || engine::Canvas::GraphicAt({540, 500}));
    offers += !std::exchange(isOffered, (*OfferedSkills::instance)->IsOpen()) && isOffered;
    chests += !std::exchange(isChestOpen, (*InGameUIManager::instance)->slotMachineUI->IsOpen()) && isChestOpen;
    hasWon |= SceneObject::Find("ribbonWin") != nullptr;
    hasLost |= SceneObject::Find("ribbonLose") != nullptr;
  }
  void DropChest() {  // drops a chest at the hero's feet
    GameEntity& chest = *game.CreateEntity();
    chest.AddPosition(hero().position().value);
    SkillChests::Make(chest, false);
  }
  void Fall() { hero().ReplaceHealth(0); }
  static int Tokens(TokenType type) { return Saved<SecondaryCurrencyData>().GetToken(type); }

  const engine::Log::Capture log;
  bool isOffered = false, isChestOpen = false;
  int offers = 0, chests = 0;
  bool hasWon = false, hasLost = false;
};

TEST_F(PlayedRunTest, IsWonAfterChestsOtherCardsAndAFall) {
  Pilot pilot(Pilot::Manner::Flees);
  PlayRun(pilot, {{5, [this] { hero().ReplaceXpAmount(hero().xpAmount().value + 1500); }},
                  {10, [this] { DropChest(); }},
                  {20, [this] { Fall(); }},
                  {25, [this] { DropChest(); }},
                  {30, [this] {
                     hero().ReplaceBaseDamageMultiplier(1e4);
                     hero().ReplaceDamageMultiplier(1e4);
                     hero().ReplaceInvulnerable(state.time().value, 1e9f);
                     Waves::GoTo(state, 88);
                   }}});
  EXPECT_TRUE(hasWon && !hasLost);
  EXPECT_GE(offers, 2);
  EXPECT_GE(chests, 2);
  EXPECT_LT(Tokens(TokenType::REROLL), 100);
  EXPECT_EQ(Tokens(TokenType::REVIVE), 0);
}

TEST_F(PlayedRunTest, IsLostByWhoStaysDown) {
  Pilot pilot(Pilot::Manner::Gathers);
  pilot.getsUp = false;
  PlayRun(pilot, {{10, [this] { Fall(); }}});
  EXPECT_TRUE(hasLost && !hasWon);
  EXPECT_EQ(Tokens(TokenType::REVIVE), 1);
}

TEST_F(PlayedRunTest, EndsForWhoQuits) {
  Pilot pilot(Pilot::Manner::Stands);
  PlayRun(pilot, {{10, [&] { pilot.quits = true; }}});
  EXPECT_TRUE(hasLost && !hasWon);
}

// ---- Recorded

class RecordedRunTest : public TestGame {
 protected:
  static void Prepare() {
    PlayerStart::MakeServices();
    PlayerStart::Begin();
  }
  static void PrepareHeard() {
    EventFile::Begin();
    Prepare();
  }
  static void PrepareUnheard() {  // without analytics, which must not change a run
    Prepare();
    engine::Services::Set<EventReceiver>(nullptr);
  }
};

// The same is done for runs of 90 waves by `./bench replays`, in both builds.
TEST_F(RecordedRunTest, EndsAsItDidWhenItIsPlayedAgain) {
  const std::string path = Folder() + ".input";
  const uint64_t end = RecordRun(path, Pilot::Manner::Stands, 1, 20, &PrepareHeard);
  std::filesystem::remove_all(Folder());
  Restart();
  EXPECT_EQ(Replay(path, &PrepareUnheard), end);
  std::filesystem::remove(path);
}

}  // namespace
