#pragma once
#include <vector>

#include "base/settings/SettingsTypes.h"

namespace orvell {

// Milestones of a player's way: that he is back so many days after his first start. Each is told once, and only on that
// very day.
class DayIndexTracker {
 public:
  static std::vector<ReachDayEvent> Initialize();  // events that are due; they count as sent from now on
  static bool HasEventSent(const ReachDayEvent& item);
  static void SetEventSend(const ReachDayEvent& item);
};

}  // namespace orvell
