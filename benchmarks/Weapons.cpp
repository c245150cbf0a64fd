#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/core/Random.h"
#include "engine/data/Enum.h"
#include "run/Pilot.h"
#include "run/spells/SpellTrial.h"

namespace {

constexpr SkillType kWeapons[] = {SkillType::STAFF, SkillType::SPELLBOOK, SkillType::SWORD, SkillType::CHAKRAM,
                                  SkillType::ELECTROBRIDGE};
constexpr float kMoments[] = {30, 60, 100, 150};  // seconds

struct Start {
  float kills[std::size(kMoments)], levels[std::size(kMoments)], health;
};

void Play(SkillType weapon, int stage, int seed, Start& start) {
  engine::Random::Seed(seed);
  Runs::ComeTo(stage);
  Runs::Play();
  SpellTrial::Arm(weapon, 0);
  Contexts& contexts = Contexts::sharedInstance();
  const GameEntity& hero = *contexts.game.playerEntity();
  Pilot pilot(Pilot::Manner::Gathers, seed);
  for (size_t i = 0; i < std::size(kMoments); i++) {
    while (contexts.gameState.time().value < kMoments[i] && !hero.isDead()) {
      pilot.Steer();
      engine::App::Step(1 / 60.0);
    }
    start.kills[i] = static_cast<float>(hero.killCount().value);
    start.levels[i] = static_cast<float>(hero.level().value + 1);
  }
  start.health = hero.health().value / hero.maxHealth().value;
}

}  // namespace

void TellWeapons(int stage, int count) {
  const auto starts = Gather<Start>(static_cast<int>(std::size(kWeapons)) * count, [&](int i, Start& start) {
    Play(kWeapons[i / count], stage - 1, i % count + 1, start);
  });
  for (size_t weapon = 0; weapon < std::size(kWeapons); weapon++) {
    std::printf("%-14s", std::string(engine::EnumName(kWeapons[weapon])).c_str());
    const Start* const own = &starts[weapon * static_cast<size_t>(count)];
    for (size_t moment = 0; moment < std::size(kMoments); moment++) {
      float kills = 0, levels = 0;
      for (int i = 0; i < count; i++) kills += own[i].kills[moment], levels += own[i].levels[moment];
      std::printf("  %3.0f s: %4.0f kills, level %4.1f", kMoments[moment], kills / static_cast<float>(count),
                  levels / static_cast<float>(count));
    }
    float health = 0;
    for (int i = 0; i < count; i++) health += own[i].health;
    std::printf("  health %.0f %%\n", 100 * health / static_cast<float>(count));
  }
}
