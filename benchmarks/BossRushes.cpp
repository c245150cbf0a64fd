/*
 * Plays boss rushes with players of different progress and prints each fight and the sums. Plan
 * lays down the fights once, and TellBossRushes hands the same list to Gather for each kind of
 * player. Play then sets up the save, starts the rush and writes the outcome into its copy of the
 * entry. Tell prints the table and adds the fights up by difficulty and debuff, with those of a
 * hero who only stands still kept apart.
 */
#include <cstdio>

#include "Bench.h"
#include "Culprits.h"
#include "Processes.h"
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

constexpr int kFirstStage = 10, kStages = 11, kLongest = 300;  // seconds
constexpr int kDebuffs = static_cast<int>(GameplayDebuff::count), kBuffs = static_cast<int>(GameplayBuff::count);
constexpr int kPlayers[] = {0, 5, 15, 30};  // the stages to which they have just come; 0: a new one

// Plan sets the first five fields and Play the rest. Those that Plan leaves out start as zero, so
// `boss` and `killers` are valid empty strings even if Play never writes them. `stage` counts from
// kFirstStage.
struct Fight {
  int difficulty, stage, debuff, buff;
  Pilot::Manner manner;
  bool isWon;
  float seconds, left;  // left: part of the boss's health
  int level;
  char boss[24], killers[80];  // killers: whose blows came last
};

// Each stage once at the normal difficulty, each debuff on three stages at the extreme one. Then both for somebody who
// only stands there.
std::vector<Fight> Plan() {
  std::vector<Fight> all;
  for (const auto manner : {Pilot::Manner::Duels, Pilot::Manner::Stands}) {
    for (int i = 0; i < kStages; i++) {
      all.push_back({.difficulty = 0, .stage = i, .debuff = 0, .buff = i % kBuffs, .manner = manner});
    }
    const int fights = manner == Pilot::Manner::Duels ? 3 * kDebuffs : kDebuffs;
    for (int i = 0; i < fights; i++) {
      // As 4 and 11 have no common divisor, eleven fights in a row visit each stage once. The
      // added i / kStages shifts every further round by one: i = 0, 11 and 22 give stages 0, 1 and
      // 2. Without it, eleven debuffs would each meet the same stage three times.
      const int stage = (i * 4 + i / kStages) % kStages;
      all.push_back(
          {.difficulty = 1, .stage = stage, .debuff = i % kDebuffs, .buff = (i * 3 + 1) % kBuffs, .manner = manner});
    }
  }
  return all;
}

void Play(int player, int seed, Fight& fight) {
  engine::Random::Seed(seed);
  // The players are numbered by stages as printed, from 1, but ComeTo counts from 0.
  player == 0 ? Runs::Prepare() : Runs::ComeTo(player - 1);
  auto& day = Saved<BossRushData>();
  // Has to come before the assignments below, so that the planned stage, buff and debuff are what
  // stands when the rush starts.
  day.DrawRun(seed);
  day.stage = kFirstStage + fight.stage;
  day.buff = static_cast<GameplayBuff>(fight.buff);
  day.debuff = static_cast<GameplayDebuff>(fight.debuff);
  GameDebugOptions::StartBossRush(fight.difficulty);
  Runs::AwaitScene();
  Contexts& contexts = Contexts::sharedInstance();
  const GameEntity& hero = *contexts.game.playerEntity();
  const auto bosses = contexts.game.GetGroup(M::AllOf({M::Boss, M::Enemy, M::MaxHealth}));
  Pilot pilot(fight.manner, seed);
  Culprits culprits;
  double health = 1;
  while (!hero.isDead() && !contexts.gameState.hasGameOver() && contexts.gameState.time().value < kLongest) {
    pilot.Steer();
    engine::App::Step(1 / 30.0);
    culprits.Look();
    // Not read once he is dead, so after a defeat this is his health before the last step, which
    // tells how hard the final blow was.
    if (!hero.isDead()) health = hero.health().value / hero.maxHealth().value;
    const auto boss = bosses.Single();
    // Rewritten at each step, so the last one counts: 0 if no boss is there by then. The name
    // below stays that of the last boss seen.
    fight.left = boss ? static_cast<float>(boss->health().value / boss->maxHealth().value) : 0;
    if (boss) std::snprintf(fight.boss, sizeof fight.boss, "%s", boss->enemyData().value->nameStr.c_str());
  }
  pilot.Release();
  // The game must be over with the hero alive; reaching kLongest is no victory.
  fight.isWon = !hero.isDead() && contexts.gameState.hasGameOver();
  if (!fight.isWon)
    std::snprintf(fight.killers, sizeof fight.killers, "%.0f%%%s", 100 * health, culprits.Latest().c_str());
  fight.seconds = contexts.gameState.time().value;
  fight.level = hero.level().value + 1;
}

struct Sum {
  int won = 0, count = 0;
  float seconds = 0;
  void Add(const Fight& fight) {
    count++;
    // Time is summed for victories only, and Print divides by their number, so defeats don't
    // distort the mean.
    if (fight.isWon) won++, seconds += fight.seconds;
  }
  void Print(const char* name) const {
    std::printf("  %-22s won %2d of %2d", name, won, count);
    if (won > 0) std::printf(", in %3.0f s", static_cast<double>(seconds) / won);
    std::printf("\n");
  }
};

void Tell(const std::vector<Fight>& fights) {
  Sum sums[2], debuffs[kDebuffs], still;
  std::printf("  stage boss                   buff         debuff             s  level  boss%%\n");
  for (const Fight& each : fights) {
    const bool isStill = each.manner == Pilot::Manner::Stands;
    if (isStill) still.Add(each);
    // Standing still is expected to lose, so only a victory gets a line in the table. The sum has
    // already counted both.
    if (isStill && !each.isWon) continue;  // as it should be
    if (!isStill) sums[each.difficulty].Add(each);
    // Fights at the normal difficulty carry debuff 0 as a mere filler and would distort the sum of
    // the first debuff.
    if (!isStill && each.difficulty == 1) debuffs[each.debuff].Add(each);
    std::printf("  %-5d %-22s %-12s %-12s %-4s %4.0f %6d %5.0f%s  %s\n", kFirstStage + each.stage + 1, each.boss,
                engine::EnumName(static_cast<GameplayBuff>(each.buff)).c_str(),
                each.difficulty == 0 ? "" : engine::EnumName(static_cast<GameplayDebuff>(each.debuff)).c_str(),
                each.isWon ? "won" : "", static_cast<double>(each.seconds), each.level,
                static_cast<double>(100 * each.left), isStill ? "  without a step" : "", each.killers);
  }
  sums[0].Print("normal");
  sums[1].Print("extreme");
  for (int i = 0; i < kDebuffs; i++) debuffs[i].Print(engine::EnumName(static_cast<GameplayDebuff>(i)).c_str());
  still.Print("who only stands there");
}

}  // namespace

// A negative `only` means all players, while 0 picks the new one. A number that is not in kPlayers
// prints nothing.
void TellBossRushes(int only) {
  const std::vector<Fight> plan = Plan();
  const auto count = static_cast<int>(plan.size());
  for (const int player : kPlayers) {
    if (only >= 0 && player != only) continue;
    player == 0 ? std::printf("a new player\n") : std::printf("who has come to stage %d\n", player);
    Tell(Gather<Fight>(count, [&](int i, Fight& fight) {
      fight = plan[static_cast<size_t>(i)];
      // The seed depends on the place in the plan alone, so all players get the same fights with
      // the same seeds and can be compared.
      Play(player, i + 1, fight);
    }));
    std::fflush(stdout);
  }
}
