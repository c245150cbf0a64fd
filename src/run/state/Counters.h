#pragma once

class GameStateContext;
class GameStateSaveData;

// What a run counts: each number is a component of its state and a field of its snapshot.
namespace Counters {

void Begin(GameStateContext& state);
void Restore(GameStateContext& state, const GameStateSaveData& save);
void Save(GameStateContext& state, GameStateSaveData& save);

}  // namespace Counters
