#include <cstdio>

#include "Bench.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "player/config/GameSettings.h"
#include "player/economy/EconomyFormulas.h"
#include "run/Pilot.h"
#include "run/encounters/Places.h"
#include "run/enemies/EnemyDataSO.h"
#include "run/flow/GameStateSaveData.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr int kStage = 1, kFights = 4, kWaves[] = {15, 25, 35, 44};
constexpr float kLongest = 240;      // seconds
constexpr double kUsualAttack = 30;  // at which spells do what their tables say
constexpr Vec3 kAway(0, 12, 0);

struct Fight {
  float seconds = 0, lost = 0;  // how many times the hero's health
  bool isWon = false;
};

// He can't die, and his gear is what the stage expects.
class Player {
 public:
  explicit Player(int wave) {
    const double attack = EconomyFormulas::GetMinStageDifficulty(kStage) / kUsualAttack;
    hero.ReplaceBaseDamageMultiplier(attack);
    hero.ReplaceDamageMultiplier(attack);
    Pilot pilot(Pilot::Manner::Gathers);
    while (!state.hasWave() || state.wave().value < wave) Step(pilot);
    pilot.Release();
  }
  Fight Play(EncounterType type) {
    const GameSettings& refs = SaveLoadManager::Refs();
    state.ReplaceMegaBossData(engine::Assets::Load<EnemyDataSO>(refs.megaBossRef));
    state.ReplaceGuardianData(engine::Assets::Load<EnemyDataSO>(refs.guardianRef));
    GameEntity& place = *game.CreateEntity();
    place.AddPosition(hero.position().value + kAway);
    Places::Make(place, type);
    lost = 0;
    const float start = state.time().value;
    const auto foes = game.GetGroup(M::AllOf({M::Enemy, M::Position}).AnyOf({M::Guardian, M::BossEncounter}));
    const auto isDone = [] { return Saved<GameStateSaveData>().encounterDone; };
    Pilot pilot(Pilot::Manner::Duels);
    while (!isDone() && state.time().value < start + kLongest) {
      pilot.goal.reset();
      if (foes.Count() == 0) pilot.goal = engine::Vec2(place.position().value);
      Step(pilot);
    }
    pilot.Release();
    return {state.time().value - start, lost, isDone()};
  }

 private:
  void Step(Pilot& pilot) {
    pilot.Steer();
    engine::App::Step(1 / 60.0);
    const double most = hero.maxHealth().value;
    lost += static_cast<float>(std::max(0.0, 1 - hero.health().value / most));
    hero.ReplaceHealth(most);
  }

  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  GameEntity& hero = *game.playerEntity();
  float lost = 0;
};

}  // namespace

void TellEncounters() {
  std::printf("%-10s", "stage 2");
  for (const int wave : kWaves) std::printf("  wave %d: won    s  lost", wave);
  std::printf("\n");
  for (const EncounterType type : {EncounterType::BOSS, EncounterType::GUARDIAN}) {
    std::printf("%-10s", std::string(engine::EnumName(type)).c_str());
    for (const int wave : kWaves) {
      int won = 0;
      float seconds = 0, lost = 0;
      for (int seed = 1; seed <= kFights; seed++) {
        ResetGame();
        engine::Random::Seed(seed);
        Runs::Begin(kStage);
        const Fight fight = Player(wave).Play(type);
        won += fight.isWon, seconds += fight.seconds, lost += fight.lost;
      }
      std::printf("  %10d/%d  %3.0f  %4.1f", won, kFights, seconds / kFights, lost / kFights);
      std::fflush(stdout);
    }
    std::printf("\n");
  }
}
