#pragma once
#include "base/save/SaveLoadManager.h"
#include "player/progress/BattlePassData.h"

inline BattlePassData& Pass() { return Saved<BattlePassData>(); }  // the record that all screens of the pass show
