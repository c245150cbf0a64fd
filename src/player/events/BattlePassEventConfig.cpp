#include "player/events/BattlePassEventConfig.h"

#include "engine/core/Services.h"
#include "player/progress/BattlePassData.h"

LIVE_EVENT(BattlePassEventConfig);

// Rewards and task stay as they were on the season's first day, whatever an update has changed since: the player was
// shown them. Its dates follow the calendar.
void BattlePassEventConfig::Initialize(const EventData& event, ActivationType activationType) {
  const auto info = std::make_shared<BattlePassEventInfo>(event, activationType, shared_from_this());
  const EventData* begun = engine::Services::Find<LiveOpsService>()->FindEventSnapshot(event.id);
  if (begun) info->EventData.config = begun->config;
  BattlePassData::AddEventInfo(info);
}

void BattlePassEventConfig::EraseEvent(const EventData& event) const {
  if (auto* service = engine::Services::Find<LiveOpsService>()) service->EraseEventSnapshot(event);
}

void BattlePassEventConfig::LookAgain() {
  if (auto* service = engine::Services::Find<LiveOpsService>()) service->LookAgain(kTemplate);
}
