/*
 * Follows things and creatures from the moment they are marked as getting destroyed until their
 * view is gone, and checks how long that takes, what is seen meanwhile and whether the look
 * returns to its pool. The tests keep references to the view and its parts before the mark is set,
 * because the entity can't be asked for them afterwards. Some cases pause the run to tell game
 * time from real time. The last two tests put a faulty entity beside a sound one, which must go on
 * undisturbed.
 */
#include <set>

#include "engine/core/Log.h"
#include "engine/core/SceneObject.h"
#include "engine/world/Animator.h"
#include "engine/world/Camera.h"
#include "engine/world/Picture.h"
#include "engine/world/Screen.h"
#include "run/RunGame.h"
#include "run/world/Exits.h"
#include "run/world/PoolManager.h"
#include "run/world/VisualReferences.h"

using namespace engine;

namespace {

class ExitsTest : public RunGame {
 protected:
  // The marks are pointers to the entity's setters, so a table row can name the kinds of thing it
  // wants; each is called with true. The view comes only with a later step.
  GameEntity& Make(const char* look, std::initializer_list<void (GameEntity::*)(bool)> marks) {
    GameEntity& thing = *game.CreateEntity();
    thing.AddPosition({2, 2, 0});
    thing.AddDirection({1, 0, 0});
    thing.AddPrefab(look);
    for (const auto mark : marks) (thing.*mark)(true);
    return thing;
  }
  // The pool's object must exist already, since the result of the search is used unchecked. Call
  // it after something with this look has been shown.
  static int CountPooled(const char* look) {
    return SceneObject::Find(std::string(look) + "_PoolObjects")->ChildCount();
  }
};

TEST_F(ExitsTest, EachThingGoesInItsTimeAndWay) {
  using E = GameEntity;
  struct Case {
    std::initializer_list<void (E::*)(bool)> marks;
    float seconds;
    bool isPooled = true, isUnscaled = false;
    Exit how = Exit::Stay;  // how a thing without marks of its own ends
  };
  // Rows without marks state their exit themselves; rows with marks rely on the time and way that
  // belong to that kind of thing.
  const Case cases[] = {
      {{}, 0.25f},
      {{}, 0.15f, true, true, Exit::Shrink},
      {{}, 0.15f, true, false, Exit::ShrinkVisual},
      {{}, 0.5f, true, false, Exit::ShrinkAndMove},
      {{}, 1, false, true, Exit::StopParticles},
      {{&E::isEnemyMovingZones}, 0.5f, false},
      {{&E::isEnemyBombs}, 1.5f, false},
      {{&E::isEnemyPoisonZone}, 5},
      {{&E::isPowerup}, 0},
      {{&E::isSword}, 0},
      {{&E::isBossSkill}, 0, false},
  };
  Play();
  int number = 0;
  for (const Case& each : cases) {
    SCOPED_TRACE(number++);
    GameEntity& thing = Make("Frostbolt", each.marks);
    // A marked thing gets no such component, or the test would measure its own numbers instead of
    // those of the kind.
    if (each.marks.size() == 0) thing.AddLeaves(each.how, each.seconds, 1, !each.isPooled, each.isUnscaled, false);
    Step();
    ASSERT_TRUE(thing.hasVisual());
    const Ref<SceneObject> visual = thing.visual().gameObject, view = thing.view().gameObject;
    const int pooled = CountPooled("frostbolt");
    // The view is checked shortly before and shortly after its time. For 0.15 s the margin is
    // 0.03, so it must be there at 0.12 and gone at 0.2; for 5 s it is capped at 0.1.
    const float margin = std::min(0.1f, 0.2f * each.seconds);
    thing.gettingDestroyed(true);
    // An unscaled exit has to run on during the pause. Any other must wait: after three paused
    // seconds the view still stands, unless it goes at once, and its time starts to count only
    // when the run goes on.
    run().Pause();
    if (each.isUnscaled) {
      StepSeconds(each.seconds - margin);
    } else {
      StepSeconds(3);
      EXPECT_EQ(static_cast<bool>(view), each.seconds > 0);
      run().Unpause();
      StepSeconds(each.seconds - margin);
    }
    EXPECT_EQ(static_cast<bool>(view), each.seconds > 0);
    EXPECT_EQ(static_cast<bool>(visual), each.seconds > 0);
    StepSeconds(2 * margin + 0.02f);
    run().Unpause();
    EXPECT_FALSE(view);
    EXPECT_FALSE(visual);
    // Compared with the count taken while the thing was in use, so looks already lying in the pool
    // don't matter.
    EXPECT_EQ(CountPooled("frostbolt") - pooled, each.isPooled ? 1 : 0);
  }
}

TEST_F(ExitsTest, WhoIsHitAndFallsMovesSo) {
  Play();
  Disarm();
  GameEntity& creature = AddCreature({4, 0, 0});
  StepSeconds(0.5);
  const Ref<Animator> animator = creature.animator().value;
  creature.ReplaceEmission(1);
  Step();
  EXPECT_EQ(animator->State(), "Damage");
  // Long enough for the first hit's movement to end, but not its white flash. A second hit within
  // the flash must not start the movement again, neither at once nor later.
  StepSeconds(0.22);
  creature.ReplaceEmission(1);  // the enemy is still white from a hit
  Step();
  EXPECT_NE(animator->State(), "Damage");
  StepSeconds(0.5);
  EXPECT_NE(animator->State(), "Damage");
  // Kept now, as the view outlives the mark for a while and shows the fall.
  const Ref<SceneObject> view = creature.view().gameObject;
  const float x = view->Position().x;
  creature.gettingDestroyed(true);
  Step(2);
  ASSERT_TRUE(animator);
  EXPECT_EQ(animator->State(), "Die");
  EXPECT_GT(view->Position().x, x);
}

TEST_F(ExitsTest, TheMarkBelowAnEliteGoesBeforeHim) {
  Play();
  for (int use = 0; use < 2; use++) {  // the second elite comes from the pool
    GameEntity& elite = AddCreature({4, 0, 0}, "enemies/elite-bear");
    Step(2);
    const Ref<SceneObject> mark = elite.visualReferences().value->mark;
    ASSERT_TRUE(mark);
    // On the second pass this proves that the mark, shrunk to 0 by the previous exit, has its full
    // size back.
    EXPECT_EQ(mark->LocalScale().x, 1);
    elite.gettingDestroyed(true);
    // The mark has shrunk to nothing while it still exists, so it vanishes ahead of the body.
    StepSeconds(0.2);
    ASSERT_TRUE(mark);
    EXPECT_EQ(mark->LocalScale().x, 0);
    StepSeconds(1);
  }
}

TEST_F(ExitsTest, ABossFallsWhereThePlayerSeesIt) {
  Play();
  GameEntity& boss = AddCreature(hero().position().value + Vec3(3, 40, 0));
  boss.isBoss(true);
  Step(2);
  const Ref<SceneObject> view = boss.view().gameObject;
  boss.gettingDestroyed(true);
  StepSeconds(0.7);
  ASSERT_TRUE(view);
  const Vec3 way = view->Position() - hero().position().value;
  EXPECT_NEAR(way.x, 3, 0.1f);
  // He died 40 units above the hero, too far off to be seen; within 0.7 s his view has been
  // brought to between 5 and 15, with x unchanged.
  EXPECT_TRUE(way.y > 5 && way.y < 15) << way.y;
  // The camera normally keeps the hero in the middle of the screen, so more than three pixels off
  // means that it shakes.
  const auto isShaking = [this] {
    const Vec2 seen(Camera::Main()->WorldToScreen(hero().position().value));
    return glm::distance(seen, Screen::Size() / 2.0f) > 3;
  };
  // This makes 1.9 s since his death, just before the burst; the next 0.2 s take it past that
  // moment.
  StepSeconds(1.2);
  EXPECT_FALSE(isShaking());
  StepSeconds(0.2);
  EXPECT_FALSE(view);
  EXPECT_TRUE(isShaking()) << "he bursts";
}

TEST_F(ExitsTest, AHordeDoesNotMarchInStep) {
  Play();
  std::set<float> poses;
  for (int i = 0; i < 5; i++) AddCreature({6, static_cast<float>(2 * i), 0});
  Step(2);
  for (const GameEntity* each : game.GetGroup(GameMatcher::Enemy).All()) {
    poses.insert(each->visual().gameObject->Need<Picture>()->pose.offset.y);
  }
  // At least four of the five must differ in height at the same moment.
  EXPECT_GT(poses.size(), 3);
}

// A faulty entity is logged and ends; all others do so as well.
TEST_F(ExitsTest, AFaultyOneStopsNobodyElse) {
  Play();
  const Log::Capture log;
  GameEntity &faulty = AddCreature({4, 0, 0}), &other = AddCreature({-4, 0, 0});
  Step();
  // Without its renderer this creature can't leave in the usual way, though its entity still has
  // to go.
  faulty.renderer().value->Destroy();
  Step();
  faulty.gettingDestroyed(true);
  other.gettingDestroyed(true);
  Step(2);
  EXPECT_EQ(game.GetGroup(GameMatcher::Enemy).Count(), 0);
}

// A faulty look or body doesn't keep the others from theirs, either.
TEST_F(ExitsTest, WhoComesInAFrameWithAFaultyOneIsSeenAndMoves) {
  Play();
  const Log::Capture log;
  GameEntity& faulty = Make("Frostbolt", {&GameEntity::isChannelLightning});  // this look has no place for the hit
  faulty.AddPhysicsPrefab("run/physics/nowhere");
  GameEntity& other = AddCreature({6, 0, 0});
  StepSeconds(0.5);
  ASSERT_TRUE(other.hasVisual() && other.hasRigidbody());
  // He started at x = 6, so having come nearer proves that he has a working body as well as a
  // look.
  EXPECT_LT(other.position().value.x, 5.9f);
}

}  // namespace
