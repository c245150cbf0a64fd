/*
 * Checks when a boss may attack, without playing a whole run: cooldowns of basic attacks, the
 * patterns that order his special skills, and the pause before each skill. A test names the
 * systems it needs with Use, builds a boss by hand and runs them with Pass, or executes a system
 * itself. A pattern is a list of steps with an index into the boss's skills and a delay; the
 * position in it only grows and wraps around at the end.
 */
#include "base/save/SaveLoadManager.h"
#include "engine/core/Random.h"
#include "engine/core/SceneObject.h"
#include "player/skills/Buffs.h"
#include "run/bosses/BossAttacks.h"
#include "run/bosses/BossFight.h"
#include "run/bosses/SkillPatternManager.h"
#include "run/combat/CombatTest.h"
#include "run/state/EnemyData.h"
#include "run/state/GameStateSaveData.h"
#include "run/state/RunKind.h"

using engine::Random;

namespace {

class BossAttacksTest : public CombatTest {};

TEST_F(BossAttacksTest, HaveCooldownsOfTheirOwn) {
  Use<AddEnemySkillSystem, BasicBossAttackActivationSystem>();
  using enum BasicAttack;
  const struct {
    BasicAttack attack;
    GameplayDebuff debuff;
    float seconds;
  } cases[] = {{SHOTGUN, GameplayDebuff::None, 1.5f},
               {SHOTGUN, GameplayDebuff::BulletHell, 0.9f},
               {MINIGUN, GameplayDebuff::None, 0.4f},
               {CHASER, GameplayDebuff::None, 3},
               {BOUNCER, GameplayDebuff::None, 0}};
  for (const auto& each : cases) {
    game.ReplaceGameplayDebuff(each.debuff);
    const auto kind = std::make_shared<EnemyData>();
    kind->basicAttack = each.attack;
    kind->attacks = EveryAttack();
    GameEntity& boss = AddEnemy({0, 0, 0});
    boss.AddEnemyData(kind);
    boss.isBoss(true);
    boss.AddView(engine::SceneObject::Make("boss"));
    Pass();
    // The boss gets his attack as an entity of its own during the pass and knows it by its id.
    const auto attack = GetEntityWithId(game, boss.linkedEntity().id);
    EXPECT_FLOAT_EQ(attack->cooldown().value, each.seconds) << engine::EnumName(each.attack);
    // A new attack starts in its cooldown; only one without any may fire at once.
    EXPECT_EQ(attack->isActive(), each.seconds == 0) << "he has just come";
    boss.gettingDestroyed(true);
    Pass();
    EXPECT_TRUE(attack->gettingDestroyed()) << "who falls attacks no more";
  }
}

// Nothing else that the run draws at random may change by it.
TEST_F(BossAttacksTest, AStageHasItsOwnPattern) {
  const auto steps = [](bool isHard, int stage) {
    // Plain pairs can be compared and put into a set.
    std::vector<std::pair<int, float>> all;
    for (const SkillPattern& each : SkillPatternManager::GetSkillPattern(isHard, stage)) {
      all.emplace_back(each.index, each.delay);
    }
    return all;
  };
  std::set<std::vector<std::pair<int, float>>> patterns;
  for (int stage = 0; stage < 30; stage++) {
    // The same seed twice: the first value drawn must come out again although a pattern was made
    // in between. The draw then moves the generator on, and the second pattern must still equal
    // the first.
    Random::Seed(stage + 100);
    const float next = Random::Value();
    Random::Seed(stage + 100);
    const auto first = steps(true, stage);
    EXPECT_EQ(Random::Value(), next);
    EXPECT_EQ(steps(true, stage), first);
    patterns.insert(first);
  }
  // Thirty hard stages share three different patterns.
  EXPECT_EQ(patterns.size(), 3);
}

TEST_F(BossAttacksTest, NoSkillOfAPatternIsLeftOut) {
  Use<EnemySkillSpawnSystem>();
  GameEntity &boss = AddEnemy({0, 0, 0}), &first = Add({0, 0, 0}), &second = Add({0, 0, 0});
  boss.isBoss(true);
  boss.AddLastActiveTime(state.time().value);
  boss.AddSkillPattern(engine::List<SkillPattern>(std::vector<SkillPattern>{{0, 1}, {1, 1}, {0, 1}}));
  boss.AddSkillPatternIndex(0);
  // A pattern holds places in this list, not ids: 0, 1, 0 means first, second, first.
  boss.AddSkillIdList(engine::List<int>(std::vector<int>{first.id().value, second.id().value}));
  for (GameEntity* next : {&first, &second, &first, &first}) {  // after the last skill the first one comes again
    // A time in the past makes the next skill due in this pass.
    boss.ReplaceNextActiveTime(state.time().value - 1);
    Pass();
    EXPECT_TRUE(next->isActive());
    EXPECT_NE(first.isActive(), second.isActive());
    // Nothing else here ends the skill, and one left active would spoil the next comparison.
    next->isActive(false);
  }
}

// In a boss rush the hero has learned nothing yet when he meets the first boss.
TEST_F(BossAttacksTest, OnlyTheFirstSkillOfABossRushWaitsTenSeconds) {
  SaveLoadManager::Initialize();
  SaveLoadManager::SetTutorialComplete(true);
  for (const bool isRush : {false, true}) {
    Saved<GameStateSaveData>().dailyModeType = isRush ? DailyModeType::BossRush : DailyModeType::none;
    // The mode has to be saved before the kind of run is decided.
    RunKind::Decide();
    EnemySetCooldownSystem cooldowns(Contexts::sharedInstance());
    GameEntity& boss = AddEnemy({0, 0, 0});
    boss.isBoss(true);
    boss.AddEnrageMultiplier(2);
    boss.AddSkillPattern(engine::List<SkillPattern>(std::vector<SkillPattern>{{0, 3}, {1, 4}}));
    boss.AddSkillPatternIndex(0);
    // The third delay is the first step of the pattern again. In a rush it is 3 and no longer 10,
    // so the long wait, 10 / 2 = 5 seconds in his rage, comes once.
    for (const float delay : {isRush ? 10.0f : 3.0f, 4.0f, 3.0f}) {
      boss.isReady(true);
      cooldowns.Execute();
      EXPECT_FLOAT_EQ(boss.nextActiveTime().value - state.time().value, delay / 2) << "twice as fast in his rage";
      boss.RemoveNextActiveTime();
      // It runs on to 2 in a pattern of two steps; the system has to wrap it.
      boss.ReplaceSkillPatternIndex(boss.skillPatternIndex().value + 1);
    }
  }
}

}  // namespace
