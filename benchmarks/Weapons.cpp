#include <cstdio>

#include "Bench.h"
#include "Processes.h"
#include "Runs.h"
#include "ecs/Contexts.h"
#include "engine/App.h"
#include "engine/content/Assets.h"
#include "engine/core/Random.h"
#include "engine/data/Enum.h"
#include "run/Pilot.h"
#include "run/spells/SpellTrial.h"
#include "run/state/EnemyDataSO.h"

namespace {

struct Weapon {
  SkillType type;
  void (*learn)(GameContext& game);  // its perks, which it has from the third rarity on
};
constexpr Weapon kWeapons[] = {
    {SkillType::STAFF, [](GameContext& game) { game.hasWeapon1_1(true), game.hasWeapon1_2(true); }},
    {SkillType::SPELLBOOK, [](GameContext& game) { game.hasWeapon2_1(true), game.hasWeapon2_2(true); }},
    {SkillType::SWORD, [](GameContext& game) { game.hasWeapon3_1(true), game.hasWeapon3_2(true); }},
    {SkillType::CHAKRAM, [](GameContext& game) { game.hasWeapon4_1(true), game.hasWeapon4_2(true); }},
    {SkillType::ELECTROBRIDGE, [](GameContext& game) { game.hasWeapon5_1(true), game.hasWeapon5_2(true); }}};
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

// ---- What each does to whom, while a skilled player moves as he would

const char* const kFoes[] = {"boss-mammoth", "boss-octopus", "boss-skull", "a crowd", "a horde"};
constexpr int kLevels[] = {1, 3, 5};

// Damage a second for each level.
float Fight(const Weapon& weapon, bool hasPerks, int level, int foe) {
  constexpr float kSeconds = 60;
  const bool isBoss = std::string_view(kFoes[foe]).starts_with("boss");
  engine::Random::Seed(foe + 1);
  Runs::BeginAlone();
  for (int i = 0; i < 60; i++) engine::App::Step(1 / 60.0);  // until the run has begun
  Contexts& contexts = Contexts::sharedInstance();
  GameEntity& hero = *contexts.game.playerEntity();
  const GameEntity& skill = SpellTrial::Arm(weapon.type, level);
  if (hasPerks) weapon.learn(contexts.game);
  if (isBoss) {
    contexts.gameState.waveEntity()->isFirstMilestone(true);
    GameEntity& boss = *contexts.game.CreateEntity();
    boss.AddEnemyData(engine::Assets::Load<EnemyDataSO>(std::string("enemies/kinds/") + kFoes[foe])->GetData());
    boss.AddHealthMultiplier(1e6);
    boss.AddDamageMultiplier(0);
  }
  Pilot pilot(Pilot::Manner::Gathers);
  for (float time = 0; time < kSeconds; time += 1 / 60.0f) {
    hero.ReplaceHealth(hero.maxHealth().value);
    hero.ReplaceLevel(0);
    if (!isBoss) SpellTrial::KeepCrowd(level, kFoes[foe] == std::string_view("a horde"));
    pilot.Steer();
    engine::App::Step(1 / 60.0);
  }
  const double damage = GetEntityWithId(contexts.gameState, skill.dpsMeterId().value)->damage().value;
  return static_cast<float>(damage) / kSeconds / static_cast<float>(level + 1);
}

}  // namespace

void TellWeaponFights() {
  constexpr int kOfWeapon = std::size(kFoes) * std::size(kLevels);
  constexpr int kRows = 2 * static_cast<int>(std::size(kWeapons));  // without perks, and with them
  const auto done = Gather<float>(kRows * kOfWeapon, [](int i, float& damage) {
    const int row = i / kOfWeapon;
    damage = Fight(kWeapons[row / 2], row % 2 == 1, kLevels[i % std::size(kLevels)],
                   i % kOfWeapon / static_cast<int>(std::size(kLevels)));
  });
  std::printf("damage a second for each level, at levels 2, 4 and 6\n%14s", "");
  for (const char* foe : kFoes) std::printf("  %14s", foe);
  for (size_t i = 0; i < done.size(); i++) {
    const size_t row = i / kOfWeapon;
    const std::string name(row % 2 == 0 ? engine::EnumName(kWeapons[row / 2].type) : "  with perks");
    if (i % kOfWeapon == 0) std::printf("\n%-14s", name.c_str());
    std::printf("%s%4.0f", i % std::size(kLevels) == 0 ? "  " : " ", done[i]);
  }
  std::printf("\n");
}

void TellWeapons(int stage, int count) {
  const auto starts = Gather<Start>(static_cast<int>(std::size(kWeapons)) * count, [&](int i, Start& start) {
    Play(kWeapons[i / count].type, stage - 1, i % count + 1, start);
  });
  for (size_t weapon = 0; weapon < std::size(kWeapons); weapon++) {
    std::printf("%-14s", std::string(engine::EnumName(kWeapons[weapon].type)).c_str());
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
