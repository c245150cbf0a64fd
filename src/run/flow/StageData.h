#pragma once
#include "engine/data/Record.h"

// A stage as designers set it.
struct StageData {
  int stageNo = 0;
  float countMultiplier = 1, healthMultiplier = 1, damageMultiplier = 1;  // of its enemies
  RECORD(StageData, stageNo, countMultiplier, healthMultiplier, damageMultiplier)
};
