#include "menu/snitch/SnitchData.h"

#include <algorithm>

#include "base/save/SaveLoadManager.h"
#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/ReadFeature.h"
#include "base/time/ServerTimeController.h"
#include "engine/core/Random.h"
#include "player/rewards/RewardData.h"

using engine::DateTime;

SAVABLE(SnitchData);

void RemoteSnitchData::CheckConfig() const {
  if (duration <= 0) throw engine::Error("nobody could catch it in time");
  if (cooldown <= 0) throw engine::Error("it would come back as soon as it is gone");
  if (rewards.IsEmpty() || std::ranges::any_of(rewards, &RemoteRewardData::HoldsNothing)) {
    throw engine::Error("its bag is empty");
  }
}

void SnitchData::LoadRemoteData() {
  remoteData = orvell::ReadFeature<RemoteSnitchData>(orvell::OrvellFramework::Settings().snitchConfig, "the snitch");
}

bool SnitchData::IsOnCooldown() {
  const DateTime now = ServerTimeController::Now();
  if (_lastShownTime > now.AddSeconds(GetDuration())) {  // the clock was set back since
    _lastShownTime = now;
    SetDirty();
  }
  return remoteData && now < _lastShownTime.AddSeconds(remoteData->cooldown);
}

void SnitchData::UpdateLastShownTime() {
  _lastShownTime = ServerTimeController::Now().AddSeconds(GetDuration());
  SetDirty();
}

ItemList SnitchData::GetRewards() const {
  if (!remoteData) return ItemList::New();
  const int bag = engine::Random::Range(0, remoteData->rewards.Count());
  return remoteData->rewards[bag].GetRewardData().GetItemsToGain();
}
