/*
 * Plays a first run with the tutorial still to be done and follows its steps: walking, fighting,
 * gathering, then an ordinary run. The fixture clears the saved flag before Play, since the run
 * has to find it cleared when it begins. The tests then drive the run by stepping game time and by
 * replacing components of the hero or the state. They also check how enemies are scaled for wave
 * and hero, what a continued run keeps, and that the steps go on when the player does nothing.
 */
#include "engine/data/Preferences.h"
#include "player/config/StageData.h"
#include "player/progress/StageProgressData.h"
#include "run/RunGame.h"
#include "run/display/StageBars.h"
#include "run/screens/InGameUIManager.h"
#include "run/waves/Waves.h"

using M = GameMatcher;

namespace {

class TutorialTest : public RunGame {
 protected:
  TutorialTest() {
    SaveLoadManager::SetTutorialComplete(false);
    Play();
    Step(2);
  }
  // An entity can be marked Destroyed and still be in the game, so those are left out.
  int CountEnemies() { return game.GetGroup(M::Enemy.NoneOf({M::Destroyed})).Count(); }
  static std::string Told() { return (*InGameUIManager::instance)->gameAlert->texts[0]->Shown(); }
  void Walk() {
    // The distance is set directly instead of moving the hero; the half second gives the tutorial
    // time to notice it.
    hero().ReplaceTotalDistanceWalked(5);
    StepSeconds(0.5);
  }
};

TEST_F(TutorialTest, TeachesToWalkToFightAndToGather) {
  Waves::areHeld = false;
  Disarm();
  EXPECT_EQ(state.tutorial().value, 1);
  StepSeconds(3);
  const Timer& clock = *(*InGameUIManager::instance)->Object().GetInChildren<Timer>(true);
  EXPECT_EQ(clock.text->Shown(), "00:00") << "nothing has begun yet";
  EXPECT_EQ(CountEnemies(), 0);
  EXPECT_EQ(state.wave().value, 0);
  EXPECT_EQ(Told(), "Touch and drag to walk");
  EXPECT_FALSE((*InGameUIManager::instance)->hint->Object().IsActive()) << "one message at a time";
  Walk();
  EXPECT_EQ(Told(), "Your spells cast themselves. Defeat them all!");
  EXPECT_EQ(state.tutorial().value, 2);
  EXPECT_EQ(state.wave().value, 1);
  // A copy, so that the loops below deal with the same enemies even if the group changes when
  // their health is taken.
  const auto enemies = game.GetGroup(M::Enemy).Copy();
  EXPECT_GE(enemies.size(), 10U);
  engine::Vec3 middle(0);
  for (const GameEntity* each : enemies) {
    const engine::Vec3 way = each->position().value - hero().position().value;
    EXPECT_LT(glm::length(way), 11) << "he sees them all at once";
    // Adds up to the mean offset from the hero. Enemies on opposite sides cancel out, while a
    // crowd that stood 10 away on one side would give a length near 10.
    middle += way / static_cast<float>(enemies.size());
  }
  EXPECT_LT(glm::length(middle), 1) << "they come from all sides";
  float xp = 0;
  for (GameEntity* each : enemies) xp += each->xpAmount().value;
  EXPECT_NEAR(xp, 101, 0.01);
  for (GameEntity* each : enemies) each->ReplaceHealth(0);
  StepSeconds(0.2);
  EXPECT_EQ(state.tutorial().value, 2);  // the lesson ends as soon as he has seen them
  ASSERT_GT(game.GetGroup(M::Xp).Count(), 0);
  for (const GameEntity* gem : game.GetGroup(M::Xp).All()) {
    EXPECT_EQ(gem->visual().gameObject->LocalScale().x, 2) << "nobody overlooks his first gems";
  }
  // Together with the 0.2 s above, a full second has passed since the enemies lost their health.
  StepSeconds(0.8);
  EXPECT_EQ(state.tutorial().value, 3);
  EXPECT_TRUE(SaveLoadManager::IsTutorialActive());
  EXPECT_EQ(Told(), "Gather the gems to learn new spells <sprite index=0> <sprite index=6>") << "both kinds lie there";
  StepSeconds(9);  // the gems fly to the hero by themselves
  EXPECT_FALSE(state.hasTutorial() || SaveLoadManager::IsTutorialActive());
  EXPECT_EQ(clock.text->Shown(), "00:08");
  EXPECT_EQ(hero().level().value, 1);
  EXPECT_EQ(engine::Preferences::GetInt(SavePrefix::tutorialCompleted), 1);
  EXPECT_TRUE(Saved<GameStateSaveData>().IsBegun()) << "from now on it is a run like any other";
  StepSeconds(20);  // the run goes on with its first wave
  EXPECT_GE(state.wave().value, 2);
}

// Relative to the stage's own values.
TEST_F(TutorialTest, EnemiesFitTheWaveAndTheHero) {
  const struct {
    const char* name;
    int wave;
    double most;  // health of the hero
    double health, damage;
  } cases[] = {{"the first ones", 1, 100, 1.35, 1},
               {"a weak hero", 1, 50, 1.35, 2.5},
               {"a strong one", 1, 200, 1.35, 1},
               {"the second part", 30, 100, 13.5, 1},
               {"the third part", 60, 100, 37.5, 1}};
  const auto enemies = game.GetGroup(M::EnemyData);
  const StageData& stage = *state.stageData().value;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    hero().ReplaceBaseMaxHealth(each.most);
    state.ReplaceWave(each.wave);
    Step();
    ASSERT_GT(enemies.Count(), 0);
    const ChapterWaveData& wave = stage.stageWaveData[each.wave];
    const GameEntity& enemy = *enemies.At(0);
    const float health = stage.healthMultiplier * wave.healthMultiplier * wave.crowdHealth,
                damage = stage.damageMultiplier * wave.damageMultiplier * wave.crowdDamage;
    // In wave 1 a hero with 100 health meets 1.35 * 10 = 13.5 times the stage's own product, in
    // wave 30 it is 135 times.
    EXPECT_NEAR(enemy.healthMultiplier().value, each.health * 10 * health, 1e-3);
    EXPECT_NEAR(enemy.damageMultiplier().value, each.damage * damage, 1e-3);
    // The old enemies have to go, so that the first of the group in the next case was made for
    // that case's wave and hero.
    for (GameEntity* old : enemies.Copy()) old->gettingDestroyed(true);
    Step(2);
  }
}

