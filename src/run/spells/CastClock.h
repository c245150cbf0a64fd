#pragma once

class GameEntity;

// When a spell casts. Its `LastActiveTime` is that of its last cast.
namespace CastClock {

bool IsDue(const GameEntity& caster, float period);
void Restart(GameEntity& caster, float period);  // begins a new one
// With the perk for it one in fifty is over at once, and the player is told.
void RestartOrRepeat(GameEntity& caster, float period);

}  // namespace CastClock
