#include "app/DpsMeterTest.h"
#include "run/RunGame.h"
#include "run/spells/DamageMeters.h"

TEST_F(RunGame, DamageIsTakenByTheTimeItTook) {
  Play();
  GameEntity& skill = *game.CreateEntity();
  skill.AddName("TEST");
  DamageMeters::Open(Contexts::sharedInstance(), skill, 2);
  GetEntityWithId(state, skill.dpsMeterId().value)->ReplaceDamage(300);
  EXPECT_EQ(DpsMeterTest::dpsData()["TEST"][2], 0);
  const float start = state.time().value;
  StepSeconds(3);
  EXPECT_NEAR(DpsMeterTest::dpsData()["TEST"][2], 300 / (state.time().value - start), 0.01);
  DpsMeterTest::ResetDPS();
  StepSeconds(1);
  EXPECT_EQ(DpsMeterTest::dpsData()["TEST"][2], 0);
}
