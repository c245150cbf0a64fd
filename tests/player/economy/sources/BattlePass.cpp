#include "base/save/SaveLoadManager.h"
#include "partners/brennet/EventRhythm.h"
#include "player/economy/Sources.h"
#include "player/events/BattlePassEventConfig.h"
#include "player/progress/BattlePassData.h"

namespace sources {
namespace {

void TellSeason(engine::DateTime now) {
  const auto rhythm = Source::RhythmOf("battle-pass");
  BattlePassData::AddEventInfo(std::make_shared<BattlePassEventInfo>(
      BattlePassEventInfo{.EventData = *rhythm->Occurrence("battle-pass", rhythm->NumberAt(now)),
                          .EventConfig = std::make_shared<BattlePassEventConfig>()}));
}

// The free track: he takes what his battles of the day have opened.
Gift TakeTiers(const Visit& visit) {
  auto& pass = Saved<BattlePassData>();
  if (!pass.IsInitialized() || pass.IsEventFinished()) {
    TellSeason(visit.now);
    pass.HandleEventInfos();
    pass.ClaimEndRewards();
  }
  for (int tier = 0; tier < pass.GetStepCount(); tier++) pass.TryClaim(tier, false);
  return {};  // the record gives it itself
}

}  // namespace

Source BattlePass() {
  return {.name = "battle pass",
          .gold = 0.55,
          .gems = 1,
          .opening = {.feature = FeatureType::BATTLEPASS},
          .reason = ContextCategory::BattlePass,
          .take = &TakeTiers,
          .isBuilt = true};
}

}  // namespace sources
