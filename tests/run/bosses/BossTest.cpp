/*
 * Plays real bosses in a whole run and checks their entrance, cage, skills, anger and death by the
 * entities they leave in the game. A test enters, sends a boss, lets the entrance pass, then steps
 * until a mark on the boss or a count of its shots changes. SendBoss is for the boss as the game
 * has it, Send for one cut down to a single skill, so that its shots can be counted. Milestone and
 * encounter marks are set before the first step that should heed them. Loops that need a new run
 * for each case leave through the UI scene.
 */
#include "engine/core/Log.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/Material.h"
#include "engine/world/Renderer.h"
#include "player/skills/Buffs.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/bosses/BossFight.h"
#include "run/bosses/SkillPatternManager.h"
#include "run/state/EnemyData.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kEntrance = 3.3f;  // seconds until the boss fights

// Real bosses, alone with a hero who only stands there.
class BossTest : public RunGame {
 protected:
  using Flag = void (GameStateEntity::*)(bool);

  // Play and Begin are apart because some tests start a chosen stage with PlayStage and then need
  // only the second half.
  void Enter() {
    Play();
    Begin();
  }
  void Begin() {
    Disarm();
    // With so much health the hero outlasts any test here, and what he loses can still be read as
    // a difference. HisDeathClearsTheField also reckons with this maximum.
    hero().ReplaceMaxHealth(1e9);
    hero().ReplaceHealth(1e9);
    Step(3);
  }
  // A boss who only has this skill and uses it without a pause.
  GameEntity& Send(const char* name, EnemySkill skill) {
    // The skill pattern depends on the milestone: a boss of the first has none and would never use
    // the skill.
    state.waveEntity()->isSecondMilestone(true);
    // A copy, since the changes below must not reach the data that other bosses of this name
    // share. The boss sent here serves just as the source of it; the next line removes him along
    // with whatever else has enemy data.
    const auto only = std::make_shared<EnemyData>(*SendBoss(name).enemyData().value);
    for (GameEntity* each : game.GetGroup(M::EnemyData).All()) each->gettingDestroyed(true);
    only->skills = {skill};
    only->attacks = EveryAttack();
    // Without a basic attack, whatever he throws comes from the one skill.
    only->basicAttack = BasicAttack::NONE;
    GameEntity& boss = *game.CreateEntity();
    boss.AddEnemyData(only);
    boss.AddHealthMultiplier(1);
    boss.AddDamageMultiplier(1);
    return boss;
  }
  size_t Shots() const {  // counts the shots of the boss's skills
    return game.GetGroup(M::AllOf({M::Projectile, M::BossSkill}).NoneOf({M::Destroyed, M::Minigun})).Count();
  }
  // Stops at the first step after which the condition holds, or when the time is up, counting 1/60
  // s a step. The assertion ends this helper but not the test that called it, so a test goes on
  // after a timeout and may report more failures.
  void StepUntil(const std::function<bool()>& isSo, float seconds) {
    for (float time = 0; time < seconds && !isSo(); time += 1 / 60.0f) Step();
    ASSERT_TRUE(isSo());
  }
};

TEST_F(BossTest, FallsIntoTheMiddleOfHisCage) {
  Enter();
  GameEntity& boss = SendBoss("t-rex");
  // One second in, the cage already stands while the boss is still hidden and can't be aimed at.
  // The rest of the entrance follows below.
  StepSeconds(1);
  ASSERT_TRUE(game.isBossCage());
  const GameEntity& cage = *game.bossCageEntity();
  EXPECT_FLOAT_EQ(cage.size().value, 1.4f);
  EXPECT_LT(glm::distance(cage.position().value, Vec3(0.05f, 7, 0)), 0.01f);
  EXPECT_TRUE(boss.isUntargetable());
  EXPECT_FALSE(boss.visual().gameObject->IsActive());
  StepSeconds(kEntrance - 1);
  EXPECT_FALSE(boss.isUntargetable());
  EXPECT_TRUE(boss.isReady());
  EXPECT_TRUE(boss.visual().gameObject->IsActive() && boss.collider().value->IsEnabled());
  EXPECT_EQ(boss.position().value.z, 0);
  EXPECT_NEAR(boss.view().gameObject->Position().z, 0, 0.01f);
  // He doesn't land exactly in the middle, so anything within 1.5 of it will do.
  EXPECT_LT(glm::distance(boss.position().value, cage.position().value), 1.5f);
  EXPECT_EQ(Shots(), 0u);
  EXPECT_EQ(game.GetGroup(M::EnemySkillSmash).Count(), 1);  // the boss's own skill: the smash of the entrance is over
}

