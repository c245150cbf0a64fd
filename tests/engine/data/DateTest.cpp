/*
 * Checks how dates, time spans and numbers are read, computed and written, above all at the edges
 * of their ranges. Usual texts are compared with one known moment, while odd or cut-off ones are
 * collected in a diary and compared as a whole with a golden file. Time zone, device clock and
 * number style are state of the whole process, so a test that changes one has to put it back or
 * leave a usual value.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "Golden.h"
#include "engine/core/Static.h"
#include "engine/core/Time.h"
#include "engine/data/Date.h"
#include "engine/data/Json.h"
#include "engine/data/Numbers.h"

namespace engine {
namespace {

TEST(Date, ReadsUsualTexts) {
  const DateTime moment = DateTime::Of(2026, 12, 22, 21, 17, 5);
  // All of these name the same moment. An offset is taken off and the kind becomes Utc:
  // 23:17:05+02:00 and 19:47:05-0130 are both 21:17:05. Without a zone the time stays as written
  // and the kind is None.
  const std::pair<const char*, DateKind> cases[] = {
      {"2026-12-22T21:17:05", DateKind::None},        {"2026-12-22 21:17:05Z", DateKind::Utc},
      {"2026-12-22T23:17:05+02:00", DateKind::Utc},   {"2026-12-22T19:47:05.000-0130", DateKind::Utc},
      {"12/22/2026 9:17:05 PM", DateKind::None},      {"Tue, 22 Dec 2026 21:17:05 GMT", DateKind::Utc},
      {"December 22, 2026 21:17:05", DateKind::None}, {"20261222T211705Z", DateKind::Utc},
      {"12/22/26 21:17:05", DateKind::None},          {"20261222T221705.0+0100", DateKind::Utc},
      {"2026 Dec 22 21:17:05", DateKind::None},       {"22 Dec 26 21:17:05", DateKind::None},
      {"2026-12-23T11:17:05+14:00", DateKind::Utc},   {"2026-12-22T22:16:05+00:59", DateKind::Utc},
  };
  for (const auto& [text, kind] : cases) {
    const auto parsed = DateTime::Parse(text);
    ASSERT_TRUE(parsed) << text;
    // The first 27 characters are date and time with seven decimals. What follows depends on the
    // kind, which is checked separately.
    EXPECT_EQ(parsed->ToIso().substr(0, 27), moment.ToIso()) << text;
    EXPECT_EQ(parsed->kind, kind) << text;
  }
  EXPECT_EQ(DateTime::Parse("2026-12-22"), moment.Date());
  EXPECT_EQ(DateTime::Parse(std::string_view("2026-12-229").substr(0, 10)), moment.Date()) << "no more than is given";
  EXPECT_EQ(DateTime::Parse("12/22/2026 12:17:05 AM"), DateTime::Of(2026, 12, 22, 0, 17, 5));
  EXPECT_EQ(DateTime::Parse("12/22/2026 12:17:05 PM"), DateTime::Of(2026, 12, 22, 12, 17, 5));
  // Years of two digits turn at 50: up to 49 they belong to 2000, from 50 on to 1900.
  EXPECT_EQ(DateTime::Parse("12/22/49")->Year(), 2049);
  EXPECT_EQ(DateTime::Parse("12/22/50")->Year(), 1950);
  // A day or hour out of range is refused, not carried over: February 30 doesn't become March 2. A
  // time without a date is no date either.
  for (const char* bad : {"", "soon", "2026-13-01", "2026-02-30", "12:30", "2026-12-22T25:00:00", "1 2 3 4", "1.2.3",
                          "2026-12-22T21:17:05+99:99", "2026-12-22T21:17:05+02:60", "2026-12-22T24:59:59", "20261322",
                          "2026-12-22T21:17:05+02:", "1.12.2026", "2026-12-22T21:17:05.5.5"}) {
    EXPECT_FALSE(DateTime::Parse(bad)) << bad;
  }
}

// What is cut off or written in an unusual way is the date that it says, or none: golden/dates.txt has the texts, and
// what is read of them as soon as one letter more changes it.
TEST(Date, UnusualTexts) {
  std::string diary;
  const auto read = [](const std::string& text) {
    const std::optional<DateTime> date = DateTime::Parse(text);
    return date ? date->ToIso() : std::string("none");
  };
  for (const std::string text :
       {"2026-12-22T21:17:05.1234567+02:30", "2026-12-22T21:17:05.5-0130", "12/22/2026 9:17:05 PM",
        "Tue, 22 Dec 2026 21:17:05 GMT", "December 22, 2026 21:17", "20261222T221705.25+01", "2026 Dec 22 21:17:05 L",
        "9:17 AM 2/3/26", "22 Dec 26 21:17:05 UTC"}) {
    diary += text + "\n";
    std::string before;
    // Reads every beginning of the text, one letter longer each time, and writes a line only where
    // the result changes. As before starts empty, the first letter always gets a line.
    for (size_t end = 1; end <= text.size(); end++) {
      const std::string now = read(text.substr(0, end));
      if (now != before) diary += fmt::format("  {}: {}\n", text.substr(0, end), now);
      before = now;
    }
  }
  for (const char* text : {"2026-00-22",
                           "2026-12-00",
                           "2026-12-22 00:00",
                           "2026-12-22 23:59:59",
                           "2026-12-22 23:59:60",
                           "2026-12-22 23:59:61",
                           "2026-12-22 23:60",
                           "2026-12-22 24:00",
                           "2026-12-22 24:00:01",
                           "2026-12-22 24:01",
                           "2026-12-22 12:00 AM",
                           "2026-12-22 12:00 PM",
                           "2026-12-22 1:00 pm",
                           "2026-12-22 1:00 am",
                           "2026-12-22 0:00+14:00",
                           "2026-12-22 0:00+14:01",
                           "2026-12-22 0:00+15:00",
                           "2026-12-22 0:00-14",
                           "0001-01-01",
                           "0001-01-01 0:00+1",
                           "0000-01-01",
                           "9999-12-31 23:59-1",
                           "10000-01-01",
                           "2024-02-29",
                           "2025-02-29",
                           "Sunday",
                           "Sun 1 Mar 2026",
                           "Sund 1 March 2026",
                           "Su 1 Ma 2026",
                           "1 May 2026 June",
                           "1 2026 Sept",
                           "2026-12-22 1 2",
                           "2026122",
                           "202612222",
                           "20261222 1234567",
                           "20261222 123456 7",
                           "2026-12-22 1:2:3:4",
                           "2026-12-22 +1",
                           "1.2.2026",
                           "1. 2. 2026",
                           "2026.2",
                           "999999999999-1-1",
                           "  2026-12-22  ",
                           "22-Dec-2026",
                           "2026-12-22 z"}) {
    diary += fmt::format("{}: {}\n", text, read(text));
  }
  ExpectGolden("dates", diary);
}

TEST(Date, ReadsBackExactly) {
  for (const DateKind kind : {DateKind::None, DateKind::Utc, DateKind::Local}) {
    const DateTime date{639'000'123'456'789'012, kind};
    Json json;
    WriteJson(date, json);
    DateTime back;
    ReadJson(json, back);
    EXPECT_EQ(back.ticks, date.ticks);
    EXPECT_EQ(back.kind, kind);
    EXPECT_EQ(date.ToLocal().ToUtc().ticks, date.ToUtc().ticks);
    // Only Utc turns into Local. A date of kind None names no zone, so there is nothing to convert
    // from.
    EXPECT_EQ(date.ToLocal().kind, kind == DateKind::Utc ? DateKind::Local : kind);
  }
}

TEST(Date, StopsAtItsEnds) {
  // Copied into a string, since the pointer from getenv may not survive the setenv calls below. An
  // unset and an empty TZ are treated alike and end up unset.
  const std::string zone = getenv("TZ") ? getenv("TZ") : "";
  const DateTime last = DateTime::Parse("9999-12-31T23:59:59.9999999Z").value();
  // Zones on both sides of UTC, so that the first moment would fall before the range in the west
  // and the last one beyond it in the east. In the short form the sign is reversed: EST5 is five
  // hours behind UTC, JST-9 nine ahead. tzset makes the C library read the change.
  for (const char* place : {"America/New_York", "Asia/Tokyo", "Europe/Berlin", "EST5", "JST-9"}) {
    setenv("TZ", place, 1);
    tzset();
    const DateTime noon = DateTime::Of(2026, 7, 1, 12, 0, 0, DateKind::Utc);
    EXPECT_EQ(noon.ToLocal().ToUtc(), noon) << place;
    for (const DateTime& end :
         {DateTime{0, DateKind::Utc}, DateTime{0, DateKind::Local}, last, DateTime{last.ticks, DateKind::Local}}) {
      // A conversion that left the range would write a year that Parse refuses, so reading the
      // text back shows that it stopped at the end.
      for (const DateTime& date : {end.ToLocal(), end.ToUtc(), end.ToLocal().ToUtc()}) {
        EXPECT_TRUE(DateTime::Parse(date.ToIso())) << place << " " << date.ToIso();
      }
    }
  }
  zone.empty() ? unsetenv("TZ") : setenv("TZ", zone.c_str(), 1);
  tzset();
  // 1e12 seconds are more than 31,000 years, so even the smallest of these passes both ends.
  // Results stop there, and the default DateTime is the lower end.
  for (const double seconds : {1e12, 1e300, double(INFINITY)}) {
    EXPECT_EQ(DateTime::Of(2026, 1, 1).AddSeconds(seconds), last);
    EXPECT_EQ(DateTime::Of(2026, 1, 1).AddSeconds(-seconds), DateTime());
    EXPECT_EQ(last - -TimeSpan::FromSeconds(seconds), last);
  }
  EXPECT_EQ(DateTime::FromUnixSeconds(INT64_MAX), last);
  EXPECT_EQ(DateTime::FromUnixSeconds(INT64_MIN), DateTime());
  EXPECT_EQ(TimeSpan{INT64_MAX} + TimeSpan{1}, TimeSpan{INT64_MAX});
  EXPECT_EQ(TimeSpan{INT64_MIN} - TimeSpan{1}, TimeSpan{INT64_MIN});
  EXPECT_EQ(-TimeSpan{INT64_MIN}, TimeSpan{INT64_MAX});
}

TEST(Date, CountsAsCalendarsDo) {
  const DateTime date = DateTime::Of(2026, 12, 22, 23);
  EXPECT_EQ(date.DayOfWeek(), 2);
  EXPECT_EQ(date.DayOfYear(), 356);
  EXPECT_EQ(date.WeekOfYear(), 52);
  // Weeks start on Monday, so the next day already belongs to week 2.
  EXPECT_EQ(DateTime::Of(2026, 1, 4).WeekOfYear(), 1);  // a Sunday: the week's last day
  EXPECT_EQ(DateTime::Of(2026, 1, 5).WeekOfYear(), 2);
  EXPECT_EQ(date.AddHours(2).Day(), 23);
  EXPECT_EQ(date.ToDayMonth(), "22 Dec");
  EXPECT_GT((date - DateTime()).TotalDays(), 700'000);  // "not yet" is far away, not an overflow
  EXPECT_EQ(DateTime::FromUnixSeconds(0), DateTime::Of(1970, 1, 1));
  EXPECT_EQ(DateTime::Of(1970, 1, 2).ToUnixSeconds(), 86400);
  // 93784.5 seconds are 86400 + 2 * 3600 + 3 * 60 + 4.5: one day, then 02:03:04.5.
  EXPECT_EQ(TimeSpan::FromSeconds(93784.5).ToText(), "1.02:03:04.5000000");
  EXPECT_EQ((-TimeSpan::FromSeconds(61)).ToText(), "-00:01:01");
  Time::SetDeviceMicroseconds(1'000'000);
  EXPECT_EQ(DateTime::UtcNow().ToUnixSeconds(), 1);
  // Clears the clock set above, so that later tests don't start from it.
  StaticBase::ResetAll();
}

TEST(Numbers, BecomeWholeInOneWay) {
  // Finite numbers stop at the nearest limit, but both infinities give INT_MIN, the positive one
  // too.
  EXPECT_EQ(ToInt(NAN), 0);
  EXPECT_EQ(ToInt(INFINITY), INT_MIN);
  EXPECT_EQ(ToInt(-INFINITY), INT_MIN);
  EXPECT_EQ(ToInt(3e9), INT_MAX);
  EXPECT_EQ(ToInt(-2.9), -2);
  EXPECT_EQ(FloorToInt(-2.1), -3);
  // Halves go to the even neighbour here, so 2.5 gives 2 and 3.5 gives 4. RoundTo moves them away
  // from zero instead: -2.5 gives -3.
  EXPECT_EQ(RoundToInt(2.5), 2);
  EXPECT_EQ(RoundToInt(3.5), 4);
  EXPECT_EQ(RoundToInt(-2.5), -2);
  EXPECT_EQ(RoundTo(2.345, 1), 2.3);
  EXPECT_EQ(RoundTo(-2.5, 0), -3);
  EXPECT_EQ(WrapMultiply(INT_MAX, 2), -2);
  EXPECT_EQ(LimitedSum(INT_MAX, 1), INT_MAX);
  EXPECT_EQ(LimitedSum(INT_MIN, -1), INT_MIN);
  EXPECT_EQ(Magnitude(INT_MIN), INT_MAX);
  // The tolerance grows with the numbers: at 1e6 a difference of 0.5 is still near, while at 0.001
  // one of 0.00000001 is not.
  for (const float size : {0.001f, 1.0f, 1e6f}) {
    EXPECT_TRUE(IsNear(size, size * 1.0000005f)) << size;
    EXPECT_FALSE(IsNear(size, size * 1.00001f)) << size;
  }
}

TEST(Numbers, AreWrittenForPlayersAndForFiles) {
  EXPECT_EQ(FormatFixed(-1234567.891, 2, NumberStyle::Usual()), "-1,234,567.89");
  EXPECT_EQ(FormatFixed(-123456, 0, NumberStyle::Usual()), "-123,456");
  // Groups are formed after rounding, so 999.995 gets the separator of 1,000. In the same way
  // -0.001 loses its minus once it has been rounded to zero.
  EXPECT_EQ(FormatFixed(999.995, 0, NumberStyle::Usual()), "1,000");
  EXPECT_EQ(FormatFixed(-0.001, 1), "0.0");
  EXPECT_EQ(FormatAtMost(1.50, 2), "1.5");
  EXPECT_EQ(FormatAtMost(100, 2), "100");
  EXPECT_EQ(FormatAtMost(1000, 2, {',', "."}), "1.000");
  // Arguments are chosen by number, in any order. {2} has none and becomes empty, while {x} and %d
  // aren't places to fill and stay as they are.
  EXPECT_EQ(FillIn("{1} of {0}, {2}{x}%d", 5, 0.1f), "0.1 of 5, {x}%d");
  EXPECT_EQ(FillIn("{0} gold, {1}, {2}, {3}", 300000.0f, 1e12, 0.0001f, -1e5),
            "300000 gold, 1000000000000, 0.0001, -100000");
  EXPECT_EQ(Json(100000.0).ToText(), "100000.0");
  for (const char* number : {"9223372036854775807", "9223372036854775808", "18446744073709551615",
                             "18446744073709551616", "-9223372036854775808", "-9223372036854775809"}) {
    EXPECT_EQ(Json::Parse(number).AsNumber(), std::strtod(number, nullptr)) << number;
  }
  // The region can matter as much as the language: es_ES and es_MX differ. What follows a dot or @
  // is ignored, and an empty name or C gives the English style. The last entry leaves en_US set
  // for the checks below.
  for (const auto& [locale, text] : {std::pair{"de_DE.UTF-8", "-1.234.567,8"},
                                     {"de", "-1.234.567,8"},
                                     {"de_CH@euro", "-1’234’567.8"},
                                     {"fr_CA", "-1\u202F234\u202F567,8"},
                                     {"es_ES", "-1.234.567,8"},
                                     {"es_MX.UTF-8", "-1,234,567.8"},
                                     {"fil_PH", "-1,234,567.8"},
                                     {"", "-1,234,567.8"},
                                     {"C", "-1,234,567.8"},
                                     {"en_US", "-1,234,567.8"}}) {
    NumberStyle::SetUsual(locale);
    EXPECT_EQ(FormatAtMost(-1234567.8, 2, NumberStyle::Usual()), text) << locale;
    EXPECT_EQ(FormatFixed(1234.5, 1), "1234.5") << "for files and services, whatever players read";
  }
  // The style follows the currency, not the usual one: en_US is set, yet euros are written with a
  // decimal comma.
  EXPECT_EQ(FormatMoney(1234.5, "EUR"), "1.234,50 €");
  EXPECT_EQ(FormatMoney(-4.99, "USD"), "-$4.99");
  EXPECT_EQ(FormatMoney(1200, "JPY"), "¥1,200");  // yen have no decimals
  EXPECT_EQ(CurrencySymbol("eur"), nullptr);
}

}  // namespace
}  // namespace engine
