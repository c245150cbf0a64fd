#include <functional>

#include "Golden.h"
#include "ecs/Contexts.h"
#include "player/PlayerTest.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/progress/TalentsData.h"
#include "run/waves/Difficulty.h"

using namespace EntityUtils;

namespace {

TEST(XpScalingTest, IsWhatAllWavesOfferedSoFar) {
  const std::pair<int, float> cases[] = {{0, 0},   {1, 0.696667f}, {15, 9.75f},      {30, 18},
                                         {60, 30}, {90, 37.5f},    {100, 39.333336f}};
  for (const auto& [wave, levels] : cases) EXPECT_NEAR(GetXpSkillScaling(wave, XpMultiplier), levels, 1e-5) << wave;
}

class DifficultyTest : public PlayerTest {
 protected:
  DifficultyTest() {
    Configure(engine::Json::Parse(
        R"({ "stageDifficulties": [[30, 60], [60, 78], [100, 400]], "positiveEnforcerStrength": 0.5,
             "negativeEnforcerStrength": 1.2, "enemyHealthMultiplier": 3, "enemyDamageMultiplier": 30,
             "enemyDamageRise": 0 })"));
    orvell::OrvellFramework::Settings().stage1EnforcerStrength = 10;
    game.isPlayer(true);
  }
  WaveMultipliers At(int stage, int wave, double attack, bool isBoss = false) {
    game.playerEntity()->ReplaceBaseDamageMultiplier(attack / 30);
    ChapterWaveData data;
    data.isBoss = isBoss;
    return GetWaveMultipliers(game, {}, data, stage, wave);
  }
  GameContext& game = Contexts::sharedInstance().game;
};

TEST_F(DifficultyTest, EnemiesGrowWithTheWaveAndWithWhatTheHeroLacks) {
  const WaveMultipliers late = At(2, 50, 60);
  EXPECT_NEAR(late.health, 6970.5, 0.5);
  EXPECT_NEAR(late.damage, 100, 1e-4);
  // The first stage halves health and quarters damage.
  EXPECT_NEAR(At(0, 0, 30).health, 30, 1e-4);
  EXPECT_NEAR(At(0, 0, 30).damage, 7.5, 1e-4);
  // Up to wave 30 it doesn't matter how strong he is.
  EXPECT_EQ(At(2, 30, 10).health, At(2, 30, 1000).health);
  EXPECT_GT(At(2, 40, 10).health, At(2, 40, 1000).health);
  EXPECT_GT(At(0, 80, 30).health, 2 * At(0, 80, 30, true).health);
}

TEST_F(DifficultyTest, TheBossRushMeasuresByTheAttackThatTheDayBeganWith) {
  const std::tuple<int, double, double> cases[] = {{0, 13.78125, 75}, {45, 623.25, 75}, {60, 690, 75}};
  for (const auto& [wave, health, damage] : cases) {
    const WaveMultipliers strength = GetBossRushMultipliers(wave, XpMultiplier, {.attack = 100});
    EXPECT_NEAR(strength.health, health, 1e-3) << wave;
    EXPECT_NEAR(strength.damage, damage, 1e-6) << wave;
  }
}

// His attack alone doesn't tell how strong somebody is who has come far.
TEST_F(DifficultyTest, TheBossRushGrowsFasterThanTheAttack) {
  const auto at = [](double attack, float healthRise, float damageRise) {
    return GetBossRushMultipliers(30, XpMultiplier,
                                  {.attack = attack, .healthRise = healthRise, .damageRise = damageRise});
  };
  const double first = static_cast<double>(EconomyFormulas::config().basePower), far = 100 * first;
  const struct {
    double attack;
    float healthRise, damageRise;
    double health, damage;  // times as much as without a rise
  } cases[]{
      {first, 0.5f, 1, 1, 1}, {first / 2, 0.5f, 1, 1, 1}, {far, 0.5f, 0, 10, 1}, {far, 0, 1, 1, 1 + std::log(100)}};
  for (const auto& each : cases) {
    const WaveMultipliers even = at(each.attack, 0, 0), grown = at(each.attack, each.healthRise, each.damageRise);
    EXPECT_NEAR(grown.health / even.health, each.health, 1e-3) << each.attack;
    EXPECT_NEAR(grown.damage / even.damage, each.damage, 1e-3) << each.attack;
  }
}

// Blows grow up to the limit, on a stage and in the boss rush.
TEST_F(DifficultyTest, BlowsGrowUpToTheirLimit) {
  auto& settings = orvell::OrvellFramework::Settings();
  const std::tuple<bool, float, double, double> cases[] = {
      {true, 100, 100, 75}, {true, 120, 120, 90}, {true, 1000, 400, 100}, {false, 100, 400, 100}};
  for (const auto& [isLimited, percent, onStage, inRush] : cases) {
    SCOPED_TRACE(testing::Message() << isLimited << " " << percent);
    settings.limitEnemyDamageScaling = isLimited, settings.enemyDamageLimitMultiplier = percent;
    EXPECT_NEAR(At(2, 90, 400).damage, onStage, 1e-3);
    EXPECT_NEAR(GetBossRushMultipliers(30, XpMultiplier, {.attack = 100}).damage, inRush, 1e-3);
  }
}

TEST_F(DifficultyTest, ArmorTakesItsPartOfEachBlowAndTheyRiseWithTheStages) {
  const auto inRush = [] { return GetBossRushMultipliers(30, XpMultiplier, {.attack = 160}).damage; };
  const double onStage = At(2, 50, 60).damage, rush = inRush();
  Saved<TalentsData>().armorFromTalents = 25;
  EXPECT_NEAR(At(2, 50, 60).damage, 0.75 * onStage, 1e-4);
  EXPECT_NEAR(inRush(), 0.75 * rush, 1e-4);
  Configure(
      engine::Json::Parse(R"({ "stageDifficulties": [[30, 60], [60, 78], [120, 400]], "enemyDamageRise": 0.5 })"));
  EXPECT_NEAR(At(0, 0, 30).damage, 0.75 * 7.5, 1e-4);
  EXPECT_NEAR(At(2, 50, 60).damage, 0.75 * 120 * 2, 1e-4);
  EXPECT_NEAR(inRush(), 0.75 * rush * 2, 1e-4);
}

// Each factor for health or damage: of a stage, of a wave, of the boss rush.
TEST_F(DifficultyTest, AFactorHardensOnlyWhatItIsNamedFor) {
  game.playerEntity()->ReplaceBaseDamageMultiplier(2);
  const auto with = [this](float stageHealth, float stageDamage, float waveHealth, float waveDamage) {
    StageData stage;
    ChapterWaveData wave;
    stage.healthMultiplier = stageHealth, stage.damageMultiplier = stageDamage;
    wave.healthMultiplier = waveHealth, wave.damageMultiplier = waveDamage;
    return GetWaveMultipliers(game, stage, wave, 2, 50);
  };
  const auto inRush = [](float health, float damage) {
    return GetBossRushMultipliers(50, XpMultiplier, {.attack = 100, .health = health, .damage = damage});
  };
  const std::tuple<const char*, WaveMultipliers, WaveMultipliers, WaveMultipliers> cases[] = {
      {"stage", with(1, 1, 1, 1), with(2, 1, 1, 1), with(1, 2, 1, 1)},
      {"wave", with(1, 1, 1, 1), with(1, 1, 2, 1), with(1, 1, 1, 2)},
      {"rush", inRush(1, 1), inRush(2, 1), inRush(1, 2)}};
  for (const auto& [name, usual, tough, strong] : cases) {
    EXPECT_DOUBLE_EQ(tough.health, 2 * usual.health) << name;
    EXPECT_DOUBLE_EQ(tough.damage, usual.damage) << name;
    EXPECT_DOUBLE_EQ(strong.health, usual.health) << name;
    EXPECT_DOUBLE_EQ(strong.damage, 2 * usual.damage) << name;
  }
}

// golden/difficulty.txt: what waves demand of heroes of any strength, with settings that only this test has.
TEST_F(DifficultyTest, EachWaveAsksSoMuch) {
  auto& settings = orvell::OrvellFramework::Settings();
  settings.firstWaveHpModifier = 80, settings.weaponSkillDamageMultiplier = 70, settings.evolveDamageMultiplier = 150;
  settings.stage1EnforcerStrength = 2, settings.stage1BossEnforcerMultiplier = 40;
  settings.limitEnemyDamageScaling = true, settings.enemyDamageLimitMultiplier = 150;
  constexpr int kWaves[] = {0, 1, 14, 15, 29, 30, 31, 45, 60, 70, 89};
  std::string told;
  const auto tell = [&](const std::string& what, const std::function<WaveMultipliers(int)>& at) {
    told += what + "\n ";
    for (const int wave : kWaves) told += fmt::format(" {}: {:.4g} {:.4g},", wave, at(wave).health, at(wave).damage);
    told.back() = '\n';
  };
  for (const int stage : {0, 1, 2}) {
    for (const double attack : {20, 60, 300}) {
      for (const bool isBoss : {false, true}) {
        tell(fmt::format("{} on stage {} for a hero of {}", isBoss ? "bosses" : "crowds", stage + 1, attack),
             [&](int wave) { return At(stage, wave, attack, isBoss); });
      }
    }
  }
  tell("in a boss rush", [](int wave) { return GetBossRushMultipliers(wave, XpMultiplier, {.attack = 100}); });
  tell("in one that offers more",
       [](int wave) { return GetBossRushMultipliers(wave, {2, 1.5f, 1, 1}, {.attack = 100}); });
  ExpectGolden("difficulty", told);
}

TEST(LevelToWaveTest, IsTheFirstByWhichHeCanHaveIt) {
  const std::pair<int, int> cases[] = {{-1, 1},  {0, 1},   {1, 1},   {2, 2},  {10, 15},
                                       {18, 30}, {30, 60}, {38, 89}, {99, 89}};
  for (const auto& [level, wave] : cases) EXPECT_EQ(LevelToWave(level), wave) << level;
}

}  // namespace
