#include "run/bosses/BossSpawnSystem.h"

#include <algorithm>

#include "player/progress/BossRushData.h"

using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr float kHalf = 15;  // of a cage whose size is 1
constexpr float kSize = 1.4f, kEnlarged = 1.7f;
constexpr Vec3 kFromHero(0.05f, 7, 0);

// A cage that is wider than the arena has its middle there, any other is moved inside.
float InArena(float place, float half, float arena) {
  return arena < half ? 0 : std::clamp(place, half - arena, arena - half);
}

}  // namespace

BossSpawnSystem::BossSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::EnemyData, M::Boss, M::View}))),
      game(contexts.game),
      state(contexts.gameState),
      rush(BossRushData::SettingOfRun()) {}

void BossSpawnSystem::React(const std::vector<GameEntity*>& bosses) {
  for (const GameEntity* boss : bosses) {
    GameEntity& entrance = AddEntrance(*boss);
    if (!boss->isBossEncounter()) entrance.AddPosition(AddCage());
  }
}

GameEntity& BossSpawnSystem::AddEntrance(const GameEntity& boss) const {
  GameEntity& smash = *game.CreateEntity();
  smash.isSpawned(true);
  smash.isEnemySkillSmash(true);
  smash.AddLinkedEntity(boss.id().value);
  smash.AddStartTime(state.time().value);
  smash.AddCount(0);
  smash.isActive(true);
  return smash;
}

Vec3 BossSpawnSystem::AddCage() const {
  const float size = rush ? rush->cageStartingScale : game.hasTalentEnlarge() ? kEnlarged : kSize, half = kHalf * size;
  Vec3 middle = game.playerEntity()->position().value + kFromHero;
  if (game.isWallSpawn()) {
    if (game.hasWallWidth()) middle.x = InArena(middle.x, half, game.wallWidth().value);
    if (game.hasWallHeight()) middle.y = InArena(middle.y, half, game.wallHeight().value);
  }
  GameEntity& cage = *game.CreateEntity();
  cage.isBossCage(true);
  cage.AddSize(size);
  cage.AddPosition(middle);
  cage.AddPrefab(rush ? "BossCageCircle" : "BossCage");
  return middle;
}
