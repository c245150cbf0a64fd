#include "player/offers/SaleDays.h"

#include <algorithm>

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/time/DayClock.h"
#include "engine/core/Guard.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"

using engine::DateTime;

namespace {

constexpr int kWeek = 7, kMost = 4;  // days, and on how many of them
constexpr const char* kNoted = "SaleDays";

// Those of the last week.
engine::List<DateTime> Days() {
  auto days = engine::List<DateTime>::New();
  const std::string noted = engine::Preferences::GetText(kNoted);
  if (noted.empty()) return days;
  const DateTime today = SaleDays::Today();
  engine::Guarded("days with offers", [&] {
    for (const DateTime& each : engine::FromJsonText<engine::List<DateTime>>(noted)) {
      if (each > today.AddDays(-kWeek)) days.Add(std::min(each, today));
    }
  });
  // Days that lie ahead were noted before the clock was set back: from now on they are this one.
  engine::Preferences::SetText(kNoted, engine::ToJson(days).ToText());
  return days;
}

}  // namespace

DateTime SaleDays::Today() { return DayClock{orvell::OrvellFramework::Settings().dailyLoginResetHour}.NextReset(); }

bool SaleDays::IsFree() {
  const auto days = Days();
  return days.Count() < kMost && !days.Contains(Today());
}

void SaleDays::Count() {
  auto days = Days();
  if (days.Contains(Today())) return;
  days.Add(Today());
  engine::Preferences::SetText(kNoted, engine::ToJson(days).ToText());
}
