/*
 * Turns text into dates and back, and does calendar arithmetic on counts of 100 ns ticks. Tokens
 * cuts a text into numbers, words and signs; Reading walks them once, gathers date parts, time
 * parts, zone and fraction in its fields, and settles at the end which number is the year, month
 * or day. DateTime::Of makes ticks from the parts, and the calendar getters go back through DayOf.
 * TimeSpan sums stop at the ends of int64_t, and DateTime sums rest on them, so that they can be
 * clamped to the years 1 to 9999 without wrapping.
 */
#include "engine/data/Date.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <cmath>
#include <ctime>
#include <vector>

#include "engine/core/Time.h"
#include "engine/data/Json.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

namespace ch = std::chrono;

constexpr const char* kMonths[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
// Ticks count from 1 January of the year 1, sys_days from 1 January 1970. Of adds this difference
// and DayOf takes it away, so both need the same number.
constexpr int64_t kDaysTo1970 = 719162;
constexpr int64_t kUnixStart = kDaysTo1970 * TimeSpan::kDay;
constexpr int64_t kLast = 3'155'378'975'999'999'999;  // the last moment of the year 9999

ch::year_month_day DayOf(const DateTime& date) {
  return ch::sys_days(ch::days(date.ticks / TimeSpan::kDay - kDaysTo1970));
}

// The text is a view into what Tokens was given, so tokens must not outlive it. The value is set
// for numbers and stays 0 for the rest.
struct Token {
  enum Kind { Number, Word, Sign } kind;
  std::string_view text;
  int value = 0;
};

std::vector<Token> Tokens(std::string_view text) {
  const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
  const auto isLetter = [](char c) { return (c | 32) >= 'a' && (c | 32) <= 'z'; };
  std::vector<Token> tokens;
  for (size_t i = 0; i < text.size();) {
    size_t end = i + 1;
    Token token{Token::Sign, {}};
    if (isDigit(text[i])) {
      token.kind = Token::Number;
      while (end < text.size() && isDigit(text[end])) end++;
      // Nine digits at most go into the value, which therefore can't overflow an int; the text
      // keeps the whole length, by which TakeNumber tells 20261222 from 2026.
      for (size_t d = i; d < end && d < i + 9; d++) token.value = token.value * 10 + (text[d] - '0');
    } else if (isLetter(text[i])) {
      token.kind = Token::Word;
      while (end < text.size() && isLetter(text[end])) end++;
    }
    token.text = text.substr(i, end - i);
    // Spaces only separate. Other signs stay, one token for each character, because TakeNumber
    // looks at the neighbours of a number.
    if (token.text != " ") tokens.push_back(token);
    i = end;
  }
  return tokens;
}

// Three letters decide, so "Dec" and "December" both give 12. 0 means no month.
int MonthOf(std::string_view word) {
  for (int i = 0; i < 12; i++) {
    if (word.size() >= 3 && EqualsIgnoringCase(word.substr(0, 3), kMonths[i])) return i + 1;
  }
  return 0;
}

bool IsWeekday(std::string_view word) {
  constexpr std::string_view kDays = "mon tue wed thu fri sat sun";
  // Words hold letters only, so three of them can't match across a space in kDays, only a whole
  // entry.
  return word.size() >= 3 && kDays.find(ToLower(word.substr(0, 3))) != std::string_view::npos;
}

// Reads a date of any usual form, token by token.
class Reading {
 public:
  explicit Reading(std::string_view text) : tokens(Tokens(Trim(text))) {}

  std::optional<DateTime> Read() {
    for (size_t i = 0; i < tokens.size(); i++) {
      const Token& token = tokens[i];
      // Signs are passed over here and count only as neighbours of a number. TakeNumber may move i
      // forward, past the minutes of a zone.
      if (token.kind == Token::Number ? !TakeNumber(i) : token.kind == Token::Word && !TakeWord(token.text)) return {};
    }
    return Result();
  }

 private:
  char SignAt(size_t i) const { return i < tokens.size() && tokens[i].kind == Token::Sign ? tokens[i].text[0] : '\0'; }

  // These return false when the text is no date.
  bool TakeNumber(size_t& i) {
    const Token& token = tokens[i];
    const char before = i > 0 ? SignAt(i - 1) : '\0', after = SignAt(i + 1);
    // Must come before the test for colons: in 21:17:00+02:00 the 02 has a colon after it and
    // would be taken for a fourth part of the time. Before any time is read, a dash merely
    // separates parts of the date.
    if (timeParts > 0 && (before == '+' || before == '-')) return TakeZone(i, before == '-' ? -1 : 1);
    if (before == '.' && timeParts == 3) return TakeFraction(token.text);
    if (after == ':' || (before == ':' && timeParts > 0)) {
      // A fourth part would be written past the end of the array.
      if (timeParts == 3) return false;
      time[static_cast<size_t>(timeParts++)] = token.value;
    } else if (dateParts == 0 && token.text.size() == 8) {  // 20261222
      date = InThree(token.value);
      dateParts = 3;
      isYearFirst = true;
    } else if (dateParts == 3 && timeParts == 0 && token.text.size() == 6) {  // 211700
      time = InThree(token.value);
      timeParts = 3;
    } else {
      // Number, dot, number outside a time is refused, so that a text like 1.2.3 doesn't become a
      // date.
      const bool isVersion = after == '.' && i + 2 < tokens.size() && tokens[i + 2].kind == Token::Number;
      if (dateParts == 3 || isVersion) return false;
      if (dateParts == 0) isYearFirst = token.text.size() == 4;
      isYearShort = token.text.size() == 2;  // in the end: when it comes last
      date[static_cast<size_t>(dateParts++)] = token.value;
    }
    return true;
  }

  // 20261222 gives 2026, 12 and 22; 211700 gives 21, 17 and 0.
  static std::array<int, 3> InThree(int value) { return {value / 10000, value / 100 % 100, value % 100}; }

  bool TakeZone(size_t& i, int sign) {  // +02:00, +0200 or +02
    int hours = tokens[i].value, minutes = 0;
    if (SignAt(i + 1) == ':') {
      if (i + 2 >= tokens.size()) return false;
      // Moves the caller's index to the minutes, or else Read would take them for a part of the
      // time.
      minutes = tokens[i += 2].value;
    } else if (tokens[i].text.size() > 2) {
      // +0200 has the value 200: minutes 200 % 100 = 0, hours 200 / 100 = 2.
      minutes = hours % 100;
      hours /= 100;
    }
    zone = sign * (hours * 60 + minutes);
    hasZone = true;
    return hours <= 14 && minutes <= 59;
  }

  bool TakeFraction(std::string_view digits) {
    if (std::exchange(hasFraction, true)) return false;
    // Seven digits are exactly a number of ticks. Shorter fractions are filled with zeros, so .5
    // gives 5000000; digits after the seventh are dropped.
    for (size_t d = 0; d < 7; d++) fraction = fraction * 10 + (d < digits.size() ? digits[d] - '0' : 0);
    return true;
  }

  bool TakeWord(std::string_view word) {
    const auto is = [word](std::string_view other) { return EqualsIgnoringCase(word, other); };
    // A second month name isn't taken here and ends as an unknown word, which makes the whole text
    // no date.
    if (const int named = MonthOf(word); named && !month) {
      month = named;
    } else if (is("Z") || is("GMT") || is("UTC")) {
      // The zone stays as it is, so an offset may still follow: 21:17 GMT+0200 is read too.
      hasZone = true;
    } else if (word == "L") {
      // The mark that ToIso writes for local times, taken as a capital only.
      isLocal = true;
    } else if (is("PM")) {
      isAfternoon = true;
    } else if (is("AM")) {
      isMorning = true;
    } else {
      // T and weekdays are accepted without effect; a weekday isn't compared with the date. Any
      // other word ends the reading.
      return is("T") || IsWeekday(word);
    }
    return true;
  }

  std::optional<DateTime> Result() {
    // Year, month, day; or month, day, year; or, with the month in letters, day and year.
    if (dateParts != (month ? 2 : 3) || timeParts == 1) return {};
    int year = isYearFirst ? date[0] : date[static_cast<size_t>(dateParts - 1)];
    // Two digits at the end: 49 becomes 2049, 50 becomes 1950.
    if (!isYearFirst && isYearShort) year += year < 50 ? 2000 : 1900;
    // Has to be found before the next line fills in the month, since a month of 0 still tells here
    // that none came in letters. 12/22/2026 has its day in date[1], 22 Dec 2026 in date[0],
    // 2026-12-22 in date[2].
    const int day = month ? date[isYearFirst ? 1 : 0] : date[isYearFirst ? 2 : 1];
    if (!month) month = date[isYearFirst ? 1 : 0];
    // 12 AM becomes 0, 12 PM stays 12 and 9 PM becomes 21.
    if (isAfternoon || isMorning) time[0] = time[0] % 12 + (isAfternoon ? 12 : 0);
    // 24:00:00 is allowed and, like a second of 60, runs over into the next day or minute, because
    // Of simply adds the parts up.
    const bool isMidnight = time[0] == 24 && time[1] == 0 && time[2] == 0;
    if (month > 12 || month < 1 || (time[0] > 23 && !isMidnight) || time[1] > 59 || time[2] > 60) return {};
    const DateKind kind = hasZone ? DateKind::Utc : isLocal ? DateKind::Local : DateKind::None;
    try {
      DateTime result = DateTime::Of(year, month, day, time[0], time[1], time[2], kind);
      // The clock's face minus its offset is UTC: 21:17+02:00 becomes 19:17. This can leave the
      // range of years at either end, hence the test below.
      result.ticks += fraction - zone * TimeSpan::kMinute;
      return result.ticks >= 0 && result.ticks <= kLast ? std::optional(result) : std::nullopt;
    } catch (const Error&) {
      return {};
    }
  }

  std::vector<Token> tokens;
  std::array<int, 3> date{}, time{};
  int dateParts = 0, timeParts = 0, month = 0, zone = 0;  // the zone in minutes
  int64_t fraction = 0;                                   // ticks
  bool isYearFirst = false, isYearShort = false, hasFraction = false;
  bool hasZone = false, isLocal = false, isAfternoon = false, isMorning = false;
};

}  // namespace

