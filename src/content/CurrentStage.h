#pragma once
#include "engine/core/Static.h"

// The stage that the player has reached, until the record of his progress tells it.
inline engine::Static<int> currentStage{0};
inline int CurrentStageIndex() { return *currentStage; }
