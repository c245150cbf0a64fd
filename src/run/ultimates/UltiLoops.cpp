#include "run/ultimates/UltiLoops.h"

#include <utility>

#include "run/world/SoundSystems.h"

using M = GameMatcher;

UltiLoopSystem::UltiLoopSystem(Contexts& contexts)
    : loops{{SoundEvent::gp_ulti_frost_aura_loop, SoundEvent::gp_ulti_frost_aura_loop_STOP,
             contexts.game.GetGroup(M::AllOf({M::Projectile, M::UltiFrostAura}).NoneOf({M::Exploding}))},
            {SoundEvent::gp_ulti_inferno_rush_loop, SoundEvent::gp_ulti_inferno_rush_loop_STOP,
             contexts.game.GetGroup(M::AllOf({M::Player, M::InfernoRushing}))}} {}

void UltiLoopSystem::Execute() {
  for (Loop& loop : loops) loop.Turn(loop.sources.Count() > 0 && MayHum());
}

void UltiLoopSystem::TearDown() {
  for (Loop& loop : loops) loop.Turn(false);
}

void UltiLoopSystem::Loop::Turn(bool isOn) {
  if (std::exchange(isHeard, isOn) != isOn) SfxManager::Play2D(isOn ? begin : end);
}
