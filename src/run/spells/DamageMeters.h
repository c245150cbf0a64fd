#pragma once

class Contexts;
class GameEntity;

// Meters that count a skill's damage: an entity of the game state for each of the skill's levels. Everything that the
// skill sends out knows the present meter by `DpsMeterId`.
namespace DamageMeters {

void Open(Contexts& contexts, GameEntity& skill, int level);
void Close(Contexts& contexts, GameEntity& skill);  // adds the meter to the skill's total; does nothing if none is open

}  // namespace DamageMeters
