#include "run/world/ColorSystems.h"

#include "engine/core/Crowd.h"
#include "engine/core/Time.h"
#include "engine/world/Animator.h"
#include "engine/world/Material.h"
#include "engine/world/Renderer.h"

using M = GameMatcher;

namespace {

constexpr float kFade = 3;  // how much of the flash fades in a second
constexpr const char* kHitEffect = "_HitEffect";

// An enemy that is still white doesn't flinch again: a boss under constant fire would never take a step.
void Start(GameEntity& entity) {
  engine::MaterialPropertyBlock& block = *entity.materialPropertyBlock().value;
  entity.renderer().value->GetPropertyBlock(block);
  if (entity.hasAnimator() && block.GetFloat(kHitEffect) <= 0) entity.animator().value->SetTrigger("Damage");
}

}  // namespace

void ShowHitEffect(GameEntity& entity, float strength) {
  engine::MaterialPropertyBlock& block = *entity.materialPropertyBlock().value;
  engine::Renderer& renderer = *entity.renderer().value;
  renderer.GetPropertyBlock(block);
  block.SetFloat(kHitEffect, strength);
  renderer.SetPropertyBlock(block);
}

EmissionFadeOutSystem::EmissionFadeOutSystem(Contexts& contexts)
    : lit(contexts.game.GetGroup(M::AllOf({M::Emission, M::MaterialPropertyBlock, M::Renderer}))) {}

void EmissionFadeOutSystem::Execute() {
  const float step = kFade * engine::Time::Delta();
  for (GameEntity* entity : lit.All()) {
    if (entity->emission().value == 1 && step > 0 && !entity->gettingDestroyed()) Start(*entity);
    entity->ReplaceEmission(entity->gettingDestroyed() ? 0 : engine::MoveToward(entity->emission().value, 0, step));
  }
}

EmissionChangeSystem::EmissionChangeSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::Emission)) {}

bool EmissionChangeSystem::Filter(GameEntity& e) const {
  return e.hasEmission() && e.hasRenderer() && e.hasMaterialPropertyBlock() && !e.isOutOfSight();
}

void EmissionChangeSystem::React(const std::vector<GameEntity*>& changed) {
  engine::ForCrowd(
      changed,
      [](const GameEntity* entity) {
        entity->renderer().value.Fetch();
        engine::Fetch(entity->materialPropertyBlock().value.get(), 3);
      },
      [](GameEntity* entity) { ShowHitEffect(*entity, entity->emission().value); });
}

AnimationSystem::AnimationSystem(Contexts& contexts)
    : ReactiveSystem(contexts.game.CreateCollector(M::AllOf({M::Animation, M::Animator}))) {}

void AnimationSystem::React(const std::vector<GameEntity*>& changed) {
  for (GameEntity* entity : changed) {
    const bool isIdle = entity->animation().isIdle;
    entity->animator().value->SetFlag("Idle", isIdle);
    if (entity->hasMountAnimator()) entity->mountAnimator().value->SetFlag("Idle", isIdle);
  }
}
