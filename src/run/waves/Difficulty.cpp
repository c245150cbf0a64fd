#include "run/waves/Difficulty.h"

#include <algorithm>
#include <cmath>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "ecs/Contexts.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/EconomyFormulas.h"
#include "player/progress/StageProgressData.h"
#include "player/progress/TalentsData.h"
#include "run/state/RunKind.h"

namespace {

constexpr int kLastWave = 89;
constexpr int kPart = 30;  // waves in a third of a run: within it the rates of experience change evenly

const orvell::OrvellFrameworkSettings& Settings() { return orvell::OrvellFramework::Settings(); }

// The attack that a stage expects of the hero by that wave. It rises from the second third of the run on: evenly on the
// first stage, ever faster on the others.
double ExpectedAttack(int stage, int wave) {
  const double least = EconomyFormulas::GetMinStageDifficulty(stage);
  if (wave < kPart) return least;
  const float way = 1 - static_cast<float>(90 - wave) / 60;
  const double rise = EconomyFormulas::GetMaxStageDifficulty(stage) - least;
  return least + rise * (stage == 0 ? way : std::exp2(4 * static_cast<double>(way) - 4));
}

// Adjusts enemies to a hero who is weaker or stronger than the stage expects, but not in the first third of a run.
double Enforcer(double expected, double attack, bool isFirstStage, bool isBoss, int wave) {
  const RemoteConfigData& config = EconomyFormulas::config();
  const double lack = expected / attack;
  const float strength = lack <= 1      ? config.negativeEnforcerStrength
                         : isFirstStage ? static_cast<float>(Settings().stage1EnforcerStrength)
                                        : config.positiveEnforcerStrength;
  float ramp = wave <= kPart ? 0 : std::min(1.0f, 1 - static_cast<float>(70 - wave) / 40);
  if (isFirstStage && isBoss) ramp *= static_cast<float>(Settings().stage1BossEnforcerMultiplier) / 100;
  return std::max(0.8, (std::pow(lack, static_cast<double>(strength)) - 1) * static_cast<double>(ramp) + 1);
}

// How many times the damage of its first level the hero's skills can do by that wave. From wave `fusedSince` on, fused
// skills add to it.
float SkillPower(int wave, const EntityUtils::XpRates& rates, int fusedSince) {
  const float weapon = Settings().weaponSkillDamageMultiplier / 100, evolved = Settings().evolveDamageMultiplier;
  float power = Settings().firstWaveHpModifier / 100 + EntityUtils::GetXpSkillScaling(wave, rates) +
                static_cast<float>(wave / 15) * weapon;
  if (wave >= 15) power += 6 * weapon * (evolved - 100) / 100;
  if (wave > fusedSince) power += static_cast<float>(wave - fusedSince) / 1.5f * ((3 * evolved - 240) / 20) / 18;
  return power;
}

// In a boss rush levels count more: those of the present third of the run three times.
float MoreOfLevels(int wave, const EntityUtils::XpRates& rates) {
  if (wave < 1) return 0;
  const int begin = std::min(wave / kPart, 2) * kPart;
  const float before = EntityUtils::GetXpSkillScaling(begin, rates);
  return before + 2 * (EntityUtils::GetXpSkillScaling(wave, rates) - before);
}

// No enemy hits harder than a certain percentage of the first ones' blows.
double LimitedBlow(double attack, double first) {
  const double limit = first * static_cast<double>(Settings().enemyDamageLimitMultiplier / 100);
  return Settings().limitEnemyDamageScaling ? std::min(attack, limit) : attack;
}

// How much stronger enemies are for a hero with that attack than for a new one.
double Rise(double attack, float power) {
  return std::pow(std::max(attack / EconomyFormulas::config().basePower, 1.0), static_cast<double>(power));
}

// The same for blows in a boss rush: by as much with each stage, since attacks grow from one to the next by a constant
// factor. Heroes gain most on the first ones.
double RiseOfBlows(double attack, float rise) {
  return 1 + static_cast<double>(rise) * std::log(std::max(attack / EconomyFormulas::config().basePower, 1.0));
}

// Reduces each blow by the armour from talents. Blows rise from stage to stage by about what that armour takes away.
double ThroughArmor(double blow, double first) {
  return blow * Rise(first, EconomyFormulas::config().enemyDamageRise) *
         (1 - static_cast<double>(Saved<TalentsData>().armorFromTalents) / 100);
}

}  // namespace

