#include "partners/analytics/DayIndexTracker.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "engine/data/Preferences.h"

using engine::Preferences;

namespace orvell {

namespace {
std::string KeyOf(const ReachDayEvent& item) {
  return std::to_string(item.dayIndex) + "-" + item.eventId.Value().value_or("");
}
}  // namespace

std::vector<ReachDayEvent> DayIndexTracker::Initialize() {
  std::vector<ReachDayEvent> due;
  const int today = OrvellFramework::GetDayIndexAfterFirstOpen();
  if (today < 0) return due;
  for (const ReachDayEvent& each : OrvellFramework::Settings().ReachDayEvents) {
    if (each.dayIndex == today && !HasEventSent(each)) due.push_back(each);
  }
  for (const ReachDayEvent& each : due) SetEventSend(each);
  return due;
}

bool DayIndexTracker::HasEventSent(const ReachDayEvent& item) { return Preferences::Has(KeyOf(item)); }
void DayIndexTracker::SetEventSend(const ReachDayEvent& item) { Preferences::SetInt(KeyOf(item), 1); }

}  // namespace orvell
