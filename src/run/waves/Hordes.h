#pragma once
#include "ecs/Contexts.h"

struct ChapterWaveData;

// Who of a horde comes next, and from where. It is asked of the stage for each of them: so a run that is continued has
// the same horde. Another way to come is a `HordeWay`, with its numbers in `HordeData`, and a case in `Place`.
namespace Hordes {

int ChooseKind(const ChapterWaveData& wave, int left);  // one of its enemies: each comes as often as its count says
bool MayCome(Contexts& contexts, int number);           // the next one, after so many
void Place(Contexts& contexts, GameEntity& enemy, int number);

}  // namespace Hordes