// Or the flash of the last blow would lie on it for as long as it staggers and falls.
TEST_F(BossTest, FallsInItsOwnColours) {
  Enter();
  GameEntity& boss = SendBoss("moai");
  StepSeconds(kEntrance);
  // Taken before the blow, because the renderer has to be read after he has stopped being a boss.
  const engine::Ref<engine::Renderer> renderer = boss.renderer().value;
  // A blow of exactly his remaining health, so a single step both flashes and kills him.
  boss.ReplaceDamaged(boss.health().value, false);
  Step();
  ASSERT_EQ(game.GetGroup(M::Boss).Count(), 0);
  ASSERT_TRUE(renderer);
  engine::MaterialPropertyBlock look;
  renderer->GetPropertyBlock(look);
  EXPECT_EQ(look.GetFloat("_HitEffect"), 0);
}

TEST_F(BossTest, MayBringAnElite) {
  for (const auto& [debuff, elites] : {std::pair(GameplayDebuff::BigBoss, 0), {GameplayDebuff::Sidekick, 1}}) {
    // Each debuff gets a run of its own, or the elite of one round could be counted in another.
    Enter();
    game.ReplaceGameplayDebuff(debuff);
    SendBoss("moai");
    StepSeconds(kEntrance);
    EXPECT_EQ(game.GetGroup(M::Elite).Count(), elites) << engine::EnumName(debuff);
    Go(SceneEnum::UI);
  }
}

TEST_F(BossTest, OneOfAnEncounterLandsInsideTheArena) {
  for (const int stage : {14, 9}) {  // a corridor, a closed one
    PlayStage(stage);
    Begin();
    // Four short of the wall's height. The usual landing place, 7 above the hero, would be 3
    // beyond it, so the boss is expected 7 below him instead.
    const Vec3 place(0, game.wallHeight().value - 4, 0);
    // The body and the position component are both moved, so that neither still tells the old
    // place.
    hero().physicsGO().gameObject->SetPosition(place);
    hero().ReplacePosition(place);
    GameEntity& boss = SendBoss("moai");
    boss.isBossEncounter(true);
    StepSeconds(kEntrance);
    EXPECT_LT(glm::distance(boss.position().value, place - Vec3(0, 7, 0)), 1.5f) << stage;
    Go(SceneEnum::UI);
  }
}

// A boss that an altar calls has no cage, and its death doesn't count for the wave.
TEST_F(BossTest, OneOfAnEncounterLandsBesideTheHero) {
  Enter();
  GameEntity& boss = SendBoss("moai");
  boss.isBossEncounter(true);
  StepSeconds(kEntrance);
  EXPECT_FALSE(game.isBossCage());
  EXPECT_FALSE(boss.isUntargetable());
  EXPECT_LT(glm::distance(boss.position().value, hero().position().value + Vec3(0, 7, 0)), 1.5f);
  // He has a pattern although no milestone is set here, unlike a boss of the first milestone.
  EXPECT_TRUE(boss.hasSkillPattern());
  // Kept to compare with, since the death of a called boss must leave it alone. The walker stands
  // close by for the same reason: the death of a caged boss would push it away, as
  // HisDeathClearsTheField shows.
  const float killTime = state.bossKillTime().value;
  const GameEntity& walker = AddCreature({5, 0, 0});
  boss.ReplaceHealth(0);
  Step(2);
  EXPECT_EQ(state.bossKillTime().value, killTime);
  EXPECT_FALSE(walker.hasKnockback());
}

