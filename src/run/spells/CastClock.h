#pragma once

class GameEntity;

// When a spell casts. `LastActiveTime` is the time of its last cast.
namespace CastClock {

// A period ends in the frame nearest to its end, and the next one begins at its exact end, unless that was long ago.
// Otherwise things would happen less often on slow devices.
bool IsOver(float begin, float period);
float NextAfter(float begin, float period);  // when the next period begins

bool IsDue(const GameEntity& caster, float period);
void Restart(GameEntity& caster, float period);  // begins a new period
// With the perk for it one cast in fifty is repeated: the next period is `skipped` seconds shorter. A text tells it.
void RestartOrRepeat(GameEntity& caster, float period, float skipped);

}  // namespace CastClock
