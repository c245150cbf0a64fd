#pragma once

class GameEntity;

// When a spell casts. Its `LastActiveTime` is that of its last cast.
namespace CastClock {

// A period is over in the frame nearest to its end. The next one begins at that very time, too, unless it is long past:
// things would happen less often on a slow device.
bool IsOver(float begin, float period);
float NextAfter(float begin, float period);  // its begin

bool IsDue(const GameEntity& caster, float period);
void Restart(GameEntity& caster, float period);  // begins a new one
// With the perk for it one in fifty is shorter by so much, which is usually all of it, and the player is told.
void RestartOrRepeat(GameEntity& caster, float period, float skipped);

}  // namespace CastClock
