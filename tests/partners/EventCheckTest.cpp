#include "TestGame.h"
#include "partners/EventCheck.h"

class EventCheckTest : public TestGame {};

TEST_F(EventCheckTest, TellsWhichTurnLacksWhat) {
  for (const std::string& each : CheckEvents()) ADD_FAILURE() << each;
  ChangeAsset("services/events/tournament.json", "ui/race-tile-scallop", "ui/race-tile-mussel");
  ChangeAsset("services/events/shared-goal.json", "ui_goal_title_chestnut", "ui_goal_title_acorn");
  ChangeAsset("services/events/black-market.json", R"("GracePeriod")", R"("GracePeriods")");
  ChangeAsset("services/events/battle-pass.json", R"("/pumpkin-feast")", R"("/turnip-feast")");
  WriteAsset(
      "services/events/fair.json",
      R"({ "kind": "EventRhythm", "templateId": "funfair", "first": "2027-01-04", "everyDays": 7, "begins": [{ "hours": 24 }] })");
  EXPECT_EQ(CheckEvents(),
            (std::vector<std::string>{"services/events/battle-pass: turn 2: id: there is no 'BattlePass/turnip-feast'",
                                      "services/events/black-market: turn 1: GracePeriods: a RemoteBlackMarketData has "
                                      "no such field",
                                      "services/events/fair: no LIVE_EVENT takes events of 'funfair': nobody would "
                                      "ever see it",
                                      "services/events/shared-goal: turn 1: there is no text 'ui_goal_title_acorn'",
                                      "services/events/tournament: turn 2: collectableData.frameSpriteReference: "
                                      "'ui/race-tile-mussel' names no asset"}));
}
