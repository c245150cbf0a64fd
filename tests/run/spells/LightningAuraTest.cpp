#include "engine/physics/Body.h"
#include "run/RunGame.h"
#include "run/flow/Perks.h"
#include "run/spells/SpellTrial.h"

using engine::Vec2;

namespace {

class LightningAuraTest : public RunGame {};

TEST_F(LightningAuraTest, LiesAroundTheHeroAndGrowsWithItsLevel) {
  Play();
  GameEntity& aura = SpellTrial::Arm(SkillType::LIGHTNINGAURA, 0);
  Step(3);
  const Vec2 start = Vec2(hero().position().value);
  Press({400, 500});
  Move({480, 500});
  float before = 0;
  for (const int level : {0, 5}) {
    aura.ReplaceLevel(level);
    StepSeconds(0.5);
    const float size = aura.size().value;
    EXPECT_GT(size, before);
    EXPECT_FLOAT_EQ(aura.physicsGO().gameObject->LocalScale().x, size);
    EXPECT_FLOAT_EQ(aura.visual().gameObject->LocalScale().x, size);
    EXPECT_LT(glm::distance(aura.rigidbody().value->Position(), Vec2(hero().position().value)), 0.2f);
    before = size;
  }
  EXPECT_GT(glm::distance(aura.rigidbody().value->Position(), start), 3);
}

// This holds for all lasting attacks, also for those on the hero.
TEST_F(LightningAuraTest, HurtsAsMuchOnASlowDevice) {
  Play();
  GameEntity& aura = SpellTrial::Arm(SkillType::LIGHTNINGAURA, 0);
  AddCreature(hero().position().value + engine::Vec3(0, 1.5f, 0)).ReplaceSpeed(0);
  hero().ReplaceCritChance(-100);  // so that luck doesn't decide
  Step(5);
  std::vector<double> damages;
  for (const int rate : {20, 30, 60, 144}) {
    aura.ReplaceLevel(0);  // the level that it has: restarts its clock
    StepSeconds(20, 1.0 / rate);
    damages.push_back(GetEntityWithId(state, aura.dpsMeterId().value)->damage().value);
  }
  for (const double damage : damages) EXPECT_NEAR(damage / damages[0], 1, 0.03);
  EXPECT_GT(damages[0], 0);
}

TEST_F(RunGame, TheCircleOfTheEnchantedSetGoesWithTheHero) {
  Play();
  Perks::Find("HexSetBonus")(game, 2);
  Press({400, 500});
  Move({480, 500});
  StepSeconds(1);
  EXPECT_GT(hero().position().value.x, 3);
  const Vec2 place(game.projectileAuraEntity()->view().gameObject->Position());
  EXPECT_LT(glm::distance(place, Vec2(hero().position().value)), 0.2f);
}

}  // namespace
