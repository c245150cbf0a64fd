#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Unoffered.h"

using enum SkillType;

namespace {

using UnofferedSpellsTest = MovingSpellTest;

// Lightning leaps from an icicle to the nearest four, one after the other.
TEST_F(UnofferedSpellsTest, LightningLeapsOnFromIcicles) {
  Use<ChainsiclesActivationSystem>();
  GameEntity &chain = Learn(CHAINLIGHTNING, 3), &icicles = Learn(ICICLERAIN, 3);
  Fuse(CHAINSICLES, chain, icicles);
  std::vector<GameEntity*> row;
  for (int i = 1; i <= 6; i++) row.push_back(&AddClose(static_cast<float>(i)));
  Go(1);
  Go(0.1f);
  ASSERT_EQ(CountShown(ICICLERAIN), 1);  // half of the three icicles
  GameEntity& icicle = *Objects(ICICLERAIN).at(0);
  Go(0.01f);
  icicle.ReplacePosition({0, 0, 0});
  icicle.gettingDestroyed(true);
  Pass();
  GameEntity& lightning = *Objects(CHAINLIGHTNING).at(0);
  GiveBody(lightning);
  Draw(lightning);
  Pass();
  for (size_t i = 0; i < row.size(); i++) EXPECT_EQ(PendingDamage(*row[i]), i < 4 ? 10 : 0);
}

// The shield's blasts face away from the hero. The next shield comes a cooldown after it breaks.
TEST_F(UnofferedSpellsTest, ABrokenShieldComesAgain) {
  Use<ShieldBlastActivationSystem, ShieldBlastBreakSystem>();
  GameEntity &shield = Learn(FROSTSHIELD, 1), &blast = Learn(ARCANEBLAST, 3);
  Fuse(SHIELDBLAST, shield, blast);
  Go(0.1f);
  EXPECT_EQ(hero.shield().value, 10);
  Go(4);
  hero.RemoveShield();
  Pass();
  Go(0.05f);
  ASSERT_EQ(CountShown(ARCANEBLAST), 4);
  for (const GameEntity* each : Objects(ARCANEBLAST)) {
    EXPECT_GT(glm::dot(each->rotation().value, each->position().value), 2);
  }
  Go(1.8f);
  EXPECT_FALSE(hero.hasShield());
  Go(0.2f);
  EXPECT_TRUE(hero.hasShield());
}

}  // namespace
