#include "run/world/DestroySystems.h"

#include "base/texts/LanguageManager.h"
#include "ecs/EntityLink.h"
#include "engine/core/Guard.h"
#include "engine/core/Random.h"
#include "engine/world/Animator.h"
#include "run/world/ColorSystems.h"
#include "run/world/Exits.h"
#include "run/world/FloatingText.h"
#include "run/world/Warnings.h"

using engine::Random;
using engine::SceneObject;
using engine::Vec3;
using M = GameMatcher;

namespace {

constexpr engine::Color kQuiet{0.73f, 0.8f, 0.91f, 1}, kRed{1, 0.42f, 0.37f, 1}, kGreen{0.61f, 0.91f, 0.29f, 1};
constexpr float kSameWord = 0.6f, kWordSize = 1.05f;  // seconds until the same word shows again
constexpr float kTogether = 0.5f;                     // seconds within which words stack up
constexpr int kRows = 3;

void Unlink(SceneObject& object) {
  if (ecs::EntityLink::Of(object)) ecs::EntityLink::Unlink(object);
}

}  // namespace

DestroyDestroyedSystem::DestroyDestroyedSystem(Contexts& contexts)
    : game(contexts.game),
      destroyed(game.GetGroup(M::Destroyed)),
      destroyedState(contexts.gameState.GetGroup(GameStateMatcher::Destroyed)) {}

void DestroyDestroyedSystem::Cleanup() {
  for (GameEntity* entity : destroyed.All()) {
    if (entity->isEnabled()) End(*entity);
  }
  for (GameStateEntity* entity : destroyedState.All()) {
    if (entity->isEnabled()) entity->Destroy();
  }
}

void DestroyDestroyedSystem::End(GameEntity& entity) {
  Warnings::Hide(entity);
  SceneObject* view = entity.hasView() ? entity.view().gameObject.Get() : nullptr;
  if (view) {
    Unlink(*view);
    // An entity whose exit fails must end all the same, or none of those after it would.
    if (!engine::Guarded("an exit", [&] { Leave(entity); })) view->Destroy();
  }
  if (entity.hasPhysicsGO() && entity.physicsGO().gameObject) {
    Unlink(*entity.physicsGO().gameObject);
    entity.physicsGO().gameObject->Destroy();
  }
  entity.Destroy();
}

void DestroyDestroyedSystem::Leave(GameEntity& entity) {
  if (entity.isEnemy() && !entity.isInstant()) {
    if (entity.isBoss()) EndBossFight(entity);
    EndLinked(entity);
  }
  Exits::Begin(entity);
}

void DestroyDestroyedSystem::EndLinked(const GameEntity& entity) {
  if (!entity.isRange3() || !entity.hasLinkedEntity()) return;
  if (const auto linked = GetEntityWithId(game, entity.linkedEntity().id)) linked->gettingDestroyed(true);
}

// ---- Words above the hero

DestroyDodgedSystem::DestroyDodgedSystem(Contexts& contexts)
    : state(contexts.gameState), dodged(contexts.game.GetGroup(M::Dodged)) {}

void DestroyDodgedSystem::Cleanup() {
  for (GameEntity* entity : dodged.All()) {
    entity->gettingDestroyed(true);
    const float now = state.hasTime() ? state.time().value : 0;
    if (now < nextWord && now >= nextWord - kSameWord) continue;  // several dodges at once show one word
    nextWord = now + kSameWord;
    state.CreateEntity()->AddProc(ProcType::Gained, "ingame_floating_dodged");
  }
}

DestroyProcSystem::DestroyProcSystem(Contexts& contexts)
    : game(contexts.game), state(contexts.gameState), procs(state.GetGroup(GameStateMatcher::Proc)) {}

// Words and numbers that appear at nearly the same time stand one above the other.
float DestroyProcSystem::NextRow() {
  constexpr float kHeight = 1.5f;
  const float now = state.hasTime() ? state.time().value : 0;
  row = std::abs(now - std::exchange(lastWord, now)) < kTogether ? (row + 1) % kRows : 0;
  return kHeight * static_cast<float>(row);
}

void DestroyProcSystem::Cleanup() {
  if (procs.Count() == 0) return;
  const auto hero = game.playerEntity();
  SceneObject* view = hero && hero->hasView() ? hero->view().gameObject.Get() : nullptr;
  for (GameStateEntity* entity : procs.All()) {
    entity->gettingDestroyed(true);
    if (!view) continue;  // no hero: the run is being left
    const ProcComponent& proc = entity->proc();
    FloatingText text;
    text.text = proc.type <= ProcType::Gained ? LanguageManager::GetString(proc.str.Get()) : proc.str.Get();
    text.color = proc.type >= ProcType::Gained ? kGreen : proc.type == ProcType::Lost ? kRed : kQuiet;
    if (proc.type <= ProcType::Gained) text.size = kWordSize;
    text.pace = 0.9f + Random::Range(-0.15f, 0.1f);
    text.Show(hero->position().value + Vec3(0, 2 + NextRow(), 0), view);
  }
}
