#pragma once
#include "run/ultimates/Ultimate.h"

// Wrapped in flames the hero runs twice as fast, burns enemies that he touches and can't be hurt. He can't stop, only
// turn (flow/InputController). With more stars two flames run beside him, and the ground burns behind him.
namespace InfernoRush {

void Begin(GameEntity& ulti);
void End(GameEntity& ulti);

}  // namespace InfernoRush

using InfernoRushActivationSystem = UltiActivation<&GameEntity::isUltiInfernoRush, &InfernoRush::Begin>;
using InfernoRushDeactivationSystem = UltiDeactivation<&GameEntity::isUltiInfernoRush, &InfernoRush::End>;