TimeSpan TimeSpan::FromSeconds(double seconds) {
  const double ticks = seconds * kSecond;
  // llround gets only what fits into int64_t. Larger values stop at the ends, the lower one chosen
  // so that its negation still fits, and NaN, which fails all the comparisons, gives 0.
  return {std::abs(ticks) < 9e18 ? std::llround(ticks) : ticks > 0 ? INT64_MAX : ticks < 0 ? INT64_MIN + 1 : 0};
}

TimeSpan TimeSpan::operator+(TimeSpan other) const {
  int64_t sum = 0;
  const bool isTooLarge = __builtin_add_overflow(ticks, other.ticks, &sum);
  // A sum overflows only when both have the same sign, so the sign of this one tells at which end
  // to stop.
  return {isTooLarge ? ticks < 0 ? INT64_MIN : INT64_MAX : sum};
}

TimeSpan TimeSpan::operator-(TimeSpan other) const {
  int64_t difference = 0;
  const bool isTooLarge = __builtin_sub_overflow(ticks, other.ticks, &difference);
  // A difference that is too large has the sign of the first operand; 0 minus INT64_MIN rightly
  // goes to the upper end.
  return {isTooLarge ? ticks < 0 ? INT64_MIN : INT64_MAX : difference};
}

std::string TimeSpan::ToText() const {
  // Negated as unsigned, because INT64_MIN has no positive counterpart in int64_t. Minus 25 hours
  // is written as -1.01:00:00.
  const uint64_t size = ticks < 0 ? 0 - static_cast<uint64_t>(ticks) : static_cast<uint64_t>(ticks);
  const uint64_t days = size / kDay, part = size % kSecond;
  std::string text = ticks < 0 ? "-" : "";
  if (days > 0) text += fmt::format("{}.", days);
  text += fmt::format("{:02}:{:02}:{:02}", size / kHour % 24, size / kMinute % 60, size / kSecond % 60);
  if (part > 0) text += fmt::format(".{:07}", part);
  return text;
}