namespace EntityUtils {

float GetXpRate(int wave, const XpRates& rates) {
  const int part = std::clamp(wave / kPart, 0, 2);
  const float from = rates[static_cast<size_t>(part)], to = rates[static_cast<size_t>(part) + 1];
  return from + (to - from) * static_cast<float>(wave - part * kPart) / kPart;
}

float GetXpSkillScaling(int wave, const XpRates& rates) {
  if (wave < 1) return 0;
  float levels = 0;
  const int part = std::min(wave / kPart, 2);
  for (size_t i = 0; i < static_cast<size_t>(part); i++) levels += kPart / 2 * (rates[i] + rates[i + 1]);
  return levels +
         (rates[static_cast<size_t>(part)] + GetXpRate(wave, rates)) * static_cast<float>(wave - part * kPart) / 2;
}

WaveMultipliers GetWaveMultipliers(GameContext& game, const StageData& stageData, const ChapterWaveData& waveData,
                                   int stage, int wave) {
  const RemoteConfigData& config = EconomyFormulas::config();
  const double expected = ExpectedAttack(stage, wave);
  const double attack = game.playerEntity()->baseDamageMultiplier().value * kUsualDamage;
  double enforcer = Enforcer(expected, attack, stage == 0, waveData.isBoss, wave), blows = 1;
  if (stage == 0) {
    blows = std::min(1.5, enforcer / 4);
    enforcer /= 2;
  }
  const double first = EconomyFormulas::GetMinStageDifficulty(stage),
               blow = ThroughArmor(LimitedBlow(expected, first), first);
  const float health = stageData.healthMultiplier * static_cast<float>(config.enemyHealthMultiplier) *
                       waveData.healthMultiplier,
              damage = static_cast<float>(config.enemyDamageMultiplier) * waveData.damageMultiplier *
                       stageData.damageMultiplier;
  return {enforcer * expected * static_cast<double>(SkillPower(wave, XpMultiplier, kPart)) *
              static_cast<double>(health) / 3,
          blows * blow * static_cast<double>(damage) / 30};
}

WaveMultipliers GetBossRushMultipliers(int wave, const XpRates& rates, const BossRushStrength& strength) {
  const RemoteConfigData& config = EconomyFormulas::config();
  const float way = std::min(static_cast<float>(wave) / kPart, 1.0f);
  const double first = 0.75 * strength.attack,
               expected = first + 0.25 * strength.attack * std::exp2(4 * static_cast<double>(way) - 4);
  const float power = SkillPower(wave, rates, 0) + MoreOfLevels(wave, rates);
  const float health = strength.health * static_cast<float>(config.enemyHealthMultiplier) * 0.3f * 0.3f,
              damage = strength.damage * static_cast<float>(config.enemyDamageMultiplier);
  return {expected * static_cast<double>(power) * static_cast<double>(health) / 3 *
              Rise(strength.attack, strength.healthRise),
          ThroughArmor(LimitedBlow(expected, first), first) * static_cast<double>(damage) / 30 *
              RiseOfBlows(strength.attack, strength.damageRise)};
}

int LevelToWave(int level) {
  auto left = static_cast<float>(level);
  int wave = 0;
  while (left > 0 && wave < kLastWave + 1) left -= GetXpRate(++wave, XpMultiplier);
  return std::clamp(wave - 1, 1, kLastWave);
}

double GetHealthMultiplierFromLevel(GameContext& game, GameStateContext& state, int level) {
  const StageData& stage = *state.stageData().value;
  const int wave = LevelToWave(level);
  return GetWaveMultipliers(game, stage, stage.stageWaveData[std::min(wave, stage.stageWaveData.Count() - 1)], 1, wave)
      .health;
}

float GetEventCollectableMultiplier() {
  const auto& progress = Saved<StageProgressData>();
  return 1 / static_cast<float>(progress.GetLastUnlockedStageIndex() - RunKind::Current().stage + 1);
}

}  // namespace EntityUtils
