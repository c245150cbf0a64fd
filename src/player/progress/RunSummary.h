#pragma once
#include "base/save/Savable.h"
#include "engine/core/Map.h"
#include "engine/data/Enum.h"

ENUM(DailyModeType, none, BossRush);

// The progress and the gains of a run, as rewards and statistics need them. The run's snapshot is one.
class RunSummary : public Savable {
 public:
  int stageId = 0;
  int waveCount = 0;
  float survivalTime = 0;
  engine::Map<std::string, int> eventCollectablesCollected;  // shares the run's own map
  int goldCollected = 0, silverKeysCollected = 0, goldKeysCollected = 0;
  DailyModeType dailyModeType = DailyModeType::none;  // of the current run, also without a snapshot

  bool IsDailyMode() const { return dailyModeType != DailyModeType::none; }

  static RunSummary* Current();  // null before records are loaded; written where runs are kept
};
