#pragma once
#include "ecs/Contexts.h"

// Attacks that go on for a while do so in steps: `Count` is the present one, `StartTime` when it began.
namespace Steps {

inline void Next(GameEntity& entity, int step) {
  entity.ReplaceCount(step);
  entity.ReplaceStartTime(Contexts::sharedInstance().gameState.time().value);
}

// Seconds of game time that the present step has lasted.
inline float Lasted(const GameEntity& entity) {
  return Contexts::sharedInstance().gameState.time().value - entity.startTime().value;
}

}  // namespace Steps