// A width or height of 0 means that the stage keeps its own. The cage belongs at (0.05, 7) and
// gives way on one axis at a time. At a height of 25 it moves down to 4, which is 21 short of the
// wall; at 40 there are 33 to spare and it stays at 7. At 15 there is no room to shift it, so it
// sits in the middle, at 0.
TEST_F(BossTest, HisCageStaysInTheArena) {
  struct Case {
    float width, height;
    Vec2 middle;
  };
  for (const Case& each :
       {Case{15, 15, {0, 0}}, Case{30, 0, {0.05f, 7}}, Case{15, 40, {0, 7}}, Case{50, 25, {0.05f, 4}}}) {
    Enter();
    game.isWallSpawn(true);
    if (each.width > 0) game.ReplaceWallWidth(each.width);
    if (each.height > 0) game.ReplaceWallHeight(each.height);
    SendBoss("moai");
    Step(4);
    EXPECT_LT(glm::distance(Vec2(game.bossCageEntity()->position().value), each.middle), 0.01f);
    Go(SceneEnum::UI);
  }
}

TEST_F(BossTest, AContinuedFightBeginsAnewWithHim) {
  Enter();
  GameEntity& first = SendBoss("demon");
  first.isSavable(true);
  StepSeconds(kEntrance + 1);
  // A health that no new boss would have. After the restart he must show 54 again, go through his
  // entrance once more and have a cage.
  first.ReplaceHealth(7);
  CloseAndStartAgain();
  Enter();
  Tap({400, 500});
  StepSeconds(kEntrance);
  const auto bosses = game.GetGroup(M::Boss);
  ASSERT_EQ(bosses.Count(), 1);
  const GameEntity& boss = **bosses.All().begin();
  EXPECT_EQ(boss.health().value, 54);
  EXPECT_FALSE(boss.isUntargetable());
  EXPECT_TRUE(game.isBossCage());
}

TEST_F(BossTest, OnlyTheLaterOnesHaveSkills) {
  struct Case {
    Flag milestone;
    size_t steps, skills;
  };
  const auto normal = SkillPatternManager::GetSkillPattern(false, 0),
             hard = SkillPatternManager::GetSkillPattern(true, 0);
  // Entries with an index above 0 are what sets the hard pattern apart: the normal one has none of
  // them, the hard one at least one.
  EXPECT_EQ(std::count_if(normal.begin(), normal.end(), [](const SkillPattern& s) { return s.index > 0; }), 0);
  EXPECT_GT(std::count_if(hard.begin(), hard.end(), [](const SkillPattern& s) { return s.index > 0; }), 0);
  // The milestone setters are passed as member pointers, so one loop can mark the wave in three
  // ways. A null pattern stands for a boss who must have none at all.
  for (const auto& [milestone, pattern] :
       {std::pair<Flag, const engine::List<SkillPattern>*>{&GameStateEntity::isFirstMilestone, nullptr},
        {&GameStateEntity::isSecondMilestone, &normal},
        {&GameStateEntity::isFinalMilestone, &hard}}) {
    Enter();
    (*state.waveEntity().*milestone)(true);
    // Sent after the wave is marked, since the milestone decides which pattern he gets.
    const GameEntity& boss = SendBoss("scorpion");
    Step(5);
    ASSERT_EQ(boss.hasSkillPattern(), pattern != nullptr);
    if (pattern) {
      EXPECT_EQ(boss.skillPattern().value.Count(), pattern->Count());
    }
    // Two skills in all three cases: even a boss without a pattern has his list, he just has
    // nothing that tells him when to use it.
    EXPECT_EQ(boss.skillIdList().value.Count(), 2);
    Go(SceneEnum::UI);
  }
}

