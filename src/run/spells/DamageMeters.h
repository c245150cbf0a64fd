#pragma once

class Contexts;
class GameEntity;

// What a skill has done is counted by an entity of the game state for each of its levels. All that the skill makes
// knows the present one by `DpsMeterId`.
namespace DamageMeters {

void Open(Contexts& contexts, GameEntity& skill, int level);
void Close(Contexts& contexts, GameEntity& skill);  // adds to its total; nothing happens when none is open

}  // namespace DamageMeters
