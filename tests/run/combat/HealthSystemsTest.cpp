/*
 * Sets health, healing, kills or walked distance, runs the health systems and reads what became of
 * health, counters and marks of death. The fixture puts the systems for the maximum, for healing
 * and for death to use, and single tests add those for steps or regeneration. Nobody is killed by
 * a blow: health is set to 0 and the next pass draws the consequences, which differ for enemies,
 * boxes and the hero.
 */
#include "player/progress/CustomEventTracker.h"
#include "player/skills/Buffs.h"
#include "run/combat/CombatTest.h"
#include "run/combat/HealthSystems.h"
#include "run/spells/PassiveSkills.h"

using namespace engine;

namespace {

using E = GameEntity;

class HealthSystemsTest : public CombatTest {
 protected:
  HealthSystemsTest() {
    // Both counters start at 0, so the test of ranks can compare them with plain totals.
    state.ReplaceBossKilled(0);
    state.ReplaceSpecialEnemiesKilled(0);
    Use<AddMaxHealthSystem, HealSystem, HealthSystem>();
  }
  void Kill(E& entity) {
    entity.ReplaceHealth(0);
    Pass();
  }
};

TEST_F(HealthSystemsTest, TheHeroHealsUpToHisMost) {
  struct Case {
    const char* name;
    double before, healed, after;
    const char* shown;
    GameplayDebuff debuff = GameplayDebuff::None;
  };
  const Case cases[] = {{"more than he lacks", 95, 20, 100, "5"},
                        {"he lacks nothing", 100, 20, 100, ""},
                        {"less than he lacks", 50, 20, 70, "20"},
                        {"nothing", 50, 0, 50, ""},
                        {"next to nothing", 50, 0.9, 50.9, ""},  // less than 1 isn't shown as a number
                        {"in a run without healing", 50, 20, 50, "", GameplayDebuff::Doomed}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.name);
    game.ReplaceGameplayDebuff(each.debuff);
    hero.ReplaceHealth(each.before);
    hero.ReplaceHealed(each.healed);
    Pass();
    EXPECT_EQ(hero.health().value, each.after);
    // Healing is used up even when he lacks nothing, so it can't be saved for later. Only in the
    // doomed run does it stay as it was.
    EXPECT_EQ(hero.healed().value, each.debuff == GameplayDebuff::Doomed ? each.healed : 0);
    const auto text = state.GetGroup(GameStateMatcher::Proc).Single();
    EXPECT_EQ(text ? text->proc().str : "", each.shown);
    // Each case must find only its own text, so the one just read is removed.
    if (text) text->Destroy();
  }
}

// A run that goes on with 5070 kills doesn't begin with half his health.
TEST_F(HealthSystemsTest, EachHundredKillsAndFortyUnitsHealOnce) {
  Use<StepHealSystem>();
  hero.ReplaceKillCount(5070);
  hero.AddTotalDistanceWalked(4010);
  hero.ReplaceHealth(50);
  game.hasGlove2_1(true);
  game.hasBoot3_2(true);
  const auto healed = [this] {
    // With several passes per reading, a step that healed again in each pass would show up as too
    // much health.
    Pass(3);
    return std::lround(hero.health().value) - 50;
  };
  EXPECT_EQ(healed(), 0);
  hero.ReplaceKillCount(5099);
  EXPECT_EQ(healed(), 0);
  // From 5070 to 5210 he passes 5100 and 5200, which heals twice. At 5099 he had passed neither.
  hero.ReplaceKillCount(5210);
  EXPECT_EQ(healed(), 2);
  // 4010 lies above 4000, and 4041 is just beyond the next multiple of 40, which is 4040, so this
  // heals once.
  hero.ReplaceTotalDistanceWalked(4041);
  EXPECT_EQ(healed(), 3);
  hero.ReplaceTotalDistanceWalked(0);  // the distance begins anew after a lesson
  EXPECT_EQ(healed(), 3);
  // There are twelve full forties in 500, but they lie below the distance already paid for and
  // heal nothing.
  hero.ReplaceTotalDistanceWalked(500);
  EXPECT_EQ(healed(), 3);
}