TEST_F(BossTest, MayDoTheSameSeveralTimesInARow) {
  Enter();
  state.waveEntity()->isSecondMilestone(true);
  const GameEntity& boss = SendBoss("ram");
  Step(5);
  const auto& steps = boss.skillPattern().value;
  // The pattern is made of groups of three. The first of a group waits and the other two follow
  // without delay, so steps 0, 3 and 6 have a delay while 1, 2, 4 and 5 have none.
  ASSERT_EQ(steps.Count() % 3, 0);
  for (int i = 0; i < steps.Count(); i++) EXPECT_EQ(steps[i].delay > 0, i % 3 == 0) << i;
}

TEST_F(BossTest, GrowsAngry) {
  Enter();
  const GameEntity& boss = SendBoss("moai");
  Step(3);
  // Anger is counted from this moment, not from the start of the run.
  const float start = boss.lastActiveTime().value;
  for (const auto& [seconds, anger] : {std::pair{20.0f, 1.0f}, {105.0f, 1.5f}, {180.0f, 2.0f}, {400.0f, 2.0f}}) {
    // The clock is set rather than played, always from the same start, so the rounds don't add up.
    // The step after it lets the multiplier be worked out anew. It reaches 2 by 180 seconds and is
    // still 2 at 400.
    state.ReplaceTime(start + seconds);
    Step();
    EXPECT_NEAR(boss.enrageMultiplier().value, anger, 0.01f) << seconds;
  }
}

TEST_F(BossTest, SmashesWhereTheHeroStood) {
  Enter();
  GameEntity& boss = Send("t-rex", EnemySkill::SMASH);
  StepSeconds(kEntrance);
  // He can't be aimed at while he is in the air, so this mark tells both the leap and, once it is
  // gone, the landing.
  StepUntil([&] { return boss.isUntargetable(); }, 5);
  const Vec3 there = hero().position().value;
  EXPECT_EQ(Shots(), 0u);
  StepUntil([&] { return !boss.isUntargetable(); }, 1.4f);
  EXPECT_LT(glm::distance(Vec2(boss.rigidbody().value->Position()), Vec2(there)), 1);
  // The shots of the landing are there one step after he can be aimed at again.
  Step();
  EXPECT_EQ(Shots(), 14u);
  EXPECT_EQ(game.GetGroup(M::SkillTargetObject).Count(), 0);
}

TEST_F(BossTest, ChargesIntoTheWallOfHisCage) {
  Enter();
  GameEntity& boss = Send("scorpion", EnemySkill::CHARGE);
  StepSeconds(kEntrance);
  // Read before the charge changes it, to see at the end that he gets it back.
  const float pace = boss.speed().value;
  // From here on he holds the direction he has aimed in and no longer turns after the hero.
  StepUntil([&] { return boss.isIgnoreDirection(); }, 5);
  const auto isGroundBroken = [] { return engine::SceneObject::Find("run/visuals/boss-landing") != nullptr; };
  // Waiting for the old traces to go makes sure that the broken ground found later comes from the
  // wall.
  StepUntil([&] { return !isGroundBroken(); }, 3);  // the entrance breaks the ground
  const Vec3 way = boss.direction().value;          // the hero is in this direction
  // The charge throws nothing on its way, so the first shots mark the moment he hits the wall.
  StepUntil([&] { return Shots() > 0; }, 3);
  EXPECT_EQ(Shots(), 14u);
  EXPECT_TRUE(isGroundBroken());
  EXPECT_EQ(boss.direction().value, way);
  EXPECT_GT(glm::distance(boss.position().value, game.bossCageEntity()->position().value), 17);
  Step(2);
  EXPECT_FALSE(boss.isIgnoreDirection());
  EXPECT_EQ(boss.speed().value, pace);
}

