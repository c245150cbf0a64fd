#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Static.h"
#include "run/waves/Difficulty.h"

struct ChapterWaveData;

// What the systems of waves have in common. The wave itself is an entity of the run's state: `Wave` is its number.
namespace Waves {

// While this is set no enemies come by themselves: trials and tests send their own.
inline engine::Static<bool> areHeld;

bool AreResting(GameStateContext& state);  // waves are held, not begun yet, or those of the tutorial
const ChapterWaveData& Get(GameStateContext& state, int wave);  // beyond the end: the last wave
const ChapterWaveData& Current(GameStateContext& state);
bool IsLast(GameStateContext& state);
// The strength of the last wave that was no horde and had no boss: it is the measure for encounters and company.
EntityUtils::WaveMultipliers StrengthOfCrowd(GameContext& game, GameStateContext& state);
// Which part of a wave's damage flocks and guardians have. Crowds that shoot hit hard, since few shots reach the hero;
// flocks and guardians always reach him. For a horde it is 1: its damage is made for enemies that reach him.
double PartOfOne(const ChapterWaveData& wave);
EntityUtils::WaveMultipliers StrengthOfOne(GameContext& game, GameStateContext& state);
void GoTo(GameStateContext& state, int wave);  // the new wave begins, and becomes `Active`, in the next pass
void GoOn(GameStateContext& state);
bool HasJustChanged(GameStateContext& state);
bool IsBossJustDead(GameStateContext& state);            // the next wave waits: there is much to see and to pick up
bool IsWon(GameContext& game, GameStateContext& state);  // the last boss is dead, and the victory is about to be shown

// The enemies that keep a wave from ending.
ecs::GroupOf<GameEntity> CountedEnemies(GameContext& game);
ecs::GroupOf<GameEntity> CountedBosses(GameContext& game);

}  // namespace Waves
