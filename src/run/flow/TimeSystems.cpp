#include "run/flow/TimeSystems.h"

#include "engine/core/Guard.h"
#include "engine/core/Time.h"

void TimeSystem::Execute() { state.ReplaceTime(state.time().value + engine::Time::Delta()); }

// ---- Delayed looks and actions

DelayedPrefabSystem::DelayedPrefabSystem(Contexts& contexts)
    : state(contexts.gameState),
      waiting(contexts.game.GetGroup(GameMatcher::DelayedPrefab.NoneOf(
          {GameMatcher::Prefab, GameMatcher::PhysicsPrefab, GameMatcher::Destroyed}))) {}

void DelayedPrefabSystem::Execute() {
  for (GameEntity* entity : waiting.All()) {
    if (!entity->hasDelayedPrefab() || entity->delayedPrefab().spawnTime > state.time().value) continue;
    const DelayedPrefabComponent delayed = entity->delayedPrefab();
    if (!delayed.prefab.empty()) entity->AddPrefab(delayed.prefab);
    if (delayed.physicsPrefabRef.IsValid()) entity->AddPhysicsPrefab(delayed.physicsPrefabRef);
  }
}

DelayedActionSystem::DelayedActionSystem(Contexts& contexts)
    : state(contexts.gameState),
      waiting(contexts.game.GetGroup(GameMatcher::DelayedAction.NoneOf({GameMatcher::Created}))) {}

void DelayedActionSystem::Execute() {
  for (GameEntity* entity : waiting.All()) {
    // An earlier action in this loop may have removed this one.
    if (!entity->hasDelayedAction() || entity->delayedAction().invokeTime > state.time().value) continue;
    const auto action = entity->delayedAction().onAction;
    bool isDone = true;  // an action that throws is done, too: it would fail again in each frame
    engine::Guarded(*this, "Act", [&] { isDone = !action || action(entity); });
    if (isDone && entity->hasDelayedAction()) entity->RemoveDelayedAction();
  }
}

// ---- Entities that end

TimedSystem::TimedSystem(Contexts& contexts)
    : state(contexts.gameState), timed(contexts.game.GetGroup(GameMatcher::Timed)) {}

void TimedSystem::Execute() {
  for (GameEntity* entity : timed.All()) {
    if (entity->timed().removeTime < state.time().value) entity->gettingDestroyed(true);
  }
}
