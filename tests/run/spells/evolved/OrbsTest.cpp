#include "run/spells/MovingSpellTest.h"
#include "run/spells/Spells.h"
#include "run/spells/Ways.h"
#include "run/spells/evolved/Orbs.h"

using enum SkillType;

namespace {

using EvolvedOrbsTest = MovingSpellTest;

// With 2 seconds for a ring they open 0.8 seconds apart, around each orb in turn.
TEST_F(EvolvedOrbsTest, OnePulsingOrbAfterTheOtherOpensARing) {
  Use<FrostOrbsActivationSystem, PulsingOrbsActivationSystem>();
  hero.ReplaceExtraRadius(1);
  ActiveSkillData& circle = Define(FIRECIRCLE);
  circle.baseDuration = 2;
  circle.baseSize = 3;
  circle.UpdateData();
  GameEntity &orbs = Learn(FROSTORBS, 2), &rings = AddSkill(FIRECIRCLE), &enemy = AddClose(5);
  Go(0.1f);
  EXPECT_EQ(CountShown(FROSTORBS), 2);
  orbs.ReplaceSize(2);
  Fuse(PULSINGORBS, orbs, rings);
  Go(0.1f);
  const std::vector<GameEntity*> four = Objects(FROSTORBS);
  ASSERT_EQ(four.size(), 4);  // the two before are gone
  for (const GameEntity* orb : four) EXPECT_NEAR(glm::length(orb->distanceToPlayer().value), 6, 1e-5);

  std::map<int, std::pair<int, long>> opened;  // by the ring: its orb, and when, in tenths of a second
  for (int i = 0; i <= 34; i++) {
    enemy.isFireCircleImmunity(true);
    Go(0.1f);
    for (const GameEntity* ring : Objects(FIRECIRCLE)) opened.try_emplace(ring->id().value, ring->targetEntity().id, i);
    // Who was hit in the last round can be hit again.
    EXPECT_EQ(enemy.isFireCircleImmunity(), i != 0 && i != 32) << i;
  }
  ASSERT_EQ(opened.size(), 5);
  size_t count = 0;
  for (const auto& [ring, opening] : opened) {
    EXPECT_EQ(opening.first, four[count % 4]->id().value);
    EXPECT_NEAR(opening.second, 8 * count++, 1);
  }
  GameEntity &ring = *Objects(FIRECIRCLE).back(), &orb = *four[0];
  Go(0.1f);
  Go(0.1f);
  EXPECT_LT(glm::distance(PlaceOf(ring), PlaceOf(orb)), 0.5f);
  EXPECT_NEAR(ring.visual().gameObject->LocalScale().x, 3 * Ways::AgeOf(ring), 1e-4);  // in the first of 2 seconds
}

}  // namespace
