#pragma once
#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace engine {

class Json;

// A length of time in steps of 100 ns.
struct TimeSpan {
  int64_t ticks = 0;

  static constexpr int64_t kSecond = 10'000'000, kMinute = 60 * kSecond, kHour = 60 * kMinute, kDay = 24 * kHour;
  static TimeSpan FromSeconds(double seconds);
  static TimeSpan FromDays(double days) { return FromSeconds(days * 86400); }

  double TotalSeconds() const { return static_cast<double>(ticks) / kSecond; }
  double TotalMinutes() const { return static_cast<double>(ticks) / kMinute; }
  double TotalHours() const { return static_cast<double>(ticks) / kHour; }
  double TotalDays() const { return static_cast<double>(ticks) / kDay; }
  int Days() const { return static_cast<int>(ticks / kDay); }  // the parts: 1 day 2 hours …
  int Hours() const { return static_cast<int>(ticks / kHour % 24); }
  int Minutes() const { return static_cast<int>(ticks / kMinute % 60); }
  int Seconds() const { return static_cast<int>(ticks / kSecond % 60); }

  std::string ToText() const;  // [-][d.]hh:mm:ss[.fffffff]
  auto operator<=>(const TimeSpan&) const = default;
  // Sums beyond what fits stop at the longest span.
  TimeSpan operator-() const { return TimeSpan() - *this; }
  TimeSpan operator+(TimeSpan other) const;
  TimeSpan operator-(TimeSpan other) const;
};

enum class DateKind : int { None, Utc, Local };

// A point in time: 100 ns since the year 1. The smallest one means "not yet" in many records. Comparing and subtracting
// look at the clock's face only: convert first when the kinds differ. Sums stop at the first and the last date there
// is.
struct DateTime {
  int64_t ticks = 0;
  DateKind kind = DateKind::None;

  static DateTime Of(int year, int month, int day, int hour = 0, int minute = 0, int second = 0,
                     DateKind kind = DateKind::None);
  static DateTime UtcNow();  // of the device
  static DateTime Now();     // the device's local time
  static DateTime FromUnixSeconds(int64_t seconds);
  // Any usual text, with or without a time and a zone. With a zone the result is UTC.
  static std::optional<DateTime> Parse(std::string_view text);

  int64_t ToUnixSeconds() const;  // truncated
  DateTime ToUtc() const;         // of a local one; others stay
  DateTime ToLocal() const;       // of an UTC one; others stay

  DateTime Date() const { return {ticks - ticks % TimeSpan::kDay, kind}; }
  TimeSpan TimeOfDay() const { return {ticks % TimeSpan::kDay}; }
  int Year() const;
  int Month() const;
  int Day() const;
  int Hour() const { return TimeOfDay().Hours(); }
  int Minute() const { return TimeOfDay().Minutes(); }
  int Second() const { return TimeOfDay().Seconds(); }
  int DayOfWeek() const { return static_cast<int>((ticks / TimeSpan::kDay + 1) % 7); }  // Sunday is 0
  int DayOfYear() const;
  int WeekOfYear() const;  // week 1 contains 1 January, weeks begin on Monday

  DateTime AddSeconds(double value) const { return *this + TimeSpan::FromSeconds(value); }
  DateTime AddMinutes(double value) const { return AddSeconds(value * 60); }
  DateTime AddHours(double value) const { return AddSeconds(value * 3600); }
  DateTime AddDays(double value) const { return AddSeconds(value * 86400); }

  std::string ToIso() const;       // 2026-12-22T21:17:00.0000000Z: reads back exactly equal
  std::string ToDayMonth() const;  // 22 Dec

  bool operator==(const DateTime& other) const { return ticks == other.ticks; }
  auto operator<=>(const DateTime& other) const { return ticks <=> other.ticks; }
  DateTime operator+(TimeSpan span) const;
  DateTime operator-(TimeSpan span) const { return *this + -span; }
  TimeSpan operator-(DateTime other) const { return TimeSpan{ticks} - TimeSpan{other.ticks}; }
};

void ReadJson(const Json& from, DateTime& value);
void WriteJson(const DateTime& value, Json& to);
void ReadJson(const Json& from, TimeSpan& value);
void WriteJson(const TimeSpan& value, Json& to);

}  // namespace engine
