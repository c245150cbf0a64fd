#include "TestGame.h"
#include "app/PlayerStart.h"
#include "ecs/Contexts.h"
#include "engine/content/SceneLoading.h"
#include "partners/analytics/EventFile.h"
#include "run/Pilot.h"

namespace {

// What a new player's first hour tells, from the program's start on: he learns the game and loses, then he wins.
class DiaryTest : public TestGame {
 protected:
  using Lines = std::vector<std::string>;

  DiaryTest() {
    PlayerStart::MakeServices();
    engine::LoadSceneNow("scenes/Boot");
  }
  // A run with this end, after 20 s.
  std::function<void()> Ending(bool isWon) {
    return [isWon, hasEnded = false]() mutable {
      Step(1, 1 / 30.0);
      GameStateContext& state = Contexts::sharedInstance().gameState;
      const bool isPlaying = Contexts::sharedInstance().game.playerEntity() && state.hasTime();
      if (isPlaying && !hasEnded && state.time().value > 20) hasEnded = true, state.SetGameOver(isWon, false);
    };
  }
  // Whether they stand in the diary in this order, other lines between them; what comes before the last is dropped.
  void ExpectInOrder(const Lines& parts) {
    for (const std::string& part : parts) {
      const auto found =
          std::ranges::find_if(diary, [&part](const std::string& line) { return line.find(part) != line.npos; });
      ASSERT_NE(found, diary.end()) << part;
      diary.erase(diary.begin(), found + 1);
    }
  }
  Lines diary;
};

TEST_F(DiaryTest, ReadsInOrder) {
  Pilot pilot(Pilot::Manner::Gathers);
  pilot.ComeHome(Ending(false));
  pilot.PlayRun(Ending(true));
  diary = EventFile::Read();
  ExpectInOrder({"deeplink_init", "brennet_session", "analytics_init", "isNewUser = 1", "stage_id = Sunny Meadow",
                 "ingame_1_start", "ingame_2_move", "ingame_3_kill_all", "ingame_4_collect_xp"});
  ExpectInOrder({"stage_start: stage_index 0, stage_attempt 1", "player_state", "custom_level_start",
                 "stage_end: stage_survival_time 20, stage_result fail", "reward_collected", "player_state",
                 "custom_level_end"});
  ExpectInOrder({"stage_start: stage_index 0, stage_attempt 2", "player_state",
                 "currency_change: category StartStage, change_type Spend, currency_type Energy",
                 "custom_level_start: progression01 level, progression02 sunny meadow_1",
                 "stage_end: stage_survival_time 20, stage_result win", "reward_collected", "player_state",
                 R"(custom_level_end: progression01 level, progression02 sunny meadow_1, progression_value )"
                 R"([{"key":"success_duration","value":20.)"});
}

}  // namespace