TEST_F(BossTest, ChargesSoonerWhenHeIsAngry) {
  for (const float anger : {1.0f, 2.0f}) {
    Enter();
    GameEntity& boss = Send("scorpion", EnemySkill::CHARGE);
    StepSeconds(kEntrance);
    // Set before the charge starts, as both of its waits are divided by it. Calm he aims for 0.4 s
    // and winds up for 0.3 s; at an anger of 2 that is 0.2 s and 0.15 s. The tolerances leave room
    // for about two steps of 1/60 s.
    boss.ReplaceEnrageMultiplier(anger);
    const auto charges = game.GetGroup(M::AllOf({M::EnemyCharge, M::StartTime}));
    StepUntil([&] { return charges.Count() > 0; }, 5);
    const float start = state.time().value;
    StepUntil([&] { return boss.isIgnoreDirection(); }, 1);
    const float aimed = state.time().value;
    // 28 is the speed of the charge itself, so reaching it ends the wind-up.
    StepUntil([&] { return boss.speed().value == 28; }, 1);
    EXPECT_NEAR(aimed - start, 0.4f / anger, 0.03f);
    EXPECT_NEAR(state.time().value - aimed, 0.3f / anger, 0.04f);
    Go(SceneEnum::UI);
  }
}

TEST_F(BossTest, ChargesIntoTheWallOfANarrowArena) {
  for (const int stage : {9, 14}) {
    PlayStage(stage);
    Begin();
    GameEntity& boss = Send("scorpion", EnemySkill::CHARGE);
    StepSeconds(kEntrance);
    // He charges at the hero, so the hero's place chooses the wall: to the side where the arena
    // has a width, otherwise upwards.
    const Vec2 aside = game.hasWallWidth() ? Vec2(8, 0) : Vec2(0, 8);
    hero().rigidbody().value->SetPosition(Vec2(boss.position().value) + aside);
    StepUntil([&] { return boss.isIgnoreDirection(); }, 5);
    StepUntil([&] { return !boss.isIgnoreDirection(); }, 3);
    EXPECT_GE(Shots(), 14u);
    Go(SceneEnum::UI);
  }
}

TEST_F(BossTest, SendsTwoFlocksThatNobodyCanStop) {
  Enter();
  GameEntity& boss = Send("skull", EnemySkill::SWARM);
  StepSeconds(kEntrance);
  const auto flock = game.GetGroup(M::Swarm);
  StepUntil([&] { return flock.Count() > 0; }, 5);
  EXPECT_EQ(flock.Count(), 60);
  EXPECT_EQ(game.GetGroup(M::SwarmLeader).Count(), 2);
  const GameEntity& one = **flock.All().begin();
  // One of the flock does a fifth of the boss's damage, as many of them may hit.
  EXPECT_NEAR(one.damage().value, boss.damage().value / 5, 1e-6);
  const Vec2 start(one.position().value), way(one.direction().value);
  StepSeconds(2);
  const Vec2 flown = Vec2(one.position().value) - start;  // right through the cage
  // The dot product is the way flown in its first direction, more than 30 in two seconds. The
  // cross product below is the drift to the side, which stays near 0 if nothing has turned it.
  EXPECT_GT(glm::dot(flown, way), 30);
  EXPECT_NEAR(flown.x * way.y - flown.y * way.x, 0, 0.1f);
}

