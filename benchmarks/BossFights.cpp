/*
 * Measures how a hero steered by a Pilot fares against bosses and prints victories, time and
 * health lost. TellBossFights picks bosses by name, and Play creates each one directly in a reset
 * game. TellStageBosses has Meet go to the boss waves of real stages instead. Both fill one Fight
 * per seed, stepping the engine by 1/60 s, and sum up kFights of them for each milestone.
 */
#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Error.h"
#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/Pilot.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/Difficulty.h"
#include "run/waves/Waves.h"

namespace {

// Time on the game's own clock. Meet counts the wait for the cage towards it too.
constexpr int kFights = 3, kLongest = 240;  // seconds
constexpr std::string_view kBoss = "enemies/kinds/boss-";

// The wave is an index from 0 into stageWaveData, so 29 is the thirtieth entry. Play teaches the
// pilot `level`, Meet `laterLevel`.
struct Milestone {
  const char* name;
  int wave, level, laterLevel;  // the hero's level on the first stage and on others, when he has gathered all gems
  void (GameStateEntity::*mark)(bool);
};
const Milestone kMilestones[] = {{"first", 29, 18, 20, &GameStateEntity::isFirstMilestone},
                                 {"second", 59, 30, 34, &GameStateEntity::isSecondMilestone},
                                 {"last", 89, 38, 42, &GameStateEntity::isFinalMilestone}};

void Step(float seconds) {
  for (float time = 0; time < seconds; time += 1 / 60.0f) engine::App::Step(1 / 60.0);
}

struct Fight {
  // Only drops are summed and healing is not set off, so `lost` can pass 1. Falling from 80 to 60
  // of 100, healing and falling again makes 0.4.
  float seconds = 0, lost = 0;  // part of the hero's health
  double damage = 0;            // damage that the boss took
  bool isWon = false;
};

// Looks for `part` in the whole path, so an empty one matches every boss, and so does "boss".
// Throws rather than return an empty list.
std::vector<std::string> Bosses(const std::string& part) {
  std::vector<std::string> names = engine::Assets::Below("enemies/kinds");
  std::erase_if(names,
                [&](const std::string& each) { return !each.starts_with(kBoss) || each.find(part) == each.npos; });
  if (names.empty()) throw engine::Error("no boss has '" + part + "' in its name");
  return names;
}

Fight Play(const std::string& kind, const Milestone& milestone, int seed) {
  ResetGame();
  engine::Random::Seed(seed);
  Runs::BeginAlone();
  Contexts& contexts = Contexts::sharedInstance();
  GameStateContext& state = contexts.gameState;
  GameEntity& hero = *contexts.game.playerEntity();
  Pilot pilot(Pilot::Manner::Duels, seed);
  Runs::Learn(pilot, milestone.level);
  (*state.waveEntity().*milestone.mark)(true);
  const StageData& stage = *state.stageData().value;
  const auto strength =
      EntityUtils::GetWaveMultipliers(contexts.game, stage, stage.stageWaveData[milestone.wave], 0, milestone.wave);
  GameEntity& boss = *contexts.game.CreateEntity();
  boss.AddEnemyData(engine::Assets::Load<EnemyDataSO>(kind)->GetData());
  boss.AddHealthMultiplier(strength.health);
  boss.AddDamageMultiplier(strength.damage);
  // The boss can vanish during a step, so the loop asks this reference before it reads from him.
  const ecs::EntityRef<GameEntity> lives = &boss;
  // These seconds pass without steering. Clock and health are read only afterwards, so nothing
  // that happens here counts.
  Step(3);
  const float start = state.time().value;
  Fight fight;
  double left = boss.health().value;
  const double all = left;
  double last = hero.health().value;
  while (lives && !lives->gettingDestroyed() && !hero.isDead() && state.time().value - start < kLongest) {
    pilot.Steer();
    engine::App::Step(1 / 60.0);
    // If the step removed the boss, `left` keeps the reading from the step before.
    if (lives) left = lives->health().value;
    const double health = hero.health().value;
    if (health < last) fight.lost += static_cast<float>((last - health) / hero.maxHealth().value);
    last = health;
  }
  pilot.Release();
  fight.seconds = state.time().value - start;
  // Blows beyond zero do not count: a boss with 500 who ends at -20 took 500.
  fight.damage = all - std::max(0.0, left);
  // Running out of time with the boss still there is no victory.
  fight.isWon = !lives || lives->gettingDestroyed();
  return fight;
}

// A fight with a boss of the stage, its cage and its company, with gear for that stage.
void Meet(int stage, const Milestone& milestone, int seed, Fight& fight) {
  engine::Random::Seed(seed);
  Runs::ComeTo(stage);
  // Holds the waves while the hero gets his skills. The flag is static and outlives this call, so
  // it has to be cleared before the jump to the boss wave.
  Waves::areHeld = true;
  Runs::Play();
  Contexts& contexts = Contexts::sharedInstance();
  GameStateContext& state = contexts.gameState;
  GameEntity& hero = *contexts.game.playerEntity();
  Pilot pilot(Pilot::Manner::Gathers, seed);
  pilot.getsUp = false;
  Runs::Learn(pilot, milestone.laterLevel);
  Waves::areHeld = false;
  Waves::GoTo(state, milestone.wave);
  const float start = state.time().value;
  double last = hero.health().value;
  for (bool hasBegun = false; !hero.isDead() && !state.hasGameOver() && state.time().value - start < kLongest;) {
    pilot.Steer();
    engine::App::Step(1 / 60.0);
    // Updated before the look at the cage, so that blows from before the fight are never charged
    // to it.
    const double now = hero.health().value, before = std::exchange(last, now);
    // Without a cage the fight has either not begun, and the loop waits, or is over, and it ends.
    if (!contexts.game.isBossCage()) {
      if (hasBegun) break;
      continue;
    }
    hasBegun = true;
    fight.seconds += 1 / 60.0f;
    fight.lost += static_cast<float>(std::max(0.0, before - now) / hero.maxHealth().value);
  }
  fight.isWon = !hero.isDead();
}

}  // namespace

