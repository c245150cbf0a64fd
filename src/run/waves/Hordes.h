#pragma once
#include <optional>

#include "ecs/Contexts.h"
#include "engine/core/Math.h"

struct ChapterWaveData;

// Who of a horde comes next, and from where. It is asked of the stage for each of them: so a run that is continued has
// the same horde. Another way to come is a `HordeWay`, with its numbers in `HordeData`, and a line in `FindPlace`.
namespace Hordes {

int ChooseKind(const ChapterWaveData& wave, int left);      // one of its enemies: each comes as often as its count says
std::optional<engine::Vec3> FindPlace(Contexts& contexts);  // none: where all enemies appear

}  // namespace Hordes
