#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "engine/core/Task.h"
#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace orvell {

struct CalendarData {
  struct EventData {
    std::string id, name, templateId;
    engine::Json config;                       // what it means is the event's own business
    int32_t startDateSec = 0, endDateSec = 0;  // seconds since 1970 in UTC
    int32_t templateVersion = 0;
    std::string templateTypeId, templateTypeName;
    RECORD(EventData, id, name, templateId, config, startDateSec, endDateSec, templateVersion, templateTypeId,
           templateTypeName)
  };
  std::string calendarId, calendarName;
  engine::List<EventData> events = engine::List<EventData>::New();
  RECORD(CalendarData, calendarId, calendarName, events)
};

// The publisher's calendars of events. The last ones received stay readable without a network.
class BrennetLiveOpsCalendar : public std::enable_shared_from_this<BrennetLiveOpsCalendar> {
 public:
  engine::Task<> Init();  // fetches the player's own calendar, for a few seconds at most
  // Without an id it is the one that the service picks for the player. The answer is kept under its own id.
  engine::Task<bool> FetchCalendar(std::string calendarId = "");
  bool IsFetched() const { return isFetched; }  // since the program's start

  const engine::Map<std::string, CalendarData>& Calendars();  // by id; over ones, too
  bool TryGetCalendarById(const std::string& calendarId, CalendarData& calendarData);

 private:
  void Store(const std::string& answer);

  engine::Map<std::string, CalendarData> calendars;  // absent until somebody asks
  bool isFetched = false;
};

}  // namespace orvell
