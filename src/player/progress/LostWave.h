#pragma once
#include <algorithm>

#include "player/config/StageData.h"

// In which wave a stage was lost after so many: never in its last one, which completes it.
inline int LostWave(int survived) { return std::min(survived + 1, StageData::kWaves - 1); }
