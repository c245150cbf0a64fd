#include "run/encounters/BossCall.h"

#include "base/save/SaveLoadManager.h"
#include "engine/core/SceneObject.h"
#include "run/encounters/Places.h"
#include "run/state/EnemyDataSO.h"
#include "run/state/GameStateSaveData.h"
#include "run/waves/Waves.h"
#include "run/world/ViewSystems.h"

using M = GameMatcher;

namespace {

constexpr float kBegun = 0.15f;  // size at which the sign on the ground begins to grow

void ShowProgress(GameContext& game, const GameEntity& zone, float progress) {
  const auto altar = GetEntityWithId(game, zone.linkedEntity().id);
  if (!altar || !altar->hasVisual()) return;
  altar->visual().gameObject->Child(2)->SetLocalScale(engine::Vec3(kBegun + (1 - kBegun) * progress));
}

}  // namespace

BossEncounterEnterSystem::BossEncounterEnterSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::CallingBoss)), state(contexts.gameState) {}

void BossEncounterEnterSystem::React(const std::vector<GameEntity*>& zones) {
  for (GameEntity* zone : zones) zone->ReplaceStartTime(state.time().value);
}

CallingBossSystem::CallingBossSystem(Contexts& contexts)
    : game(contexts.game),
      state(contexts.gameState),
      calling(game.GetGroup(M::AllOf({M::CallingBoss, M::StartTime}).NoneOf({M::Destroyed}))) {}

void CallingBossSystem::Execute() {
  for (GameEntity* zone : calling.All()) {
    const float progress = (state.time().value - zone->startTime().value) / zone->endTime().value;
    if (progress > 1) {
      Call(*zone);
    } else {
      ShowProgress(game, *zone, progress);
    }
  }
}

void CallingBossSystem::Call(GameEntity& zone) const {
  zone.gettingDestroyed(true);
  const auto [health, damage] = Waves::StrengthOfCrowd(game, state);
  GameEntity& boss = *game.CreateEntity();
  boss.AddEnemyData(state.megaBossData().value->GetData());
  boss.AddDamageMultiplier(damage);
  boss.AddHealthMultiplier(health);
  boss.isBossEncounter(true);
  boss.isDelayed(true);
  if (const auto altar = GetEntityWithId(game, zone.linkedEntity().id)) {
    ShowUsedPlace(*altar);
    altar->isStopTracking(true);
  }
}

BossEncounterExitSystem::BossEncounterExitSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::CallingBoss, ecs::GroupEvent::Removed)), game(contexts.game) {}

void BossEncounterExitSystem::React(const std::vector<GameEntity*>& zones) {
  for (GameEntity* zone : zones) {
    zone->RemoveStartTime();
    ShowProgress(game, *zone, 0);
  }
}

EncounterBossKillSystem::EncounterBossKillSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Enemy, M::Destroyed, M::Boss}))) {}

void EncounterBossKillSystem::React(const std::vector<GameEntity*>&) {
  Saved<GameStateSaveData>().encounterDone = true;
}
