#pragma once
#include <optional>

#include "player/config/RemoteFeatures.h"

// What kind of run this is: decided when it begins to load and kept until the next one. Whoever asks the player's
// records instead is told of the next run while this one still shows its results.
struct RunKind {
  enum Mode { Stage, Tutorial, BossRush };
  Mode mode = Stage;
  int stage = 0;             // from 0, as the player's progress counts them
  bool isContinued = false;  // the run goes on from a snapshot

  static const RunKind& Current();
  static void Decide();

  bool IsTutorial() const { return mode == Tutorial; }
  bool IsBossRush() const { return mode == BossRush; }
  std::optional<BossRushDataSetting> Rush() const;  // how the boss rush is set up; nothing in any other run
};
