#pragma once
#include "ecs/Contexts.h"
#include "engine/core/Static.h"
#include "run/waves/Difficulty.h"

struct ChapterWaveData;

// What the systems of waves ask and do alike. The wave itself is an entity of the run's state: `Wave` is its number.
namespace Waves {

// While this is set nobody comes by himself: trials and tests send their own enemies.
inline engine::Static<bool> areHeld;

bool AreResting(GameStateContext& state);  // they are held, the tutorial has waves of its own, or there is none yet
const ChapterWaveData& Get(GameStateContext& state, int wave);  // the last one beyond the end
const ChapterWaveData& Current(GameStateContext& state);
bool IsLast(GameStateContext& state);
// Of the last wave that was neither a horde nor a boss's: what an encounter, or a boss's company, is measured by.
EntityUtils::WaveMultipliers StrengthOfCrowd(GameContext& game, GameStateContext& state);
// A wave whose cast shoots has a high number, since few of it reach the hero. Who always does, as flocks and guardians,
// hits with this part of it, as hard as one of a usual crowd. A horde's own number is of one of its crowd already.
double PartOfOne(const ChapterWaveData& wave);
EntityUtils::WaveMultipliers StrengthOfOne(GameContext& game, GameStateContext& state);
void GoTo(GameStateContext& state, int wave);  // which begins, and becomes `Active`, in the next pass
void GoOn(GameStateContext& state);
bool HasJustChanged(GameStateContext& state);
bool IsBossJustDead(GameStateContext& state);            // the wave waits: there is much to see and to pick up
bool IsWon(GameContext& game, GameStateContext& state);  // the last boss is dead, and the victory about to come

// The enemies that keep a wave from ending.
ecs::GroupOf<GameEntity> CountedEnemies(GameContext& game);
ecs::GroupOf<GameEntity> CountedBosses(GameContext& game);

}  // namespace Waves
