/*
 * Writes down how values are read, written and formatted as one long text and hands it to
 * ExpectGolden under the name "values". Readings tries every given JSON text on every listed type,
 * Dates prints calendar and time span figures, and Amounts prints rounding, number formats,
 * filled-in texts and money. The inputs, their order and the format strings all shape that text,
 * so a change to one of them changes what is compared.
 */
#include <cmath>
#include <map>

#include "Golden.h"
#include "engine/core/Static.h"
#include "engine/data/Date.h"
#include "engine/data/Json.h"
#include "engine/data/Numbers.h"
#include "engine/data/Record.h"

namespace engine {
namespace {

// Large follows Middle = 4 and so is 5, and Huge has the same number. Two names thus share one
// value, and reading "huge" shows which of them is written back.
ENUM(Size, Small, Middle = 4, Large, Huge = Large)

template <class T>
std::string Read(const Json& json) {
  // Goes from JSON to the type and back, so the result shows what the type kept, not what was
  // given. A JsonError passes through to the caller.
  T value{};
  ReadJson(json, value);
  Json again;
  WriteJson(value, again);
  return again.ToText();
}

// What designers and old saves may write where something else belongs.
std::string Readings() {
  using Reader = std::string (*)(const Json&);
  // Every Read<T> has the same signature, so one table of plain function pointers holds them all.
  // The names only label the lines of the result.
  const std::pair<const char*, Reader> types[] = {
      {"flag", Read<bool>},
      {"whole", Read<int>},
      {"large", Read<int64_t>},
      {"number", Read<float>},
      {"exact", Read<double>},
      {"text", Read<std::string>},
      {"point", Read<Vec2>},
      {"cell", Read<IVec2>},
      {"place", Read<Vec3>},
      {"turn", Read<Quat>},
      {"color", Read<Color>},
      {"date", Read<DateTime>},
      {"span", Read<TimeSpan>},
      {"size", Read<Size>},
      {"maybe", Read<std::optional<int>>},
      {"list", Read<List<int>>},
      {"set", Read<Set<int>>},
      {"map", Read<Map<int, float>>},
      {"pair", Read<std::array<int, 2>>},
  };
  std::string text;
  // Several inputs lie just past a limit: 3000000000 is too large for a 32-bit int but fits
  // int64_t, and 9223372036854775808 is one more than int64_t can hold. The last text never closes
  // its brackets.
  for (const char* given : {"null",
                            "true",
                            "0",
                            "-3",
                            "4",
                            "5.0",
                            "2.5",
                            "3000000000",
                            "9223372036854775808",
                            "1e30",
                            "\"\"",
                            "\"True\"",
                            "\"7\"",
                            "\" 7 \"",
                            "\"-2.5\"",
                            "\"7x\"",
                            "\"NaN\"",
                            "\"-Infinity\"",
                            "\"huge\"",
                            "\"#ff0080\"",
                            "\"#FF008040\"",
                            "\"2026-12-22\"",
                            "\"22 Dec 2026 9:05 PM\"",
                            "[]",
                            "[1]",
                            "[1, 2]",
                            "[1, 2, 2]",
                            "[1, 2.5, 3]",
                            "[1, 2, 3, 4]",
                            "[1, 2, 3, 4, 5]",
                            "[\"1\", null]",
                            "{}",
                            "{\"1\": 2, \"1\": 3}",
                            "{\"a\": 2}",
                            "[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[[["}) {
    text += std::string(given) + "\n";
    // Types that fail with the same message share one line. The map sorts the messages, which
    // keeps the order of these lines steady.
    std::map<std::string, std::string> refused;  // refused types, by the reason
    for (const auto& [type, read] : types) {
      try {
        // Parsing happens inside the try too, so a text that is no JSON counts as refused by each
        // type. The line is complete before it is added, so an exception leaves no half line
        // behind.
        text += fmt::format("  {} {}\n", type, read(Json::Parse(given)));
      } catch (const JsonError& e) {
        refused[e.what()] += std::string(" ") + type;
      }
    }
    for (const auto& [reason, who] : refused) text += fmt::format("  no{}: {}\n", who, reason);
  }
  return text;
}

std::string Dates() {
  std::string text = "dates\n";
  // Edges of the calendar: the default date, the first day of year 1, a leap day, hour 24 on the
  // last day of a year, a date marked as UTC and the last day of year 9999.
  for (const DateTime& date :
       {DateTime(), DateTime::Of(1, 1, 1, 23, 59, 59), DateTime::Of(2024, 2, 29, 5), DateTime::Of(2024, 12, 31, 24),
        DateTime::Of(2026, 1, 1), DateTime::Of(2027, 3, 28, 1, 30, 0, DateKind::Utc), DateTime::Of(9999, 12, 31)}) {
    text += fmt::format("  {}: day {} of the week, {} of the year, week {}, {} s since 1970; {} at {}:{}:{}\n",
                        date.ToIso(), date.DayOfWeek(), date.DayOfYear(), date.WeekOfYear(), date.ToUnixSeconds(),
                        date.ToDayMonth(), date.Hour(), date.Minute(), date.Second());
  }
  // 90061 s are 86400 + 3600 + 60 + 1, one of each unit. The negative spans show how the sign is
  // spread over the parts.
  for (const double seconds : {0.0, 0.25, 59.0, -61.5, 3600.0, 90061.0, -1e9}) {
    const TimeSpan span = TimeSpan::FromSeconds(seconds);
    text += fmt::format("  {} s: {}, {} days {} hours {} minutes {} seconds; {:.4f} days\n", seconds, span.ToText(),
                        span.Days(), span.Hours(), span.Minutes(), span.Seconds(), span.TotalDays());
  }
  return text;
}

std::string Amounts() {
  std::string text = "numbers: whole, down, rounded; fixed, at most; as a value\n";
  // The halves show which way a tie is rounded, on both sides of zero. 3e9 and 1e20 are beyond a
  // 32-bit int, and 999.95 may gain a digit when rounded to one decimal.
  for (const double value : {0.0, 0.5, 1.5, -0.5, -1.49, 2.999, 0.05, 999.95, 1234.5, -1e6, 12345678.125, 3e9, 1e20}) {
    text += fmt::format("  {}: {} {} {}; {} {} {}; {} {}\n", value, ToInt(value), FloorToInt(value), RoundToInt(value),
                        FormatFixed(value, 1, NumberStyle::Usual()), FormatFixed(value, 0),
                        FormatAtMost(value, 2, {',', "."}), ToValueText(value), ToValueText(static_cast<float>(value)));
  }
  // There are three values, but FillInTexts is told of two, so "{2}" asks for one that exists in
  // the array yet isn't offered. The other formats try a missing end, a name in place of a number
  // and stray braces.
  const std::string values[] = {"a", "b", "c"};
  for (const char* format : {"{0} and {1}", "{1}{0}", "{2}", "{3}", "{0", "{x} {10}", "}{0}{"})
    text += fmt::format("  \"{}\" with two: \"{}\"\n", format, FillInTexts(format, values, 2));
  text += "money\n";
  // The first amount needs grouping and has more decimals than a cent; the second is negative and
  // smaller than one unit. XYZ stands for a code that is no currency.
  for (const char* code :
       {"USD", "EUR", "GBP", "JPY", "CNY", "KRW", "TWD", "HKD", "SGD", "IDR", "THB", "VND", "PHP", "MYR",
        "INR", "AUD", "NZD", "CAD", "BRL", "MXN", "CLP", "COP", "ARS", "PEN", "CHF", "SEK", "NOK", "DKK",
        "PLN", "CZK", "HUF", "RON", "TRY", "UAH", "RUB", "ILS", "AED", "SAR", "ZAR", "EGP", "XYZ"}) {
    text += fmt::format("  {}: {}, {}\n", code, FormatMoney(1234567.891, code), FormatMoney(-0.99, code));
  }
  return text;
}

TEST(Values, AreReadAndWrittenAsBefore) { ExpectGolden("values", Readings() + Dates() + Amounts()); }

}  // namespace
}  // namespace engine
