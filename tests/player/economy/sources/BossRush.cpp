#include "base/save/SaveLoadManager.h"
#include "player/economy/Sources.h"
#include "player/progress/BossRushData.h"
#include "player/progress/CustomEventTracker.h"
#include "player/progress/FeatureUnlockData.h"

namespace sources {
namespace {

// He wins it on two days of three, and every second time the extreme one, too.
Gift Win(const Visit& visit) {
  auto& rush = Saved<BossRushData>();
  Saved<FeatureUnlockData>().newFeaturePopupDailyModeComplete = true;
  rush.TryInitialize(false);
  for (const int difficulty : {0, 1}) {
    if (visit.day % 3 >= 2 - difficulty) continue;
    rush.Pass(difficulty);
    CustomEventTracker::GainProgress(
        difficulty == 0 ? CustomEventType::BeatDailyNormalXTimes : CustomEventType::BeatDailyExtremeXTimes, 1);
    rush.TryClaim(difficulty);
  }
  while (rush.TryClaimChest(rush.lastClaimedReward + 1)) {
  }
  return {};  // the record gives it itself
}

}  // namespace

Source BossRush() {
  return {.name = "boss rush",
          .gold = 0.3,
          .gems = 0.7,
          .opening = {.feature = FeatureType::DAILYMODE},
          .reason = ContextCategory::DailyModeNormal,
          .take = &Win,
          .isBuilt = true};
}

}  // namespace sources
