#include "player/events/ForceRule.h"

#include <algorithm>

#include "base/time/ServerTimeController.h"
#include "engine/data/Numbers.h"

void ForceRule::SetRule(const ForceSettings& settings) {
  static_cast<ForceSettings&>(*this) = settings;
  if (RefreshForceLimitOnAppRestart) currentForceCount = 0;
}

bool ForceRule::CountTrigger() {
  if (currentTriggerValue < TriggerValue) {  // further ones change nothing
    currentTriggerValue++;
    OnChanged();
  }
  return currentTriggerValue >= TriggerValue && MayForce(ForceLimit);
}

bool ForceRule::MayForce(int limit) {
  const ServerTime time = ServerTimeController::GetServerTimeSync();
  if (time.online && lastShownTime > time.ServerDateUTC) {  // the clock was set back since
    lastShownTime = time.ServerDateUTC;
    OnChanged();
  }
  const engine::TimeSpan pause = engine::TimeSpan::FromSeconds(ForceFrequencySeconds);
  return time.ServerDateUTC - lastShownTime >= pause && (limit < 1 || currentForceCount < limit);
}

void ForceRule::CountShowing(bool isForced) {
  lastShownTime = ServerTimeController::Now();
  if (isForced) currentForceCount = engine::LimitedSum(currentForceCount, 1);
  OnChanged();
}