TEST_F(HealthSystemsTest, KillsAreCountedByRank) {
  struct Quest : std::enable_shared_from_this<Quest> {
    void Count(CustomEventType type, int amount, bool) { heard.emplace_back(type, amount); }
    std::vector<std::pair<CustomEventType, int>> heard;
  };
  using enum CustomEventType;
  const auto quest = std::make_shared<Quest>();
  for (const auto type : {DefeatXEnemies, DefeatXElites, DefeatXBosses}) {
    CustomEventTracker::Subscribe(type, quest.get(), &Quest::Count);
  }
  for (const Flag rank :
       {static_cast<Flag>(&E::isEnemy), static_cast<Flag>(&E::isElite), static_cast<Flag>(&E::isBoss)}) {
    E& enemy = AddEnemy({3, 0, 0});
    (enemy.*rank)(true);
    Kill(enemy);
    EXPECT_TRUE(enemy.gettingDestroyed());
  }
  // A box dies like an enemy but counts for nothing: the kills stay at 3 and no event is heard.
  E& box = Add({3, 0, 0});
  Kill(box);
  EXPECT_TRUE(box.gettingDestroyed());
  EXPECT_EQ(hero.killCount().value, 3);
  EXPECT_EQ(state.bossKilled().value, 1);
  // The elite and the boss both count as special, while the boss is also counted on his own.
  EXPECT_EQ(state.specialEnemiesKilled().value, 2);
  // One event for each kill: an elite or a boss isn't also reported as an ordinary enemy.
  EXPECT_EQ(quest->heard, (std::vector<std::pair<CustomEventType, int>>{
                              {DefeatXEnemies, 1}, {DefeatXElites, 1}, {DefeatXBosses, 1}}));
}

TEST_F(HealthSystemsTest, DeathMayBeCheatedOnce) {
  game.hasRuzazo_2(true);
  hero.ReplacePermaDamage(1);
  hero.ReplaceBonusDamageMultiplier(1);
  Kill(hero);
  EXPECT_FALSE(hero.isDead());
  EXPECT_EQ(hero.invulnerable().duration, 10);
  EXPECT_FLOAT_EQ(hero.bonusDamageMultiplier().value, 1.1f);
  // A pass alone doesn't kill him, although his health is still 0. Only setting his health anew,
  // as Kill does, counts as the next death.
  Pass();
  EXPECT_FALSE(hero.isDead());
  Kill(hero);
  EXPECT_TRUE(hero.isDead());
  // Unlike enemies and boxes, the dead hero isn't destroyed; he is only marked as dead.
  EXPECT_FALSE(hero.gettingDestroyed());
}

// He survives without health, and then regenerates as always.
TEST_F(HealthSystemsTest, WhoCheatedDeathRecovers) {
  game.hasRuzazo_2(true);
  hero.ReplacePermaDamage(1);
  hero.ReplaceBonusDamageMultiplier(1);
  hero.ReplaceHpRegen(0.05f);
  Kill(hero);
  EXPECT_EQ(hero.health().value, 0);
  // Regeneration joins only now, so that the health of 0 right after the cheated death could be
  // read first.
  Use<HPRegenActivationSystem>();
  for (int frame = 0; frame < 50; frame++) {
    Step();
    Pass();
  }
  EXPECT_FALSE(hero.isDead());
  EXPECT_NEAR(hero.health().value, 5, 0.2);
}

// A rule of the run kills him. Healing in the same frame comes too late.
TEST_F(HealthSystemsTest, WhoIsStruckDownFallsAlsoWhenHeHasCheatedDeath) {
  game.isRuzazoCheatedDeath(true);
  // As long as he is invulnerable, striking him down does nothing. That is why it is done twice,
  // before and after the removal.
  hero.AddInvulnerable(0, 1);
  StrikeDown(hero, "");
  EXPECT_EQ(hero.health().value, 100);
  hero.RemoveInvulnerable();
  StrikeDown(hero, "");
  for (int pass = 0; pass < 2; pass++) {
    hero.ReplaceHealed(5);
    Pass();
    EXPECT_TRUE(hero.isDead());
    EXPECT_EQ(hero.health().value, 0);
  }
}

TEST_F(HealthSystemsTest, HealthAloneIsTheMost) {
  E& thing = Add({3, 0, 0});
  thing.AddHealth(12);
  // The first pass takes the 12 as the maximum. The loss that follows must not lower it.
  Pass();
  thing.ReplaceHealth(5);
  Pass();
  EXPECT_EQ(thing.maxHealth().value, 12);
}

}  // namespace
