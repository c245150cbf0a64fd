#include "engine/world/LineRenderer.h"
#include "run/spells/MovingSpellTest.h"
#include "run/spells/evolved/Unoffered.h"

using enum SkillType;

namespace {

using UnofferedSpellsTest = MovingSpellTest;

// From an icicle to the nearest four, one after the other.
TEST_F(UnofferedSpellsTest, LightningLeapsOnFromIcicles) {
  Use<ChainsiclesActivationSystem>();
  GameEntity &chain = Learn(CHAINLIGHTNING, 3), &icicles = Learn(ICICLERAIN, 3);
  Fuse(CHAINSICLES, chain, icicles);
  std::vector<GameEntity*> row;
  for (int i = 1; i <= 6; i++) row.push_back(&AddClose(static_cast<float>(i)));
  Go(1);
  Go(0.1f);
  ASSERT_EQ(CountShown(ICICLERAIN), 1);  // half of three
  GameEntity& icicle = *Objects(ICICLERAIN).at(0);
  EXPECT_NEAR(icicle.damage().value, 20, 1e-5);
  Go(0.01f);
  icicle.ReplacePosition({0, 0, 0});
  icicle.gettingDestroyed(true);
  Pass();
  GameEntity& lightning = *Objects(CHAINLIGHTNING).at(0);
  GiveBody(lightning);
  auto* line = lightning.visual().gameObject->Add<engine::LineRenderer>();
  lightning.AddLineRenderer(engine::List<engine::Ref<engine::LineRenderer>>{line});
  Pass();
  for (size_t i = 0; i < row.size(); i++) EXPECT_EQ(PendingDamage(*row[i]), i < 4 ? 10 : 0);
}

// Three blasts to each side, a tenth of a second apart. The next shield comes a cooldown after the break.
TEST_F(UnofferedSpellsTest, ABrokenShieldBlastsToFourSides) {
  Use<ShieldBlastActivationSystem, ShieldBlastBreakSystem>();
  GameEntity &shield = Learn(FROSTSHIELD, 1), &blast = Learn(ARCANEBLAST, 3);
  Fuse(SHIELDBLAST, shield, blast);
  Go(0.1f);
  EXPECT_EQ(hero.shield().value, 10);
  Go(4);
  hero.RemoveShield();
  Pass();
  EXPECT_EQ(CountWaiting(ARCANEBLAST), 12);
  Go(0.05f);
  const std::vector<GameEntity*> first = Objects(ARCANEBLAST);
  ASSERT_EQ(first.size(), 4);
  EXPECT_NEAR(first[0]->position().value.y, 2.5f, 1e-4);
  EXPECT_NEAR(first[1]->position().value.x, -2.5f, 1e-4);
  EXPECT_NEAR(first[2]->position().value.y, -2.5f, 1e-4);
  EXPECT_NEAR(first[3]->position().value.x, 2.5f, 1e-4);
  for (const GameEntity* each : first) {
    EXPECT_GT(glm::dot(each->rotation().value, each->position().value), 2) << "each looks away from him";
  }
  EXPECT_FALSE(hero.hasShield());
  Go(1.8f);
  EXPECT_FALSE(hero.hasShield());
  Go(0.2f);
  EXPECT_TRUE(hero.hasShield());
}

}  // namespace
