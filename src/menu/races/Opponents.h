#pragma once
#include <cstdint>

#include "engine/core/List.h"
#include "engine/data/Record.h"
#include "menu/races/RaceConfig.h"

// One opponent.
struct AIData {
  int collectableCount = 0;
  float collectablePerHour = 0, learningBias = 0;
  RECORD(AIData, collectableCount, collectablePerHour, learningBias)
};

// The opponents of one event: who they are and how they go on. Nothing here knows the player's records, so that
// tests play thousands of races in a second; IaiHandler keeps them.
class Opponents {
 public:
  static constexpr int MIN_UPDATE_PERIOD = 5;  // minutes
  static constexpr int MAX_UPDATE_HOUR = 3;    // opponents rest for what exceeds it

  int growCount = 0;  // how many there will be
  float defaultCollectablePerHour = 0;
  DrawRange learningBiasRange, spreadPercentRange;

  int aiCount = 0;
  int64_t lastUpdate = 0;  // in seconds since 1970
  engine::List<AIData> all = engine::List<AIData>::New();

  void GenerateDefaultAIData(int64_t now);
  // Lets them collect until now, or until the race's end. `playerCollected`: what the player has brought home since
  // the last update. False: too little time has passed, and nothing has changed.
  bool ProcessAIBehaviour(int64_t now, int64_t end, int64_t playerCollected, float multiplier);

 private:
  AIData GenerateAIData(int count) const;
  void TryGrowAICount(int target);
};
