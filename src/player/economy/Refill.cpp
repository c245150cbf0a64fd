#include "player/economy/Refill.h"

#include "base/time/ServerTimeController.h"
#include "engine/data/Numbers.h"

bool Refill(engine::DateTime& last, int seconds, const std::function<bool(int count)>& gain) {
  const ServerTime now = ServerTimeController::GetServerTimeSync();
  if (!now.online) return false;
  const double elapsed = (now.ServerDateUTC - last).TotalSeconds();
  const bool isAhead = elapsed < 0;  // the time came from a device whose clock was ahead
  const int count = engine::ToInt(elapsed / seconds);
  if (!isAhead && count < 1) return false;
  last = isAhead || gain(count) ? now.ServerDateUTC : last.AddSeconds(static_cast<double>(count) * seconds);
  return true;
}