// The first run's stage is made for new players, who may be interrupted, too.
TEST_F(TutorialTest, AFirstRunThatIsContinuedKeepsItsStageButNotItsSteps) {
  // The path of the last boss serves as the mark by which the stage is known again.
  const std::string lastBoss = state.stageData().value->boss3Ref.Path();
  state.ReplaceTutorial(3);
  StepSeconds(9);
  ASSERT_FALSE(state.hasTutorial());
  // The second round continues a run that was itself continued.
  for (int i = 0; i < 2; i++) {
    CloseAndStartAgain();
    Play();
    StepSeconds(0.5);
    EXPECT_EQ(state.stageData().value->boss3Ref.Path(), lastBoss);
    EXPECT_FALSE(state.hasTutorial());
  }
  run().LoadMainMenu();
  StepSeconds(3);
  // Without this the next Play could take up the saved run again instead of beginning another one.
  Saved<GameStateSaveData>().Abort();
  Play();
  EXPECT_NE(state.stageData().value->boss3Ref.Path(), lastBoss) << "the next run is like any other";
}

TEST_F(TutorialTest, WaitsForNobodyForEver) {
  Disarm();
  // The hero has to live through about two minutes in which he does nothing: 99 + 2 + 15 + 7 = 123
  // s.
  hero().ReplaceInvulnerable(state.time().value, 1e6f);
  StepSeconds(99);
  EXPECT_EQ(state.tutorial().value, 1);
  // The first step gives up waiting for a walk somewhere between 99 and 101 s.
  StepSeconds(2);
  EXPECT_EQ(state.tutorial().value, 2);
  StepSeconds(15);
  EXPECT_EQ(CountEnemies(), 0);
  StepSeconds(7);
  EXPECT_FALSE(state.hasTutorial());
}

}  // namespace
