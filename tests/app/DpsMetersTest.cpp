#include <imgui.h>

#include "app/DpsMeterTest.h"
#include "engine/debug/Overlay.h"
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
  const float reset = state.time().value;
  StepSeconds(1);
  EXPECT_EQ(DpsMeterTest::dpsData()["TEST"][2], 0);
  GetEntityWithId(state, skill.dpsMeterId().value)->ReplaceDamage(100);
  EXPECT_NEAR(DpsMeterTest::dpsData()["TEST"][2], 100 / (state.time().value - reset), 0.01);
  GetEntityWithId(state, skill.dpsMeterId().value)->ReplaceEndTime(reset + 0.5f);
  EXPECT_NEAR(DpsMeterTest::dpsData()["TEST"][2], 200, 0.01) << "what was fused away rests";
}

TEST_F(RunGame, DamageIsShownInATableOverTheGame) {
  Play();
  GameEntity& skill = *game.CreateEntity();
  skill.AddName("TEST");
  DamageMeters::Open(Contexts::sharedInstance(), skill, 2);
  engine::Overlay::OnDraw().Add({}, [] { ImGui::LogToClipboard(9); });  // copies the text of the next windows
  DpsMeterTest::Toggle();
  Step(2);
  const std::string table = ImGui::GetClipboardText();
  EXPECT_NE(table.find("TEST"), std::string::npos) << table;
  EXPECT_NE(table.find("3"), std::string::npos) << table;  // the level, as players count
  DpsMeterTest::Toggle();
  Step();
  ImGui::SetClipboardText("");
  Step();
  EXPECT_EQ(std::string(ImGui::GetClipboardText()).find("TEST"), std::string::npos);
}
