/*
 * Checks how creatures, the hero's followers and shots move, by setting components on entities,
 * letting frames pass and reading the physics body or the position. Several tests repeat the same
 * move with different frame lengths, because the result must not depend on the device. Where a
 * creature's own walk would blur a result, its direction is fixed or its farthest point is taken.
 */
#include "engine/physics/Body.h"
#include "run/RunGame.h"
#include "run/combat/Hits.h"
#include "run/world/Movement.h"

using namespace engine;

namespace {

class MovementTest : public RunGame {};

TEST_F(MovementTest, APushFadesInAQuarterOfASecond) {
  for (const double delta : {1.0 / 20, 1.0 / 144}) {
    // The second pass goes on in the run that the first one started.
    if (!*GameController::instance) Play();
    GameEntity& creature = AddCreature({8, 0, 0});
    Step(2);
    creature.ReplaceKnockback(8, 0);
    creature.ReplaceMagnitude(8);
    creature.rigidbody().value->mass = 10;
    StepSeconds(0.1, delta);
    // The push loses 32 a second: after 0.1 s it has fallen from 8 to 4.8, and after 0.25 s it is
    // spent.
    EXPECT_NEAR(creature.knockback().xValue, 8 - 3.2f, 0.3f);
    EXPECT_GT(creature.rigidbody().value->velocity.x, 0);
    StepSeconds(0.25, delta);
    // With 0.35 s gone the push must have cleaned up after itself: its components are removed, the
    // mass is 1 again instead of 10, and the creature walks back towards the hero.
    EXPECT_FALSE(creature.hasKnockback() || creature.hasMagnitude());
    EXPECT_EQ(creature.rigidbody().value->mass, 1);
    EXPECT_LT(creature.rigidbody().value->velocity.x, 0);
    creature.gettingDestroyed(true);
  }
}

TEST_F(MovementTest, APushCarriesAsFarOnAnyDevice) {
  Play();
  for (const double rate : {20, 60, 144}) {
    GameEntity& creature = AddCreature({8, 0, 0});
    Step(2);
    const float start = creature.rigidbody().value->Position().x;
    Hits::Push(creature, {8, 0});
    // The farthest point counts, as the creature turns back as soon as the push is over.
    float farthest = start;
    // A third of a second, rounded up to whole frames, covers the quarter that a push lasts: 7
    // frames at a rate of 20.
    for (int i = 0; i < rate / 3; i++) {
      Step(1, 1 / rate);
      farthest = std::max(farthest, creature.rigidbody().value->Position().x);
    }
    // A speed of 8 that fades evenly to 0 in 0.25 s carries 8 * 0.25 / 2 = 1 unit. Adding up
    // speeds frame by frame without care would give another distance at 20 frames than at 144.
    EXPECT_NEAR(farthest - start, 1, 0.03) << rate;
    creature.gettingDestroyed(true);
    Step(2);
  }
}

TEST_F(MovementTest, WhatFollowsTheHeroIsWhereHeIs) {
  Play();
  GameEntity &bodiless = *game.CreateEntity(), &other = AddCreature({5, 0, 0});
  bodiless.AddPosition({5, 0, 0});
  Step(2);
  other.isEnemy(false);
  // One follower has only a position and must match the hero's exactly; the other has a body,
  // which collides with his, so it only has to be near.
  for (GameEntity* each : {&bodiless, &other}) each->isFollowPlayer(true);
  for (const Vec2 place : {Vec2(0, 2), Vec2(1, -2)}) {
    hero().rigidbody().value->SetPosition(place);
    Step(4);
    EXPECT_EQ(Vec2(bodiless.position().value), place);
    EXPECT_LT(glm::distance(other.rigidbody().value->Position(), place), 1) << "they push each other";
  }
}

TEST_F(MovementTest, EachWalksAtHisSpeed) {
  struct Case {
    std::initializer_list<void (GameEntity::*)(bool)> marks;
    float speed;
    bool isSlowed = false;
  };
  // The plain speed is 3.75. Slowed halves it, and the elite setting of 150 below makes it 5.625.
  // Being in range stops only a ranged creature, as the last two rows show.
  const Case cases[] = {{{}, 3.75f},
                        {{}, 1.875f, true},
                        {{&GameEntity::isElite}, 5.625f},
                        {{&GameEntity::isCasting}, 0},
                        {{&GameEntity::isFrozen}, 0},
                        {{&GameEntity::isRanged, &GameEntity::isInRange}, 0},
                        {{&GameEntity::isInRange}, 3.75f}};
  orvell::OrvellFramework::Settings().eliteMovementSpeed = 150;
  Play();
  for (const Case& each : cases) {
    GameEntity& creature = AddCreature({8, 0, 0});
    for (const auto mark : each.marks) (creature.*mark)(true);
    creature.AddRange(20);
    if (each.isSlowed) creature.AddSlowed(1000);
    Step(3);
    creature.ReplaceDirection({-1, 0, 0});
    // Keeps the direction just set from being turned towards the hero, so the whole speed lies on
    // x.
    creature.isIgnoreDirection(true);
    Step();
    EXPECT_NEAR(creature.rigidbody().value->velocity.x, -each.speed, 0.01f) << (&each - cases);
    creature.gettingDestroyed(true);
    Step();
  }
}

// Boxes and ground depend on the field in which he stands.
TEST_F(MovementTest, TheFieldThatHeIsInIsKnown) {
  Play();
  const Vec2 size = game.coordinateSize().size;
  // Negative fields are included, as rounding towards zero would go wrong there, and the last one
  // leads back to the start.
  for (const IVec2 field : {IVec2(1, 0), {1, 1}, {-2, 1}, {-2, -1}, {0, 0}}) {
    hero().rigidbody().value->SetPosition(Vec2(field) * size);
    Step(4);
    EXPECT_EQ(IVec2(hero().coordinate().x, hero().coordinate().y), field);
  }
}

TEST_F(MovementTest, WhoeverHuntedTurnsAwayWhenTheHeroFalls) {
  Play();
  GameEntity& creature = AddCreature({6, 0, 0});
  StepSeconds(0.6);
  // From x = 6 the way to the hero is about -1 on x; after his death the same creature must face
  // the opposite way.
  EXPECT_LT(creature.direction().value.x, -0.9f);
  hero().isDead(true);
  StepSeconds(0.6);
  EXPECT_GT(creature.direction().value.x, 0.9f);
}

TEST_F(MovementTest, AnAimedShotFliesAlongTheGround) {
  Play();
  GameEntity& shot = *game.CreateEntity();
  shot.isProjectile(true);
  shot.AddPosition({3, 0, 0});
  shot.AddDirection({0.6f, 0, 0.8f});
  Step();
  // The height is dropped and the rest brought back to length 1. Left at (0.6, 0, 0) the shot
  // would fly at 0.6 of its speed.
  EXPECT_EQ(shot.direction().value, Vec3(1, 0, 0));
}

TEST_F(MovementTest, HeavyCreaturesDoNotCarryAStandingHeroAway) {
  Play();
  Disarm();
  // Thirty heavy creatures come from an arc of 0 to 116 degrees and not from all around, so their
  // pushes add up instead of cancelling out.
  for (int i = 0; i < 30; i++) AddCreature(RotateAround({6, 0, 0}, Vec3(0), 4.0f * static_cast<float>(i))).AddMass(3);
  StepSeconds(8);
  EXPECT_LT(glm::length(hero().position().value), 0.1f);
}

}  // namespace
