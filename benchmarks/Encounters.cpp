#include <algorithm>
#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "run/Pilot.h"
#include "run/flow/GameController.h"
#include "run/state/GameStateSaveData.h"

using engine::Vec2;
using M = GameMatcher;

namespace {

constexpr int kStage = 1;
constexpr EncounterType kTypes[] = {EncounterType::BLESSING, EncounterType::BOSS, EncounterType::GUARDIAN};
constexpr float kSeen = 15;

struct Encounter {
  bool hasMap, hasBegun, isWon;
  float seconds, lost;  // seconds from its beginning; part of his health
  int wave;
};

// A whole run with gear for that stage, up to the end of an encounter, to which he goes at once.
class Player {
 public:
  explicit Player(int seed) : gathers(Pilot::Manner::Gathers, seed), duels(Pilot::Manner::Duels, seed) {
    gathers.getsUp = duels.getsUp = false;
  }
  void Play(Encounter& encounter) {
    double health = hero.health().value;
    while (!hero.isDead() && !state.hasGameOver() && !encounter.isWon) {
      const bool fights = HasFoesNear();
      Pilot& pilot = fights ? duels : gathers;
      if (std::exchange(last, &pilot) != &pilot) gathers.Release();
      pilot.goal = fights ? std::nullopt : Goal();
      pilot.Steer();
      engine::App::Step(1 / 30.0);
      const double lost = std::max(0.0, std::exchange(health, hero.health().value) - hero.health().value);
      encounter.hasMap |= Saved<GameStateSaveData>().mapTaken;
      encounter.hasBegun |= fights;
      encounter.isWon = Saved<GameStateSaveData>().encounterDone;
      if (!encounter.hasBegun) continue;
      encounter.seconds += 1 / 30.0f;
      encounter.lost += static_cast<float>(lost / hero.maxHealth().value);
    }
    encounter.wave = state.wave().value + 1;
  }

 private:
  bool HasFoesNear() const {
    return std::ranges::any_of(foes.All(), [this](const GameEntity* each) {
      return glm::distance(each->position().value, hero.position().value) < kSeen;
    });
  }
  std::optional<Vec2> Goal() const {
    for (const auto& group : {places, maps}) {
      for (const GameEntity* each : group.All()) return Vec2(each->position().value);
    }
    return std::nullopt;
  }

  Pilot gathers, duels;
  const Pilot* last = nullptr;
  GameContext& game = Contexts::sharedInstance().game;
  GameStateContext& state = Contexts::sharedInstance().gameState;
  const GameEntity& hero = *game.playerEntity();
  ecs::GroupOf<GameEntity> maps = game.GetGroup(M::AllOf({M::EventMap, M::Position}).NoneOf({M::Destroyed}));
  ecs::GroupOf<GameEntity> places =
      game.GetGroup(M::AllOf({M::Position, M::Tracked})
                        .AnyOf({M::BlessingShrine, M::BossEncounter, M::GuardianEncounter})
                        .NoneOf({M::Chest, M::EnemyData, M::StopTracking}));
  ecs::GroupOf<GameEntity> foes =
      game.GetGroup(M::AllOf({M::Enemy, M::Position}).AnyOf({M::Guardian, M::BossEncounter}).NoneOf({M::Destroyed}));
};

void Play(EncounterType type, int seed, Encounter& encounter) {
  engine::Random::Seed(seed);
  Runs::ComeTo(kStage);
  orvell::OrvellFramework::Settings().randomEncounterChance = 100;
  do {
    Runs::Play();
  } while (GameController::instance->Get()->currentEncounter != type);
  Player(seed).Play(encounter);
}

}  // namespace

void TellEncounters(int runs) {
  const auto all = Gather<Encounter>(static_cast<int>(std::size(kTypes)) * runs, [=](int i, Encounter& encounter) {
    Play(kTypes[i / runs], i % runs + 1, encounter);
  });
  std::printf("stage 2    took the map  began    won   seconds  lost%%  fell at wave\n");
  for (size_t i = 0; i < std::size(kTypes); i++) {
    int maps = 0, begun = 0, won = 0;
    float seconds = 0, lost = 0;
    std::string fallen;
    for (size_t run = i * static_cast<size_t>(runs); run < (i + 1) * static_cast<size_t>(runs); run++) {
      const Encounter& each = all[run];
      maps += each.hasMap, begun += each.hasBegun, won += each.isWon;
      seconds += each.seconds, lost += each.lost;
      if (!each.isWon) fallen += " " + std::to_string(each.wave) + (each.hasBegun ? " there" : "");
    }
    const auto fights = static_cast<float>(std::max(begun, 1));
    std::printf("%-10s %12d %6d %6d %9.0f %6.0f %s\n", std::string(engine::EnumName(kTypes[i])).c_str(), maps, begun,
                won, seconds / fights, 100 * lost / fights, fallen.c_str());
  }
}
