/*
 * Brings a boss in once its data and its view exist. Each new boss gets an entrance, which is a
 * smash skill that starts at once, and a boss of the stage also gets a cage whose middle becomes
 * the place of that smash.
 */
#include "run/bosses/BossSpawnSystem.h"

#include "run/state/RunKind.h"
#include "run/waves/BossCage.h"

using engine::Vec3;
using M = GameMatcher;

void MakeCage(GameEntity& cage, float size, bool isRound) {
  cage.isBossCage(true);
  cage.AddSize(size);
  cage.AddPrefab(isRound ? "BossCageCircle" : "BossCage");
}

BossSpawnSystem::BossSpawnSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::EnemyData, M::Boss, M::View}))),
      game(contexts.game),
      state(contexts.gameState),
      rush(RunKind::Current().Rush()) {}

void BossSpawnSystem::React(const std::vector<GameEntity*>& bosses) {
  for (const GameEntity* boss : bosses) {
    GameEntity& entrance = AddEntrance(*boss);
    // Only here does the smash get a position. For a boss of an encounter it stays without one.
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
  // A boss rush sets its own starting size, and its cage is round. Otherwise the size comes from
  // the state of the game.
  const float size = rush ? rush->cageStartingScale : BossCage::GetSize(game);
  const Vec3 middle(BossCage::Around(game, size).Center, 0);
  GameEntity& cage = *game.CreateEntity();
  cage.AddPosition(middle);
  MakeCage(cage, size, rush.has_value());
  return middle;
}
