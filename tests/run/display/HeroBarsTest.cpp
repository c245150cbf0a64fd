/*
 * Checks the hero's health bar, his level bar and the stage's progress in played runs. The tests
 * set health, XP or wave on the entities, let some time pass and read how far the bars are filled
 * and which of their parts are on. Two of them close the run and go on with it, since the bars
 * must then show the old values without acting as if something had just happened.
 */
#include "engine/core/Time.h"
#include "engine/world/Camera.h"
#include "run/RunGame.h"
#include "run/display/HeroBars.h"
#include "run/display/LostHealth.h"
#include "run/display/StageBars.h"
#include "run/screens/InGameUIManager.h"
#include "run/screens/OfferedSkills.h"

namespace {

class HeroBarsTest : public RunGame {};

TEST_F(HeroBarsTest, TellHisHealthAndLevel) {
  Play();
  StepSeconds(1);
  (*OfferedSkills::instance)->lastPlayerLevel = 1000;  // so that no cards are offered
  engine::SceneObject& canvas = (*InGameUIManager::instance)->Object();
  auto* health = canvas.GetInChildren<HealthBar>();
  const auto* xp = canvas.GetInChildren<XPBar>();
  EXPECT_TRUE(health->Object().IsActive());
  hero().ReplaceHealth(hero().maxHealth().value / 4);
  hero().ReplaceXpAmount(180);
  StepSeconds(0.5);
  // A level takes 100 XP here: 180 fills 0.8 of the second, and 230 makes level 3 with 0.3.
  hero().ReplaceXpAmount(230);
  Step();
  EXPECT_LT(xp->fillImage->FillAmount(), 0.3f) << "a new level begins with an empty bar";
  StepSeconds(0.5);
  EXPECT_FLOAT_EQ(health->fillImage->FillAmount(), 0.25f);
  EXPECT_EQ(xp->text->Shown(), "LV 3");
  EXPECT_NEAR(xp->fillImage->FillAmount(), 0.3f, 0.01f);
  hero().ReplaceLevel(3);  // some is paid only afterwards
  hero().ReplaceXpAmount(330);
  StepSeconds(0.5);
  EXPECT_EQ(xp->text->Shown(), "LV 4");
  hero().ReplaceInvulnerable(state.time().value, 1.5f);
  StepSeconds(1.4);
  EXPECT_TRUE(health->invulImage->Object().IsActive());
  // 1.4 + 0.2 seconds exceed the 1.5 for which he can't be hurt.
  StepSeconds(0.2);
  EXPECT_FALSE(health->invulImage->Object().IsActive());
  const engine::Vec3 before = health->Object().Position();
  EXPECT_LT(before.y, engine::Camera::Main()->WorldToScreen(hero().position().value).y - 20) << "below his feet";
  engine::Camera::Main()->Object().SetPosition(engine::Camera::Main()->Object().Position() + engine::Vec3(5, 0, 0));
  // Called by hand instead of taking a step, so that nothing else moves between the camera's shift
  // and the check.
  health->LateUpdate();
  EXPECT_LT(health->Object().Position().x, before.x - 100);  // the bar stays with the hero
  EXPECT_TRUE(health->danger->IsActive());
  hero().ReplaceHealth(hero().maxHealth().value / 2);
  Step();
  EXPECT_FALSE(health->danger->IsActive());
  hero().ReplaceHealth(0);
  StepSeconds(0.3);  // the bar fades
  EXPECT_FALSE(health->Object().IsActive());
}

TEST_F(HeroBarsTest, WhatEachBlowHasTakenIsSeenForAMoment) {
  Play();
  StepSeconds(1);
  const auto* health = (*InGameUIManager::instance)->Object().GetInChildren<HealthBar>();
  const auto* lost = health->Object().GetInChildren<LostHealth>()->Get<engine::Image>();
  for (const float left : {0.8f, 0.6f, 0.4f}) {
    hero().ReplaceHealth(hero().maxHealth().value * static_cast<double>(left));
    StepSeconds(0.3);
    // Each blow takes a fifth. Shortly afterwards this image still stands at the value before it,
    // 1.0 when 0.8 is left, and within another second it has sunk to what is left.
    EXPECT_NEAR(lost->FillAmount(), left + 0.2f, 0.02f) << left;
    StepSeconds(1);
    EXPECT_NEAR(lost->FillAmount(), left, 0.02f) << left;
  }
}

TEST_F(HeroBarsTest, WhoGoesOnWithARunHasLostNothingJustNow) {
  Play();
  Step(2);
  hero().ReplaceHealth(hero().maxHealth().value / 2);
  hero().ReplaceInvulnerable(state.time().value, 5);
  Step();
  CloseAndStartAgain();
  Play();
  StepSeconds(0.2);
  const auto* health = (*InGameUIManager::instance)->Object().GetInChildren<HealthBar>();
  EXPECT_NEAR(health->fillImage->FillAmount(), 0.5f, 0.1f);
  // Equal fills mean that no loss is shown: the bar must not start out full and sink to the half
  // that was saved.
  EXPECT_EQ(health->Object().GetInChildren<LostHealth>()->Get<engine::Image>()->FillAmount(),
            health->fillImage->FillAmount());
  EXPECT_TRUE(health->invulImage->Object().IsActive());  // the hero can't be hurt yet
}

TEST_F(HeroBarsTest, WhoHasCheatedDeathSeesHimselfRecover) {
  Play();
  Step(2);
  game.isRuzazoCheatedDeath(true);
  hero().ReplaceHealth(0);
  auto* health = (*InGameUIManager::instance)->Object().GetInChildren<HealthBar>(true);
  // Health of 0 normally switches the bar off. Starting it again in this state must leave it on,
  // because he has cheated death.
  health->Start();
  EXPECT_TRUE(health->Object().IsActive());
}

// It waits for a touch, and time stands still.
TEST_F(HeroBarsTest, TellHowFarAResumedRunHasCome) {
  Play();
  StepSeconds(1);
  (*OfferedSkills::instance)->lastPlayerLevel = 1000;
  hero().ReplaceXpAmount(230);
  state.ReplaceWave(44);
  StepSeconds(0.5);
  CloseAndStartAgain();
  Play();
  StepSeconds(1);
  // With time at a standstill, a bar that fills only as game time passes would never arrive, so
  // both must show their values regardless.
  EXPECT_EQ(engine::Time::Scale(), 0);
  const engine::SceneObject& canvas = (*InGameUIManager::instance)->Object();
  EXPECT_NEAR(canvas.GetInChildren<XPBar>(true)->fillImage->FillAmount(), 0.3f, 0.01f);
  EXPECT_NEAR(canvas.GetInChildren<StageProgressBar>(true)->fillImage->FillAmount(), 0.5f, 0.01f);
}

}  // namespace