// Whatever a boss does can be seen coming.
TEST_F(BossTest, WhoLooksOutIsSeldomHit) {
  for (const EnemySkill skill : {EnemySkill::SMASH, EnemySkill::CHARGE, EnemySkill::SWARM}) {
    // Indexed by isLooking: 0 for the hero who stands, 1 for the one who dodges.
    double lost[2];
    for (const bool isLooking : {false, true}) {
      Enter();
      const GameEntity& boss = Send("t-rex", skill);
      StepSeconds(kEntrance);
      const double before = hero().health().value;
      Pilot pilot(isLooking ? Pilot::Manner::Duels : Pilot::Manner::Stands);
      for (int i = 0; i < 60 * 20; i++) {
        pilot.Steer();
        Step();
      }
      pilot.Release();
      // Counted in hits of the boss's damage, so that the skills can be compared. If standing
      // costs 10 such hits, dodging must cost fewer than 2. A skill that never hits fails too,
      // because 0 isn't less than 0.
      lost[isLooking] = (before - hero().health().value) / boss.damage().value;
      Go(SceneEnum::UI);
    }
    EXPECT_LT(lost[true], 0.2 * lost[false]) << engine::EnumName(skill);
  }
}

// At any moment of any skill. Only shots of a boss that an altar has called fly on.
TEST_F(BossTest, NothingOfHimStays) {
  Enter();
  // Listens through all rounds, so a warning or an error from any skill at any moment fails the
  // test at the end.
  const engine::Log::Capture log;
  for (const auto& [name, skill] : EnumInfoOf(EnemySkill()).Values()) {
    // The frame tells how far into the skill he dies: before it has begun, just after, or well
    // into it.
    for (const auto& [frame, isCalled] : {std::pair(0, false), {1, false}, {40, false}, {130, false}, {2, true}}) {
      SCOPED_TRACE(testing::Message() << name << " after " << frame);
      GameEntity& boss = Send("skull", static_cast<EnemySkill>(skill));
      boss.isBossEncounter(isCalled);
      StepUntil([&] { return boss.hasNextActiveTime(); }, 5);
      // Makes the skill due at once, so the frames below are counted from its start and not from
      // some wait.
      boss.ReplaceNextActiveTime(0);
      Step(frame, 1 / 60.0);
      boss.ReplaceHealth(0);
      StepUntil([&] { return !boss.isBoss(); }, 3);
      Step(4);
      EXPECT_EQ(game.GetGroup(M::BossSkill.NoneOf({M::Ranged})).Count(), 0);
      EXPECT_EQ(game.GetGroup(M::AnyOf({M::BossBasicAttack, M::EnemySkillSmash, M::SkillTargetObject})).Count(), 0);
      EXPECT_FALSE(game.isBossCage());
      // All rounds share one run, so whatever may still fly has to go before the next boss comes.
      for (GameEntity* each : game.GetGroup(M::AnyOf({M::Swarm, M::Projectile})).All()) each->gettingDestroyed(true);
    }
  }
  for (const auto& line : log.lines) EXPECT_EQ(line.level, engine::Log::Level::Log) << line.text;
}

TEST_F(BossTest, HisDeathClearsTheField) {
  Enter();
  // The drain gives back 20 percent of the maximum: 1e8 left and 2e8 of 1e9 gained make the 3e8 at
  // the end.
  game.ReplaceTalentDrain(20);
  GameEntity& boss = Send("skull", EnemySkill::SWARM);
  StepSeconds(kEntrance);
  StepUntil([&] { return game.GetGroup(M::Swarm).Count() > 0; }, 5);
  const Vec3 middle = game.bossCageEntity()->position().value;
  // To the right of the middle, so a push outwards shows as a positive x.
  GameEntity& walker = AddCreature(middle + Vec3(5, 0, 0));
  hero().ReplaceHealth(1e8);
  Step(3);
  boss.ReplaceHealth(0);
  // A single step has to set the kill time, remove the flock and push the walker. The cage is
  // given two more.
  Step();
  EXPECT_EQ(state.bossKillTime().value, state.time().value);
  EXPECT_EQ(game.GetGroup(M::Swarm).Count(), 0);
  EXPECT_GT(walker.knockback().xValue, 30);
  Step(2);
  EXPECT_FALSE(game.isBossCage());
  EXPECT_NEAR(hero().health().value, 3e8, 1e6);
}

}  // namespace
