#include <set>

#include "app/GameDebugOptions.h"
#include "player/config/StageData.h"
#include "player/progress/BossRushData.h"
#include "player/progress/ConvertedPlayerData.h"
#include "player/progress/StageProgressData.h"
#include "run/Pilot.h"
#include "run/RunGame.h"
#include "run/combat/Hits.h"
#include "run/state/EnemyData.h"
#include "run/ultimates/UltiTrial.h"
#include "run/waves/BossRush.h"
#include "run/waves/Waves.h"

using engine::Vec2;
using engine::Vec3;
using M = GameMatcher;

namespace {

class BossRushTest : public RunGame {
 protected:
  void Begin(int difficulty = 0, GameplayDebuff debuff = GameplayDebuff::None, GameplayBuff buff = GameplayBuff::None) {
    day().DrawRun(1);
    day().buff = buff;
    day().debuff = debuff;
    Waves::areHeld = false;
    BossRush::Begin(difficulty);
    for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
    ASSERT_TRUE(*GameController::instance);
    Step(3);
  }
  void BeginSafely() {
    Begin();
    Disarm();
    hero().ReplaceInvulnerable(state.time().value, 1e9f);
  }
  static BossRushData& day() { return Saved<BossRushData>(); }
  GameEntity& boss() { return *game.GetGroup(M::AllOf({M::Boss, M::Enemy})).Single(); }
  int Wave() { return state.wave().value; }
  int Count(const ecs::MatcherOf<GameEntity>& matcher) { return game.GetGroup(matcher).Count(); }
  void GoTo(int wave) {
    state.ReplaceWave(wave);
    state.stateEntity()->ReplaceLastActiveTime(state.time().value);
    Step();
  }
};

TEST_F(BossRushTest, ADayIsTheSameForEverybody) {
  day().DrawRun(95);
  const auto drawn = std::tuple(day().stage, day().buff, day().debuff);
  Saved<ConvertedPlayerData>().highestAp = 1234;
  day().DrawRun(95);
  EXPECT_EQ(drawn, std::tuple(day().stage, day().buff, day().debuff));
  EXPECT_EQ(day().savedAp, 1234);
  for (int i = 0; i < 200; i++) {
    day().DrawRun(i);
    EXPECT_TRUE(day().stage >= 10 && day().stage <= 20) << day().stage;
    EXPECT_TRUE(day().buff < GameplayBuff::count && day().debuff < GameplayDebuff::count);
  }
}

TEST_F(BossRushTest, TheBossComesFirstHisCompanyWithTheSecondWave) {
  BeginSafely();
  EXPECT_EQ(state.stateEntity()->level().value, day().stage);
  EXPECT_EQ(Count(M::AllOf({M::Skill, M::Active})), 21);  // all skills, also those that no stage has opened yet
  EXPECT_EQ(hero().availableRevives().value, 1);
  EXPECT_TRUE(game.isBossCage());
  EXPECT_FLOAT_EQ(game.bossCageEntity()->size().value, 1.7f);
  EXPECT_EQ(boss().enemyData().value->type, EnemyType::BOSS);
  EXPECT_EQ(Count(M::EnemyData), 1);
  const double attack = day().savedAp, hardened = day().GetSetting().hpMultiplier * day().GetSetting().bossHpMultiplier;
  EXPECT_NEAR(boss().healthMultiplier().value, 5.56 * attack * hardened, 0.1 * attack);  // by his wave, the 60th
  StepSeconds(4.1);
  EXPECT_EQ(Wave(), 1);
  EXPECT_GT(Count(M::SpawnPool), 5);
  EXPECT_EQ(Count(M::AllOf({M::Enemy, M::EnemyData})), 1);
  GameEntity& first = *game.GetGroup(M::SpawnPool).At(0);
  while (Wave() < 2) Step();
  Step();
  const Vec3 place = first.position().value, atBoss(boss().position().value.x, boss().position().value.y, 0);
  EXPECT_TRUE(first.isFixedTeleport());
  EXPECT_LT(glm::distance(place, atBoss), 3);
  EXPECT_LT(glm::distance(place, hero().position().value), glm::distance(atBoss, hero().position().value));
}

// Elsewhere some waves come from afar.
TEST_F(BossRushTest, NobodyAppearsBeyondTheCage) {
  BeginSafely();
  for (ChapterWaveData& wave : state.stageData().value->stageWaveData) wave.hordeData.from = HordeWay::FRONTS;
  const Vec3 middle = game.bossCageEntity()->position().value;
  GoTo(1);
  GoTo(2);
  Step(3);
  EXPECT_GT(Count(M::AllOf({M::Enemy, M::Position})), 3);
  for (const GameEntity* enemy : game.GetGroup(M::AllOf({M::Enemy, M::Position})).All())
    EXPECT_LT(glm::distance(Vec2(enemy->position().value), Vec2(middle)), 10);
}

// Company appears inside the boss. It would throw him to the ring, far from a hero who only stands there.
TEST_F(BossRushTest, NobodyThrowsTheBossAway) {
  BeginSafely();
  StepSeconds(4);
  Hits::Push(boss(), {1, 0});  // as a hero's gloves do
  Vec3 last = boss().position().value;
  float farthest = 0;
  while (Wave() < 4) {
    Step();
    farthest = std::max(farthest, glm::distance(boss().position().value, std::exchange(last, boss().position().value)));
  }
  EXPECT_LT(farthest, 1);
}

// Buffs keep their promises, such as "You walk 30% faster."
TEST_F(BossRushTest, ABuffDoesWhatItsWordsSay) {
  using enum GameplayBuff;
  const auto values = [this] {
    const GameEntity& he = hero();
    return std::map<GameplayBuff, double>{
        {Scholar, he.bonusXpMultiplier().value}, {Attractive, he.bonusLootRadius().value},
        {Healthy, he.bonusHpRegen().value},      {Mighty, he.bonusDamageMultiplier().value},
        {Ninja, he.bonusDodge().value},          {Tough, he.bonusDamageReduction().value},
        {Light, he.bonusMovementSpeed().value}};
  };
  Begin();
  const auto usual = values();
  const std::map<GameplayBuff, double> all{{Scholar, 1.2 * usual.at(Scholar)},  {Attractive, 3 * usual.at(Attractive)},
                                           {Healthy, 0.02 + usual.at(Healthy)}, {Mighty, 1.2 * usual.at(Mighty)},
                                           {Ninja, 20 + usual.at(Ninja)},       {Tough, 20 + usual.at(Tough)},
                                           {Light, 1.3 * usual.at(Light)}};
  for (const auto& [buff, value] : all) {
    CloseAndStartAgain();
    Begin(0, GameplayDebuff::None, buff);
    for (const auto& [other, found] : values())
      EXPECT_NEAR(found, other == buff ? value : usual.at(other), 1e-5) << engine::EnumName(buff);
  }
}

TEST_F(BossRushTest, SpecialWavesAreLeftOutAndTheLastOnesComeAgain) {
  BeginSafely();
  const struct {
    int from, to;
  } cases[] = {{6, 7}, {17, 20}, {86, 77}, {77, 80}};
  for (const auto& each : cases) {
    GoTo(each.from);
    StepSeconds(4.1);
    EXPECT_EQ(Wave(), each.to);
  }
  EXPECT_EQ(Count(M::Boss), 1);
}

// If the hero has a weapon, a carrier brings a level of it, too.
class CarriedDropsTest : public BossRushTest, public testing::WithParamInterface<bool> {};

TEST_P(CarriedDropsTest, SomeCarryWhatTheHeroNeeds) {
  const bool hasWeapon = GetParam();
  if (hasWeapon) Wear(ItemSlot::Weapon, 0, ItemRarity::Common);
  BeginSafely();
  GoTo(1);
  state.ReplaceMainSkillDropCooldown(1);
  state.ReplaceHealthDropCooldown(1);
  GoTo(2);
  Step(3);
  EXPECT_EQ(Count(M::MainSkillDropper), hasWeapon);
  EXPECT_EQ(Count(M::HealthDropper), 1);
  EXPECT_GE(state.healthDropCooldown().value, 3);
  for (GameEntity* carrier : game.GetGroup(M::AnyOf({M::HealthDropper, M::MainSkillDropper})).Copy()) {
    GameEntity& other = *game.CreateEntity();  // a copy dies: the carrier itself goes on carrying
    other.AddPosition(hero().position().value);
    other.isHealthDropper(carrier->isHealthDropper());
    other.isMainSkillDropper(carrier->isMainSkillDropper());
    other.gettingDestroyed(true);
  }
  const auto weapon = game.GetGroup(M::AllOf({M::InitialSkill, M::Level})).Single();
  const int level = hasWeapon ? weapon->level().value : 0;
  StepSeconds(1);
  EXPECT_EQ(state.totalCollectedHealthContainer().value, 1);
  if (hasWeapon) EXPECT_EQ(weapon->level().value, level + 1);
  for (GameEntity* weapon : game.GetGroup(M::AllOf({M::InitialSkill, M::Level})).All()) weapon->isMaxed(true);
  state.ReplaceMainSkillDropCooldown(1);
  state.ReplaceHealthDropCooldown(1);
  GoTo(3);
  Step(3);
  EXPECT_EQ(Count(M::MainSkillDropper), hasWeapon) << "it can't get any better";
  EXPECT_EQ(Count(M::HealthDropper), 2);
}
INSTANTIATE_TEST_SUITE_P(All, CarriedDropsTest, testing::Bool());

TEST_F(BossRushTest, TheFirstDropsTakeAWhile) {
  BeginSafely();
  BossRushWaveSpawnSystem waves(Contexts::sharedInstance());
  state.ReplaceWave(100000);  // a wave that nobody comes with
  std::set<int> health, weapons;
  for (int i = 0; i < 300; i++) {
    state.RemoveHealthDropCooldown();
    state.RemoveMainSkillDropCooldown();
    waves.React({&*state.waveEntity()});
    health.insert(state.healthDropCooldown().value);
    weapons.insert(state.mainSkillDropCooldown().value);
  }
  EXPECT_EQ(health, (std::set{4, 5, 6, 7, 8, 9, 10, 11, 12, 13}));  // waves until health may drop again
  EXPECT_EQ(weapons, (std::set{7, 8, 9}));
}

TEST_F(BossRushTest, NobodyComesWithoutTheBoss) {
  BeginSafely();
  GoTo(1);
  GameEntity& minion = *game.GetGroup(M::SpawnPool).At(0);
  boss().Destroy();
  minion.inSpawnPool(false);
  Step(2);
  EXPECT_FALSE(minion.isEnemy() || minion.hasPosition());
}

TEST_F(BossRushTest, TheCageClosesIn) {
  BeginSafely();
  StepSeconds(0.2);
  const auto scale = [this] { return game.bossCageEntity()->visual().gameObject->LocalScale().x; };
  for (const auto& [seconds, wanted] : {std::pair(59.0f, 1.7f), {150.0f, 1.3f}, {300.0f, 0.9f}}) {
    state.ReplaceTime(seconds);
    Step();
    EXPECT_NEAR(scale(), wanted, 0.01f) << seconds;
  }
}

// The cage of a configuration without time.
TEST_F(BossRushTest, ACageWithoutTimeClosesAtOnce) {
  auto& setting = day().remoteData->normal;
  setting.cageShrinkStartTime = setting.cageShrinkEndTime = 60;
  BeginSafely();
  StepSeconds(0.2);
  for (const auto& [seconds, wanted] :
       {std::pair(59.0f, setting.cageStartingScale), {61.0f, setting.cageTargetScale}}) {
    state.ReplaceTime(seconds);
    Step();
    EXPECT_EQ(game.bossCageEntity()->visual().gameObject->LocalScale().x, wanted) << seconds;
  }
}

TEST_F(BossRushTest, WhatRunnersCarryFallsWhereTheRingEnds) {
  BeginSafely();
  const Vec3 middle = game.bossCageEntity()->position().value;
  GameEntity& runner = *game.CreateEntity();
  runner.AddPosition(middle + Vec3(0, 30, 0));
  runner.isHealthDropper(true);
  runner.gettingDestroyed(true);
  Step();
  const auto potion = game.GetGroup(M::Powerup).Single();
  ASSERT_TRUE(potion);
  EXPECT_NEAR(potion->position().value.y - middle.y, 12.5f, 0.01f);
}

TEST_F(BossRushTest, NoMapLeadsAnywhere) {
  orvell::OrvellFramework::Settings().randomEncounterChance = 100;
  BeginSafely();
  EXPECT_EQ(run().currentEncounter, EncounterType::count);
}

TEST_F(BossRushTest, HisDeathWinsTheRunAfterAWhile) {
  BeginSafely();
  StepSeconds(3);
  const int progress = Saved<StageProgressData>().GetStageProgress(day().stage);
  boss().ReplaceHealth(boss().maxHealth().value / 4);
  EXPECT_FLOAT_EQ(BossRush::GetProgress(), 0.75f);
  boss().ReplaceHealth(0);
  StepSeconds(1.9);
  EXPECT_FALSE(state.hasGameOver());
  StepSeconds(0.3);
  ASSERT_TRUE(state.hasGameOver());
  EXPECT_TRUE(state.gameOver().success && !state.gameOver().canceled);
  EXPECT_TRUE(hero().isLevelupBlocked());
  EXPECT_EQ(Saved<StageProgressData>().GetStageProgress(day().stage), progress);
  EXPECT_FALSE(Saved<GameStateSaveData>().IsDailyMode());  // the next run is a usual one again
}

TEST_F(BossRushTest, ItIsWonAlsoByWhoFellBeforeHim) {
  BeginSafely();
  hero().isDead(true);
  StepSeconds(2);
  boss().ReplaceHealth(0);
  StepSeconds(2.2);
  ASSERT_TRUE(state.hasGameOver());
  EXPECT_TRUE(state.gameOver().success);
}

// The boss is there before the hero has learned anything.
TEST_F(BossRushTest, HisUltimateIsAsStrongAsHeWillBe) {
  UltiTrial::Choose(UltiTrial::All().front(), 1);
  BeginSafely();
  const GameEntity& ulti = *game.ultiEntity();
  EXPECT_NEAR(ulti.damage().value / (ulti.baseDamage().value * hero().damageMultiplier().value), 300, 1);
}

TEST_F(BossRushTest, AnExtremeOneIsHarder) {
  Begin(0, GameplayDebuff::BigBoss);
  EXPECT_EQ(game.gameplayDebuff().value, GameplayDebuff::None);
  CloseAndStartAgain();
  Begin(1, GameplayDebuff::BigBoss);
  EXPECT_EQ(game.gameplayDebuff().value, GameplayDebuff::BigBoss);
  const auto attack = game.GetGroup(M::BossBasicAttack).Single();
  ASSERT_TRUE(attack);
  EXPECT_EQ(&day().GetSetting(), &day().remoteData->extreme);
  EXPECT_TRUE(boss().hasSkillPattern());
  Disarm();
  hero().ReplaceInvulnerable(state.time().value, 1e9f);
  while (!boss().hasNextActiveTime()) Step();
  EXPECT_NEAR(boss().nextActiveTime().value - state.time().value, 10, 0.1) << "the hero has learned nothing yet";
  const BossRushDataSetting& setting = day().GetSetting();
  const float halfway = (setting.enrageStartTime + setting.enrageEndTime) / 2;
  state.ReplaceTime(halfway + boss().lastActiveTime().value);
  Step();
  EXPECT_NEAR(boss().enrageMultiplier().value, 2, 0.02f);
}

TEST_F(BossRushTest, WhereARuleIsHardByItselfEnemiesHitLess) {
  Begin(1, GameplayDebuff::Run);
  const double usual = boss().damageMultiplier().value;
  CloseAndStartAgain();
  day().remoteData->debuffDamage = {{GameplayDebuff::OneShot, 0.5f}};
  Begin(1, GameplayDebuff::OneShot);
  EXPECT_NEAR(boss().damageMultiplier().value / usual, 0.5, 1e-3);
}

TEST_F(BossRushTest, WhoCannotGoIntoOneIsNotLedThereByTheNextRun) {
  BeginSafely();
  run().LoadMainMenu();  // as from one whose world can't be built
  for (int i = 0; i < 300 && *SceneTransitionManager::Loading; i++) Step();
  EXPECT_FALSE(Saved<GameStateSaveData>().IsDailyMode());
}

// From the debug panel, played by the joystick. Who dodges wins most of them; here he has more health, and three tries.
class PlayedBossRushTest : public BossRushTest {
 protected:
  bool IsWonBy(Pilot::Manner manner, int seed, int health) {
    Waves::areHeld = false;
    engine::Random::Seed(seed);
    GameDebugOptions::StartBossRush(0);
    for (int i = 0; i < 600 && *SceneTransitionManager::Loading; i++) Step();
    hero().ReplaceMaxHealth(hero().maxHealth().value * health);
    hero().ReplaceHealth(hero().maxHealth().value);
    hero().ReplaceAvailableRevives(0);
    Pilot pilot(manner);
    while (!state.hasGameOver() && state.time().value < 600) {
      pilot.Steer();
      Step(1, 1 / 30.0);
    }
    pilot.Release();
    EXPECT_TRUE(state.hasGameOver());
    const bool isWon = state.hasGameOver() && state.gameOver().success;
    CloseAndStartAgain();
    return isWon;
  }
};

TEST_F(PlayedBossRushTest, CanBeLostAndWon) {
  using enum Pilot::Manner;
  EXPECT_FALSE(IsWonBy(Stands, 1, 1));
  EXPECT_TRUE(IsWonBy(Duels, 1, 4) || IsWonBy(Duels, 2, 4) || IsWonBy(Duels, 3, 4));
}

}  // namespace
