/*
 * Sends a crowd of enemies bit by bit while a wave lasts, and goes on to the next wave when its
 * time has passed or nobody is left. The wave entity holds the wave's number, how many are still
 * to come, and the strength and experience that new enemies take from it; LastActiveTime of the
 * state entity tells when the wave began. Execute first settles the wave and its strength, and
 * only then sends who is due. Without the first kind, which Initialize loads, it does nothing.
 */
#include "run/enemies/StandInWaves.h"

#include <algorithm>
#include <numeric>

#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/enemies/Difficulty.h"
#include "run/enemies/EnemyDataSO.h"

using engine::Random;
using engine::RotateAround;
using engine::Vec3;
using M = GameMatcher;

namespace {

// Waves count from 0, so 89 is the last of the ninth round. Once reached, it is repeated.
constexpr int kLastWave = 89, kRich = 3;
constexpr float kFirstDistance = 10;  // nobody waits for the very first ones
constexpr float kGrowth = 0.45f;      // of a round's numbers, with each further round
constexpr float kArrivedAfter = 0.7;  // of a wave's time all have come

struct Crowd {
  std::array<int, 3> numbers;  // of each kind
  bool isHorde = false;
};
constexpr Crowd kRound[] = {{{18, 0, 0}},  {{22, 0, 0}},  {{20, 12, 0}}, {{28, 0, 2}}, {{18, 24, 1}},
                            {{26, 12, 3}}, {{18, 30, 3}}, {{30, 16, 4}}, {{6, 0, 0}},  {{0, 80, 0}, true}};
constexpr float kHealth = 0.3f, kHealthInHorde = 0.25f;
constexpr float kDamage = 0.2f;  // boxes with healing potions are still to come

const Crowd& CrowdOf(int wave) { return kRound[static_cast<size_t>(wave) % std::size(kRound)]; }

// Wave 12 is the third wave of the second round: 20 + 12 enemies times 1.45 make 46.4, which is
// cut to 46.
int SizeOf(int wave) {
  const auto& numbers = CrowdOf(wave).numbers;
  const auto round = static_cast<float>(wave / static_cast<int>(std::size(kRound)));
  return static_cast<int>(static_cast<float>(std::accumulate(numbers.begin(), numbers.end(), 0)) *
                          (1 + kGrowth * round));
}

}  // namespace

StandInWaves::StandInWaves(Contexts& contexts)
    : game(contexts.game), state(contexts.gameState), alive(game.GetGroup(M::Enemy.NoneOf({M::Destroyed}))) {}

void StandInWaves::Initialize() {
  const StageData& stage = *state.stageData().value;
  const engine::AssetRef refs[] = {stage.t1EnemyRef, stage.t1AltEnemyRef, stage.t2EnemyRef};
  for (size_t i = 0; i < kinds.size(); i++) {
    if (refs[i].IsValid()) kinds[i] = engine::Assets::Load<EnemyDataSO>(refs[i])->GetData();
  }
}

void StandInWaves::Execute() {
  if (!state.hasWave() || !kinds[0]) return;
  GameStateEntity& wave = *state.waveEntity();
  // A missing multiplier shows that this wave has no strength yet. A count that is already there
  // is kept, so that those who have come aren't sent again.
  if (!wave.hasHealthMultiplier()) {  // the run begins or goes on
    if (!wave.hasCount()) wave.ReplaceCount(SizeOf(wave.wave().value));
    SetStrength(wave);
  } else if (IsOver()) {
    // The clock must restart before SendWhoIsDue reads it below, or the new wave would begin with
    // the old one's elapsed time.
    state.stateEntity()->ReplaceLastActiveTime(state.time().value);
    wave.ReplaceWave(std::min(wave.wave().value + 1, kLastWave));
    wave.ReplaceCount(SizeOf(wave.wave().value));
    SetStrength(wave);
  }
  SendWhoIsDue();
}

void StandInWaves::SetStrength(GameStateEntity& wave) const {
  const int number = wave.wave().value;
  ChapterWaveData data;
  data.healthMultiplier = CrowdOf(number).isHorde ? kHealthInHorde : kHealth;
  data.damageMultiplier = kDamage;
  const auto strength =
      EntityUtils::GetWaveMultipliers(game, *state.stageData().value, data, state.stateEntity()->level().value, number);
  wave.ReplaceHealthMultiplier(strength.health);
  wave.ReplaceDamageMultiplier(strength.damage);
  // More than stages will offer: he should soon have seen all spells.
  wave.ReplaceXpAmount(number == 0 ? 400 : 150 * EntityUtils::GetXpRate(number, EntityUtils::XpMultiplier));
}

float StandInWaves::PartOfWave() const {
  return (state.time().value - state.stateEntity()->lastActiveTime().value) / state.waveDuration().value;
}

bool StandInWaves::IsOver() const {
  if (PartOfWave() >= 1) return true;
  const bool isPause = SizeOf(state.wave().value) == 0;
  return !isPause && state.waveEntity()->count().value == 0 && alive.Count() == 0;
}

void StandInWaves::SendWhoIsDue() {
  GameStateEntity& entity = *state.waveEntity();
  const int wave = state.wave().value, size = SizeOf(wave);
  // With 40 in a wave and 35% of its time gone, 20 should have come, so the loop sends while more
  // than 20 are still to come, but at most three in a frame.
  const auto come = static_cast<int>(static_cast<float>(size) * std::min(1.0f, PartOfWave() / kArrivedAfter));
  const int most = size + size / 2;  // who is weak has not the crowds of several waves around him
  for (int i = 0; i < 3 && entity.count().value > size - come && alive.Count() < most; i++) {
    const auto& numbers = CrowdOf(wave).numbers;
    // Each kind is drawn by its share: for {20, 12, 0}, a 25 passes the first 20, leaves 5 and so
    // takes the second kind. The draw must stay below the sum, or the walk would leave the array.
    int drawn = Random::Range(0, std::accumulate(numbers.begin(), numbers.end(), 0));
    size_t kind = 0;
    while (drawn >= numbers[kind]) drawn -= numbers[kind++];
    Send(kinds[kind] ? kinds[kind] : kinds[0]);
    entity.ReplaceCount(entity.count().value - 1);
  }
}

// The first three of a wave bring half of its experience.
void StandInWaves::Send(const std::shared_ptr<EnemyData>& kind) const {
  const GameStateEntity& wave = *state.waveEntity();
  const int number = wave.wave().value, size = SizeOf(number), part = number / 30;
  // The count goes down only after Send, so the first three enemies see 0, 1 and 2 here.
  const bool isRich = size - wave.count().value < kRich;
  GameEntity& enemy = *game.CreateEntity();
  enemy.AddEnemyData(kind);
  enemy.AddHealthMultiplier(wave.healthMultiplier().value);
  enemy.AddDamageMultiplier(wave.damageMultiplier().value);
  // Wave 0 has 400 for 18 enemies: each of the first three brings 400 / 6, about 66.7, and each of
  // the other 15 brings 400 / 30, about 13.3. Others exist only if the size is above 3, so nothing
  // is divided by zero.
  enemy.AddXpAmount(wave.xpAmount().value / static_cast<float>(2 * (isRich ? kRich : size - kRich)));
  enemy.AddEnemyChapterIndex(2 * part + isRich);
  enemy.isSavable(true);
  if (number == 0 && isRich) {
    const Vec3 hero = game.playerEntity()->position().value;
    enemy.AddInitialPosition(RotateAround(hero + Vec3(kFirstDistance, 0, 0), hero, Random::Range(0.0f, 360.0f)));
  }
}