// Checks the day but not the time: hours, minutes and seconds beyond their usual range carry over,
// which Reading needs for 24:00:00.
DateTime DateTime::Of(int year, int month, int day, int hour, int minute, int second, DateKind kind) {
  const ch::year_month_day date{ch::year(year), ch::month(static_cast<unsigned>(month)),
                                ch::day(static_cast<unsigned>(day))};
  // The range is tested on the int, since ch::year can't hold every int.
  if (!date.ok() || year < 1 || year > 9999) throw Error(fmt::format("there is no day {}-{}-{}", year, month, day));
  const int64_t days = ch::sys_days(date).time_since_epoch().count() + kDaysTo1970;
  return {days * TimeSpan::kDay + hour * TimeSpan::kHour + minute * TimeSpan::kMinute + second * TimeSpan::kSecond,
          kind};
}

DateTime DateTime::UtcNow() { return {kUnixStart + Time::DeviceMicroseconds() * 10, DateKind::Utc}; }
DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::FromUnixSeconds(int64_t seconds) {
  constexpr int64_t kEnd = kLast / TimeSpan::kSecond;  // seconds: no moment is farther from 1970
  // Clamped before the multiplication, which could overflow otherwise; the sum then stops at the
  // first or last date.
  return DateTime{kUnixStart, DateKind::Utc} + TimeSpan{std::clamp(seconds, -kEnd, kEnd) * TimeSpan::kSecond};
}

