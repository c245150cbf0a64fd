#include <cstdio>

#include "Bench.h"
#include "Runs.h"
#include "app/GameDebugOptions.h"
#include "base/save/SaveLoadManager.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "player/progress/BossRushData.h"
#include "run/Pilot.h"
#include "run/state/EnemyData.h"

using M = GameMatcher;

namespace {

constexpr int kFirstStage = 10, kLastStage = 20, kLongest = 480;  // seconds

// Plays a boss rush and prints the result. Returns whether it was won.
bool Play(int difficulty, int stage) {
  ResetGame();
  Runs::Prepare();
  engine::Random::Seed(stage);
  auto& day = Saved<BossRushData>();
  day.DrawRun(stage);
  day.stage = stage;
  GameDebugOptions::StartBossRush(difficulty);
  Runs::AwaitScene();
  Contexts& contexts = Contexts::sharedInstance();
  const GameEntity& hero = *contexts.game.playerEntity();
  const auto bosses = contexts.game.GetGroup(M::AllOf({M::Boss, M::Enemy, M::MaxHealth}));
  Pilot pilot(Pilot::Manner::Duels);
  double left = 1;
  std::string name;
  while (!hero.isDead() && !contexts.gameState.hasGameOver() && contexts.gameState.time().value < kLongest) {
    pilot.Steer();
    engine::App::Step(1 / 30.0);
    const auto boss = bosses.Single();
    left = boss ? boss->health().value / boss->maxHealth().value : 0;
    if (boss) name = boss->enemyData().value->nameStr;
  }
  pilot.Release();
  const bool isWon = !hero.isDead() && contexts.gameState.hasGameOver();
  std::printf("  %-5d %-10s %-12s %-12s %-4s %4.0f %6d %5.0f\n", stage + 1, name.c_str(),
              engine::EnumName(day.buff).c_str(), difficulty == 0 ? "" : engine::EnumName(day.debuff).c_str(),
              isWon ? "won" : "", contexts.gameState.time().value, hero.level().value + 1, 100 * left);
  std::fflush(stdout);
  return isWon;
}

}  // namespace

void TellBossRushes() {
  for (const int difficulty : {0, 1}) {
    std::printf("%s\n  stage boss       buff         debuff             s  level  boss%%\n",
                difficulty == 0 ? "normal" : "extreme");
    int won = 0;
    for (int stage = kFirstStage; stage <= kLastStage; stage++) won += Play(difficulty, stage);
    std::printf("  %d of %d won\n", won, kLastStage - kFirstStage + 1);
  }
}
