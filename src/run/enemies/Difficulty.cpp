/*
 * Works out by how much enemies' health and damage are multiplied in a wave. The attack that the
 * stage expects is compared with the hero's own, and the result scales health and, on the first
 * stage, damage too. Health also grows with the power that skills can have by then, for which the
 * experience offered so far is added up. Stage and wave data and the remote configuration are
 * multiplied in last.
 */
#include "run/enemies/Difficulty.h"

#include <algorithm>
#include <cmath>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "ecs/Contexts.h"
#include "player/config/RemoteConfigData.h"
#include "player/config/StageData.h"
#include "player/economy/EconomyFormulas.h"

namespace {

constexpr int kPart = 30;  // waves, in each of which the rates fall evenly
constexpr double kUsualDamage = 30;

const orvell::OrvellFrameworkSettings& Settings() { return orvell::OrvellFramework::Settings(); }

// The attack that a stage expects by that wave. It rises from the second part on: evenly on the first stage, ever
// faster on the others.
double ExpectedAttack(int stage, int wave) {
  const double least = EconomyFormulas::GetMinStageDifficulty(stage);
  if (wave < kPart) return least;
  // 0 at wave 30, 0.5 at 60 and 1 at 90; later waves go beyond 1. On stages after the first, these
  // give 1/16, 1/4 and all of the rise, so wave 30 already brings a small jump.
  const float way = 1 - static_cast<float>(90 - wave) / 60;
  const double rise = EconomyFormulas::GetMaxStageDifficulty(stage) - least;
  return least + rise * (stage == 0 ? way : std::exp2(4 * static_cast<double>(way) - 4));
}

// What a hero meets who is weaker than expected, or stronger. Nothing of it in the first part.
double Enforcer(double expected, double attack, bool isFirstStage, bool isBoss, int wave) {
  const RemoteConfigData& config = EconomyFormulas::config();
  // Above 1 for a hero weaker than expected. The attack is a divisor and must not be 0.
  const double lack = expected / attack;
  const float strength = lack <= 1      ? config.negativeEnforcerStrength
                         : isFirstStage ? static_cast<float>(Settings().stage1EnforcerStrength)
                                        : config.positiveEnforcerStrength;
  // 0 up to wave 30, 0.5 at wave 50, and 1 from wave 70 on.
  float ramp = wave <= kPart ? 0 : std::min(1.0f, 1 - static_cast<float>(70 - wave) / 40);
  if (isFirstStage && isBoss) ramp *= static_cast<float>(Settings().stage1BossEnforcerMultiplier) / 100;
  // With a lack of 4, a strength of 0.5 and wave 50, this is (2 - 1) * 0.5 + 1 = 1.5. The result
  // never falls below 0.8, however strong the hero is.
  return std::max(0.8, (std::pow(lack, static_cast<double>(strength)) - 1) * static_cast<double>(ramp) + 1);
}

// How many times its first level's damage a hero's skills can deal by that wave.
float SkillPower(int wave) {
  // `weapon` is a share but `evolved` stays a percentage, which the formulas below count on. The
  // whole-number division `wave / 15` adds weapon power in steps, at waves 15, 30, 45 and so on.
  const float weapon = Settings().weaponSkillDamageMultiplier / 100, evolved = Settings().evolveDamageMultiplier;
  float power = Settings().firstWaveHpModifier / 100 + EntityUtils::GetXpSkillScaling(wave, EntityUtils::XpMultiplier) +
                static_cast<float>(wave / 15) * weapon;
  if (wave >= 15) power += 6 * weapon * (evolved - 100) / 100;
  // With `evolved` at 140 the inner part is 9, and 9 / 18 = 0.5; wave 60 then adds 30 / 1.5 * 0.5
  // = 10.
  if (wave > kPart) power += static_cast<float>(wave - kPart) / 1.5f * ((3 * evolved - 240) / 20) / 18;
  return power;
}

}  // namespace

namespace EntityUtils {

float GetXpRate(int wave, const XpRates& rates) {
  // The clamp keeps `part + 1` within the four rates. Wave 45 lies halfway through part 1, so
  // XpMultiplier gives 0.4. After wave 90 the last slope simply goes on: 0.1 at wave 120.
  const int part = std::clamp(wave / kPart, 0, 2);
  const float from = rates[static_cast<size_t>(part)], to = rates[static_cast<size_t>(part) + 1];
  return from + (to - from) * static_cast<float>(wave - part * kPart) / kPart;
}

float GetXpSkillScaling(int wave, const XpRates& rates) {
  if (wave < 1) return 0;
  float levels = 0;
  const int part = std::min(wave / kPart, 2);
  // Each full part is a trapezoid, its width times the mean of the rates at both ends; the return
  // adds the part begun. For wave 45 with XpMultiplier: 15 * (0.7 + 0.5) = 18, and (0.5 + 0.4) *
  // 15 / 2 = 6.75, together 24.75.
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
    // Take `blows` before halving the enforcer. An enforcer of 1 gives 0.25 for damage and 0.5 for
    // health; one of 8 gives 1.5, the cap, and 4. On other stages `blows` stays 1, so the enforcer
    // changes health alone.
    blows = std::min(1.5, enforcer / 4);
    enforcer /= 2;
  }
  const double limit =
      EconomyFormulas::GetMinStageDifficulty(stage) * static_cast<double>(Settings().enemyDamageLimitMultiplier / 100);
  // The limit holds for damage only; health below uses the full expected attack.
  const double blow = Settings().limitEnemyDamageScaling ? std::min(expected, limit) : expected;
  const float health = stageData.healthMultiplier * static_cast<float>(config.enemyHealthMultiplier) *
                       waveData.healthMultiplier,
              damage = static_cast<float>(config.enemyDamageMultiplier) * waveData.damageMultiplier *
                       stageData.damageMultiplier;
  return {enforcer * expected * static_cast<double>(SkillPower(wave)) * static_cast<double>(health) / 3,
          blows * blow * static_cast<double>(damage) / 30};
}

}  // namespace EntityUtils
