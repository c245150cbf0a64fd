#include "partners/BrennetLiveOpsCalendar.h"

#include "base/settings/OrvellFramework.h"
#include "base/settings/OrvellFrameworkSettings.h"
#include "base/settings/OrvellLog.h"
#include "engine/core/Guard.h"
#include "engine/core/Services.h"
#include "engine/data/Preferences.h"
#include "engine/data/ToJson.h"
#include "partners/BrennetSessionService.h"
#include "partners/brennet/Server.h"

using namespace engine;
using brennet::Server;

namespace orvell {

namespace {

constexpr const char *kTag = "BrennetLiveOpsCalendar", *kCache = "BrennetLiveOpsCalendar.Cache.save";
constexpr float kStartLimit = 5;

void Log(const std::string& message) { OrvellLog::Log(kTag, message); }

WebRequest RequestFor(const brennet::Session& session, const std::string& calendarId) {
  const std::string client = OrvellFramework::Settings().clientId.value_or("");
  std::string address = "/eventcalendar/1/apps/" + Server::Encode(client) + "/players/" +
                        Server::Encode(session.GetCurrentPlayer()->PlayerId) + "/events";
  if (!calendarId.empty()) address += "?defaultCalendarId=" + Server::Encode(calendarId);
  return {.method = "POST",
          .address = std::move(address),
          .headers = {{"Content-Type", "application/json"},
                      {"Quellon-Access-Token", session.GetAccessToken()},
                      {"Quellon-App-Env", session.GetAppEnvironment()}},
          .followsRedirects = false};  // the token is only meant for this server
}

}  // namespace

Task<> BrennetLiveOpsCalendar::Init() {
  const double begin = Time::RealNow();
  try {
    co_await WithTimeout(FetchCalendar(), kStartLimit, &Time::UnscaledNow);
    Log(fmt::format("Fetch Duration: {}", Time::RealNow() - begin));
  } catch (const std::exception& e) {
    Log(fmt::format("Brennet BrennetLiveOpsCalendar Fetch Exception. {}", e.what()));
  }
}

Task<bool> BrennetLiveOpsCalendar::FetchCalendar(std::string calendarId) {
  const auto session = Services::Find<BrennetSessionService>()->Session();
  if (!session || session->GetAccessToken().empty()) co_return false;
  const WebResponse response =
      co_await Server::Send(&brennet::ServicesSettings::cloudHost, RequestFor(*session, calendarId));
  if (response.IsSuccess()) isFetched = true;
  try {
    Store(response.body);
    co_return response.IsSuccess();
  } catch (const std::exception& e) {
    Log(std::string("Something went wrong: ") + e.what());
  }
  co_return false;
}

void BrennetLiveOpsCalendar::Store(const std::string& answer) {
  const auto calendar = FromJsonText<CalendarData>(answer);
  if (calendar.calendarId.empty()) throw Error("the calendar has no id");
  std::string ids;  // what each event is configured with would fill the log
  for (const CalendarData::EventData& event : calendar.events) ids += " " + event.id;
  Log("Got Result From Server :" + ids);
  Calendars();
  calendars[calendar.calendarId] = calendar;
  Preferences::SetText(kCache, ToJson(calendars).ToText());
}

const Map<std::string, CalendarData>& BrennetLiveOpsCalendar::Calendars() {
  if (calendars) return calendars;
  try {
    calendars = FromJsonText<Map<std::string, CalendarData>>(Preferences::GetText(kCache));
  } catch (const std::exception& e) {
    Log(fmt::format("Calendar data get exception: {}", e.what()));
    Preferences::SetText(kCache, "{}");
  }
  if (!calendars) calendars = Map<std::string, CalendarData>::New();
  return calendars;
}

bool BrennetLiveOpsCalendar::TryGetCalendarById(const std::string& calendarId, CalendarData& calendarData) {
  const CalendarData* found = Calendars().Find(calendarId);
  if (found) calendarData = *found;
  return found;
}

}  // namespace orvell

// ---- What game code asks

using orvell::BrennetLiveOpsCalendar;
using orvell::CalendarData;
using orvell::OrvellFramework;

namespace {

BrennetLiveOpsCalendar* Publisher() { return Services::Find<BrennetLiveOpsCalendar>(); }

}  // namespace

Task<bool> OrvellFramework::FetchCalendar(std::string calendarId) {
  co_return Publisher() && co_await Publisher()->FetchCalendar(calendarId);
}
Map<std::string, CalendarData> OrvellFramework::GetCalendars() {
  return Publisher() ? Publisher()->Calendars() : Map<std::string, CalendarData>::New();
}
bool OrvellFramework::TryGetCalendarById(const std::string& calendarId, CalendarData& calendarData) {
  return Publisher() && Publisher()->TryGetCalendarById(calendarId, calendarData);
}
