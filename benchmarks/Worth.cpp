#include <algorithm>
#include <cstdio>

#include "Bench.h"
#include "Culprits.h"
#include "Processes.h"
#include "Runs.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "player/config/StageData.h"
#include "run/Pilot.h"
#include "run/state/EnemyDataSO.h"
#include "run/waves/Difficulty.h"

using M = GameMatcher;

namespace {

// A fight as in the middle of the first stage, where some of the walkers are of another kind.
constexpr int kWave = 44, kLevel = 24, kLength = 120;   // seconds
constexpr int kWalkers = 10, kOthers = 3, kMost = 250;  // how many of each come a second, and the most there are
constexpr const char* kWalker = "enemies/kinds/walker";

struct Cost {
  double ofWalkers, ofOthers;  // damage of all their blows
  int walkers, others;         // how many of each came
};

using Kind = std::shared_ptr<EnemyData>;

void Send(const Kind& kind, int count, EntityUtils::WaveMultipliers strength) {
  for (int i = 0; i < count; i++) {
    GameEntity& enemy = *Contexts::sharedInstance().game.CreateEntity();
    enemy.AddEnemyData(kind);
    enemy.AddHealthMultiplier(strength.health);
    enemy.AddDamageMultiplier(strength.damage);
    enemy.AddXpAmount(0);
    enemy.AddEnemyChapterIndex(0);
  }
}

void Fight(const std::string& name, int seed, Cost& cost) {
  engine::Random::Seed(seed);
  Runs::BeginAlone();
  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  Pilot pilot(Pilot::Manner::Gathers, seed);
  Runs::Learn(pilot, kLevel);
  const Kind walker = engine::Assets::Load<EnemyDataSO>(kWalker)->GetData(),
             other = engine::Assets::Load<EnemyDataSO>(name)->GetData();
  const StageData& stage = *state.stageData().value;
  const auto strength = EntityUtils::GetWaveMultipliers(game, stage, stage.stageWaveData[kWave], 0, kWave);
  const auto enemies = game.GetGroup(M::EnemyData.NoneOf({M::Destroyed}));
  Culprits culprits;
  GameEntity& hero = *game.playerEntity();
  for (int second = 0; second < kLength; second++) {
    if (enemies.Count() < kMost) {
      Send(walker, kWalkers, strength), Send(other, kOthers, strength);
      cost.walkers += kWalkers, cost.others += kOthers;
    }
    for (const float end = state.time().value + 1; state.time().value < end;) {
      hero.ReplaceHealth(hero.maxHealth().value);  // keeps the hero alive
      pilot.Steer();
      engine::App::Step(1 / 60.0);
      culprits.Look();
    }
  }
  for (const auto& [who, damage] : culprits.damage) (who == walker->nameStr ? cost.ofWalkers : cost.ofOthers) += damage;
}

// Those that come in crowds: no bosses, elites and minions.
std::vector<std::string> Kinds(const std::string& part) {
  const auto has = [](const std::string& kind, const std::string& text) { return kind.find(text) != kind.npos; };
  std::vector<std::string> kinds = engine::Assets::Below("enemies/kinds"), all = kinds;
  std::erase_if(kinds, [&](const std::string& kind) {
    const auto data = engine::Assets::Load<EnemyDataSO>(kind);
    const bool isMinion = std::ranges::any_of(
        all, [&](const std::string& each) { return engine::Assets::Load<EnemyDataSO>(each)->minionSo.Path() == kind; });
    return isMinion || data->type == EnemyType::BOSS || has(kind, "/elite-") || kind == kWalker || !has(kind, part);
  });
  return kinds;
}

}  // namespace

void TellWorth(const std::string& part, int count) {
  const std::vector<std::string> kinds = Kinds(part);
  const auto fights = Gather<Cost>(static_cast<int>(kinds.size()) * count, [&](int i, Cost& cost) {
    Fight(kinds[static_cast<size_t>(i / count)], i % count + 1, cost);
  });
  const float damageOfWalker = engine::Assets::Load<EnemyDataSO>(kWalker)->baseDamage;
  std::printf("%-28s cost of one, in walkers     \"worth\"\n", "");
  for (size_t i = 0; i < kinds.size(); i++) {
    Cost sum{};
    for (size_t fight = i * static_cast<size_t>(count); fight < (i + 1) * static_cast<size_t>(count); fight++) {
      const Cost& each = fights[fight];
      sum.ofWalkers += each.ofWalkers, sum.ofOthers += each.ofOthers;
      sum.walkers += each.walkers, sum.others += each.others;
    }
    const double cost = sum.ofOthers / sum.others / (sum.ofWalkers / sum.walkers);
    const float damage = engine::Assets::Load<EnemyDataSO>(kinds[i])->baseDamage;
    std::printf("%-28s %27.2f %11.2g\n", kinds[i].c_str(), cost, cost * static_cast<double>(damageOfWalker / damage));
  }
}
