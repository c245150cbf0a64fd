#pragma once
#include "ecs/Contexts.h"

struct ChapterWaveData;

// Which enemy of a horde comes next, and from where. The stage is asked anew for each enemy: so a continued run has the
// same horde. A new way to come needs a `HordeWay`, its numbers in `HordeData`, and a case in `Place`.
namespace Hordes {

int ChooseKind(const ChapterWaveData& wave, int left);  // index of a kind: each comes as often as its count says
bool MayCome(Contexts& contexts, int number);           // whether the next enemy may come after `number` others
void Place(Contexts& contexts, GameEntity& enemy, int number);

}  // namespace Hordes