// Both sides are divided before subtracting. Ticks are never negative in a valid date, so half a
// second before 1970 gives -1, where dividing the difference would give 0.
int64_t DateTime::ToUnixSeconds() const { return ToUtc().ticks / TimeSpan::kSecond - kUnixStart / TimeSpan::kSecond; }

DateTime DateTime::ToUtc() const {
  if (kind != DateKind::Local) return *this;
  std::tm parts{};
  parts.tm_year = Year() - 1900;
  parts.tm_mon = Month() - 1;
  parts.tm_mday = Day();
  parts.tm_hour = Hour();
  parts.tm_min = Minute();
  parts.tm_sec = Second();
  // Lets mktime find out whether summer time applies at that moment.
  parts.tm_isdst = -1;
  // std::tm has whole seconds only, so the rest of the ticks is added again.
  return FromUnixSeconds(std::mktime(&parts)) + TimeSpan{ticks % TimeSpan::kSecond};
}

DateTime DateTime::ToLocal() const {
  if (kind != DateKind::Utc) return *this;
  const std::time_t seconds = ToUnixSeconds();
  std::tm parts{};
  localtime_r(&seconds, &parts);
  // The offset is the one in force at that moment, summer time included. Adding it to the ticks
  // keeps the fraction of the second.
  return DateTime{ticks, DateKind::Local} + TimeSpan{parts.tm_gmtoff * TimeSpan::kSecond};
}

DateTime DateTime::operator+(TimeSpan span) const {
  // The inner sum stops at the ends of int64_t instead of wrapping, so the clamp sees the right
  // side.
  return {std::clamp<int64_t>((TimeSpan{ticks} + span).ticks, 0, kLast), kind};
}

int DateTime::Year() const { return static_cast<int>(DayOf(*this).year()); }
int DateTime::Month() const { return static_cast<int>(static_cast<unsigned>(DayOf(*this).month())); }
int DateTime::Day() const { return static_cast<int>(static_cast<unsigned>(DayOf(*this).day())); }

int DateTime::DayOfYear() const { return (Date() - Of(Year(), 1, 1)).Days() + 1; }

int DateTime::WeekOfYear() const {
  const int firstDay = (Of(Year(), 1, 1).DayOfWeek() + 6) % 7;  // Monday is 0
  // The first day shifts the count so that weeks change on Mondays. 1 January 2026 is a Thursday,
  // 3: 4 January gives (3 + 3) / 7 + 1 = 1, 5 January gives (4 + 3) / 7 + 1 = 2.
  return (DayOfYear() - 1 + firstDay) / 7 + 1;
}

// Seven digits hold every tick, and the last letter holds the kind, none for DateKind::None, so
// Parse restores both.
std::string DateTime::ToIso() const {
  return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}{}", Year(), Month(), Day(), Hour(), Minute(), Second(),
                     ticks % TimeSpan::kSecond,
                     kind == DateKind::Utc     ? "Z"
                     : kind == DateKind::Local ? "L"
                                               : "");
}

std::string DateTime::ToDayMonth() const { return fmt::format("{:02} {}", Day(), kMonths[Month() - 1]); }

std::optional<DateTime> DateTime::Parse(std::string_view text) { return Reading(text).Read(); }

// Null gives the default date with 0 ticks. Text that can't be read throws and leaves the value
// untouched.
void ReadJson(const Json& from, DateTime& value) {
  if (from.IsNull()) return void(value = {});
  const std::optional<DateTime> date = DateTime::Parse(from.AsText());
  if (!date) throw JsonError("'" + from.AsText() + "' is no date");
  value = *date;
}
void WriteJson(const DateTime& value, Json& to) { to = value.ToIso(); }
// Spans are stored as a bare number of ticks, not in the form of ToText.
void ReadJson(const Json& from, TimeSpan& value) { value.ticks = from.AsWhole(); }
void WriteJson(const TimeSpan& value, Json& to) { to = value.ticks; }

}  // namespace engine
