#include "player/events/DealWindow.h"

#include <algorithm>

#include "base/time/ServerTimeController.h"

using engine::DateTime;
using engine::TimeSpan;

namespace {

bool IsSet(DateTime date) { return date.ticks > 0; }

}  // namespace

void DealWindow::SetEvent(const CalendarEvent::EventData& event, const DealTimes& times) {
  static_cast<DealTimes&>(*this) = times;
  _startTime = DateTime::FromUnixSeconds(event.startDateSec);
  _endTime = DateTime::FromUnixSeconds(event.endDateSec);
}

bool DealWindow::FollowClock() {
  const ServerTime time = ServerTimeController::GetServerTimeSync();
  const DateTime now = time.ServerDateUTC;
  if (!IsConfigured() || !time.online || now < _startTime) return false;
  // What lies ahead was stored before the clock was set back: it counts as now. Time that ran out then hasn't yet.
  bool hasChanged = std::max(_lastSeenTime, _cooldownStartTime) > now;
  const bool ranOut = DurationSeconds > 0 && _cooldownStartTime == _lastSeenTime.AddSeconds(DurationSeconds);
  if (_cooldownStartTime > now && ranOut) isOnCooldown = false;
  _lastSeenTime = std::min(_lastSeenTime, now);
  _cooldownStartTime = std::min(_cooldownStartTime, now);
  while (MoveOn(now)) hasChanged = true;
  if (hasChanged) OnChanged();
  return hasChanged;
}

// One step on the way from what is stored to now. False: there is none left.
bool DealWindow::MoveOn(DateTime now) {
  const bool isOfEvent = IsSet(_startTime), closes = DurationSeconds > 0;
  if (isOfEvent && (!HasOpened() || (isOnCooldown && !closes))) {
    const DateTime first = closes ? now : _startTime;
    if (!CheckGracePeriod(first)) return false;
    OpenAt(first);
    return true;
  }
  if (!isOnCooldown) {
    if (!IsOver(now)) return false;
    isOnCooldown = true;
    _cooldownStartTime = _lastSeenTime.AddSeconds(DurationSeconds);
    BeginRest(false);
    return true;
  }
  const DateTime restEnd = _cooldownStartTime.AddSeconds(GetCooldown());
  if (GetCooldown() < 0 || now <= restEnd) return false;
  if (isOfEvent) return Reopen(restEnd, now);
  Reset();
  return true;
}

// The last opening that was due by now; nobody has seen those before it.
bool DealWindow::Reopen(DateTime first, DateTime now) {
  const DateTime latest = std::min(now - TimeSpan{1}, _endTime.AddSeconds(-static_cast<double>(GracePeriod)));
  if (latest < first) return false;
  const int64_t round = TimeSpan::FromSeconds(static_cast<double>(DurationSeconds) + GetCooldown()).ticks;
  OpenAt(first + TimeSpan{(latest - first).ticks / round * round});
  return true;
}

void DealWindow::OpenAt(DateTime start) {
  isOnCooldown = false;
  _lastSeenTime = start;
  BeginAnew();
}

void DealWindow::StartDuration() {
  _lastSeenTime = ServerTimeController::Now();
  OnChanged();
}

void DealWindow::StartCooldown() {
  isOnCooldown = true;
  _cooldownStartTime = ServerTimeController::Now();
  BeginRest(true);
  OnChanged();
}

void DealWindow::Reset() {
  isOnCooldown = false;
  _lastSeenTime = {};
  BeginAnew();
  OnChanged();
}

bool DealWindow::HasOpened() const { return IsSet(_lastSeenTime) && _lastSeenTime >= _startTime; }

bool DealWindow::IsOver(DateTime now) const {
  return HasOpened() && DurationSeconds > 0 && now > _lastSeenTime.AddSeconds(DurationSeconds);
}

bool DealWindow::IsOpen() const { return IsConfigured() && HasOpened() && !IsResting(); }
bool DealWindow::IsResting() const { return isOnCooldown || IsOver(ServerTimeController::Now()); }

bool DealWindow::CheckGracePeriod(DateTime start) const {
  return !IsSet(_endTime) || (_endTime - start).TotalSeconds() >= GracePeriod;
}

DateTime DealWindow::GetCloseTime() const {
  if (DurationSeconds <= 0) return _endTime;
  const DateTime close = _lastSeenTime.AddSeconds(DurationSeconds);
  return IsSet(_endTime) ? std::min(close, _endTime) : close;
}

double DealWindow::GetRemainingTime() const { return (GetCloseTime() - ServerTimeController::Now()).TotalSeconds(); }
