#pragma once
#include <algorithm>

#include "player/config/StageData.h"

// In which wave a stage was lost after so many.
inline int LostWave(int survived) { return std::min(survived + 1, StageData::kWaves); }
// The part of the stage that was seen, from 0 to 1: a lost stage never looks complete.
inline float LostPart(int survived) {
  return static_cast<float>(std::min(survived + 1, StageData::kWaves - 1)) / StageData::kWaves;
}
