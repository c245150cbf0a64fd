#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Time.h"

// Attacks that take a while do so in steps: `Count` is the present step, `StartTime` when it began.
namespace Steps {

inline void Next(GameEntity& entity, int step) {
  entity.ReplaceCount(step);
  entity.ReplaceStartTime(Contexts::sharedInstance().gameState.time().value);
}

// Seconds of game time that the present step has lasted.
inline float Lasted(const GameEntity& entity) {
  return Contexts::sharedInstance().gameState.time().value - entity.startTime().value;
}

// Which part of something that takes so many seconds passes in this frame. What takes no time passes at once.
inline float PartOf(float seconds) { return seconds > 0 ? engine::Time::Delta() / seconds : 1; }

}  // namespace Steps