void TellStageBosses(const std::string& range) {
  const auto [first, last] = Runs::Stages(range);
  constexpr int kEach = std::size(kMilestones) * kFights;
  // The index holds stage, milestone and seed. With 9 fights a stage, i = 14 is the second stage,
  // milestone 14 % 9 / 3 = 1 and seed 14 % 3 + 1 = 3. The loop below takes it apart in the same
  // way, so change both together.
  const std::vector<Fight> fights = Gather<Fight>((last - first + 1) * kEach, [&](int i, Fight& fight) {
    Meet(first + i / kEach, kMilestones[i % kEach / kFights], i % kFights + 1, fight);
  });
  for (size_t i = 0; i < fights.size(); i += kFights) {
    const auto place = static_cast<int>(i);
    const Milestone& milestone = kMilestones[place % kEach / kFights];
    if (place % kEach == 0) std::printf("%sstage %d", i > 0 ? "\n" : "", first + place / kEach + 1);
    float seconds = 0, lost = 0;
    int won = 0;
    for (size_t j = i; j < i + kFights; j++)
      seconds += fights[j].seconds, lost += fights[j].lost, won += fights[j].isWon;
    std::printf("  %6s: won %d/%d %4.0f s, cost %3.0f%%", milestone.name, won, kFights,
                static_cast<double>(seconds / kFights), static_cast<double>(100 * lost / kFights));
  }
  std::printf("\n");
}

void TellBossFights(const std::string& part) {
  const std::vector<std::string> bosses = Bosses(part);
  std::printf("%-16s", "stage 1");
  for (const Milestone& each : kMilestones) std::printf("  %6s: won   s  lost%%  dps", each.name);
  std::printf("\n");
  for (const std::string& boss : bosses) {
    // The cut is within bounds because Bosses keeps only names that start with kBoss.
    std::printf("%-16s", boss.substr(kBoss.size()).c_str());
    for (const Milestone& milestone : kMilestones) {
      int won = 0;
      float seconds = 0, lost = 0;
      double damage = 0;
      for (int seed = 1; seed <= kFights; seed++) {
        const Fight fight = Play(boss, milestone, seed);
        won += fight.isWon, seconds += fight.seconds, lost += fight.lost, damage += fight.damage;
      }
      // Damage per second is total damage by total time, so long fights weigh more: 1000 in 10 s
      // and 1000 in 30 s give 50, not the mean of 100 and 33.
      std::printf("  %10d/%d %4.0f %5.0f %4.0f", won, kFights, seconds / kFights, 100 * lost / kFights,
                  damage / seconds);
      std::fflush(stdout);
    }
    std::printf("\n");
  }
}
