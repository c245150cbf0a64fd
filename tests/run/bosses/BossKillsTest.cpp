/*
 * Kills bosses one after another and checks what their death brings: healing for the hero, and a
 * push or an end for whatever is still around.
 */
#include "run/bosses/BossKills.h"
#include "run/combat/CombatTest.h"

namespace {

class BossKillsTest : public CombatTest {
 protected:
  BossKillsTest() {
    Use<BossKillTimeSystem, BossKillHealSystem, BossKillDestroyEnemiesSystem>();
    // A value that no kill here sets, so that an unchanged time can be told apart.
    state.ReplaceBossKillTime(-10);
  }
  void KillBoss(bool isOfEncounter = false) {
    GameEntity& boss = AddEnemy({0, 0, 0});
    boss.isBoss(true);
    boss.isBossEncounter(isOfEncounter);
    boss.gettingDestroyed(true);
    // The systems react while he is marked; only then is he removed, so that the next kill counts
    // by itself.
    Pass();
    boss.Destroy();
  }
};

TEST_F(BossKillsTest, HealWhoHasLearnedOrWearsIt) {
  const struct {
    const char* name;
    float talent;  // percent that the talent heals
    bool hasGloves;
    double healed;
  } cases[] = {{"neither", 0, false, 0}, {"talent", 20, false, 20}, {"gloves", 0, true, 50}, {"both", 20, true, 70}};
  // Talent and gloves add up, 20 + 50 = 70, and the boss of an encounter heals as much as any
  // other.
  for (const auto& each : cases) {
    for (const bool isOfEncounter : {false, true}) {
      game.ReplaceTalentDrain(each.talent);
      game.hasGlove4_1(each.hasGloves);
      hero.ReplaceHealed(0);
      KillBoss(isOfEncounter);
      EXPECT_NEAR(hero.healed().value, each.healed, 1e-4) << each.name;
    }
  }
}

TEST_F(BossKillsTest, PushEverybodyOutOfTheCage) {
  game.isBossCage(true);
  game.bossCageEntity()->AddPosition({5, 0, 0});
  // They stand ten to the right of the cage's centre, so the push goes along x alone: (50, 0).
  GameEntity &walker = AddEnemy({15, 0, 0}), &caster = AddEnemy({15, 0, 0}), &wasp = AddEnemy({15, 0, 0}),
             &shot = AddAttack(1);
  caster.isCasting(true);
  wasp.isSwarm(true);
  shot.isBossSkill(true);
  // The boss of an encounter leaves the time, the enemies and the shots as they are.
  KillBoss(true);
  EXPECT_EQ(state.bossKillTime().value, -10);
  EXPECT_FALSE(walker.hasKnockback() || wasp.gettingDestroyed() || shot.gettingDestroyed());
  KillBoss();
  EXPECT_EQ(state.bossKillTime().value, 10);
  EXPECT_EQ(engine::Vec2(walker.knockback().xValue, walker.knockback().yValue), engine::Vec2(50, 0));
  EXPECT_EQ(walker.magnitude().value, 50);
  // Whoever is casting isn't pushed.
  EXPECT_FALSE(caster.hasKnockback());
  EXPECT_TRUE(wasp.gettingDestroyed() && shot.gettingDestroyed());
}

}  // namespace
