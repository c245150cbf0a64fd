#include "engine/data/Numbers.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>

#include "engine/core/Static.h"

namespace engine {
namespace {

struct Currency {
  const char* code;
  const char* symbol;
  int decimals;
  NumberStyle style;
  bool isSymbolFirst;
};

constexpr NumberStyle kEnglish{'.', ","}, kGerman{',', "."}, kFrench{',', "\u202F"}, kSwiss{'.', "\u2019"};

constexpr Currency kCurrencies[] = {
    {"USD", "$", 2, kEnglish, true},   {"EUR", "€", 2, kGerman, false},   {"GBP", "£", 2, kEnglish, true},
    {"JPY", "¥", 0, kEnglish, true},   {"CNY", "¥", 2, kEnglish, true},   {"KRW", "₩", 0, kEnglish, true},
    {"TWD", "NT$", 2, kEnglish, true}, {"HKD", "HK$", 2, kEnglish, true}, {"SGD", "$", 2, kEnglish, true},
    {"IDR", "Rp", 0, kGerman, true},   {"THB", "฿", 2, kEnglish, true},   {"VND", "₫", 0, kGerman, false},
    {"PHP", "₱", 2, kEnglish, true},   {"MYR", "RM", 2, kEnglish, true},  {"INR", "₹", 2, kEnglish, true},
    {"AUD", "$", 2, kEnglish, true},   {"NZD", "$", 2, kEnglish, true},   {"CAD", "$", 2, kEnglish, true},
    {"BRL", "R$", 2, kGerman, true},   {"MXN", "$", 2, kEnglish, true},   {"CLP", "$", 0, kGerman, true},
    {"COP", "$", 2, kGerman, true},    {"ARS", "$", 2, kGerman, true},    {"PEN", "S/", 2, kEnglish, true},
    {"CHF", "CHF", 2, kSwiss, true},   {"SEK", "kr", 2, kFrench, false},  {"NOK", "kr", 2, kFrench, false},
    {"DKK", "kr.", 2, kGerman, false}, {"PLN", "zł", 2, kFrench, false},  {"CZK", "Kč", 2, kFrench, false},
    {"HUF", "Ft", 2, kFrench, false},  {"RON", "RON", 2, kGerman, false}, {"TRY", "₺", 2, kGerman, true},
    {"UAH", "₴", 2, kFrench, false},   {"RUB", "₽", 2, kFrench, false},   {"ILS", "₪", 2, kEnglish, false},
    {"AED", "AED", 2, kEnglish, true}, {"SAR", "SAR", 2, kEnglish, true}, {"ZAR", "R", 2, kFrench, true},
    {"EGP", "E£", 2, kEnglish, true},
};

// Who writes numbers otherwise than the English do: languages, and countries that differ from others of their language.
constexpr struct {
  std::string_view locales;
  NumberStyle style;
} kHabits[] = {
    {" de_CH de_LI it_CH ", kSwiss},
    {" es_DO es_GT es_HN es_MX es_NI es_PA es_PE es_PR es_SV es_US ", kEnglish},
    {" da de el es hr id is it nl pt ro sl sr tr vi ", kGerman},
    {" be bg cs et fi fr hu lt lv nb nn no pl ru sk sv uk ", kFrench},
};

Static<NumberStyle> usual{kEnglish};

const Currency* FindCurrency(std::string_view code) {
  const auto found = std::find_if(std::begin(kCurrencies), std::end(kCurrencies),
                                  [code](const Currency& each) { return each.code == code; });
  return found == std::end(kCurrencies) ? nullptr : found;
}

template <class T>
std::string Shortest(T value) {
  if (std::isnan(value)) return "NaN";
  if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
  const T size = std::abs(value);
  const bool isUsual = size == 0 || (size >= T(1e-5) && size < T(1e15));
  char digits[32];
  const auto end = std::to_chars(digits, digits + sizeof(digits), value,
                                 isUsual ? std::chars_format::fixed : std::chars_format::scientific)
                       .ptr;
  return {digits, end};
}

}  // namespace

const NumberStyle NumberStyle::Invariant{};
const NumberStyle& NumberStyle::Usual() { return *usual; }

void NumberStyle::SetUsual(std::string_view locale) {
  const std::string country = fmt::format(" {} ", locale.substr(0, locale.find_first_of(".@"))),
                    language = fmt::format(" {} ", locale.substr(0, locale.find_first_of("_.@")));
  const auto found = std::ranges::find_if(kHabits, [&](const auto& each) {
    constexpr size_t kNowhere = std::string_view::npos;
    return each.locales.find(country) != kNowhere || each.locales.find(language) != kNowhere;
  });
  usual = found == std::end(kHabits) ? kEnglish : found->style;
}

int ToInt(double value) {
  constexpr int kLeast = std::numeric_limits<int>::min(), kMost = std::numeric_limits<int>::max();
  if (std::isnan(value)) return 0;
  if (std::isinf(value) || value <= kLeast) return kLeast;
  return value >= kMost ? kMost : static_cast<int>(value);
}

int FloorToInt(double value) { return ToInt(std::floor(value)); }

int RoundToInt(double value) {
  const double down = std::floor(value), part = value - down;
  const bool up = part > 0.5 || (part == 0.5 && std::fmod(down, 2) != 0);
  return ToInt(up ? down + 1 : down);
}

double RoundTo(double value, int decimals) {
  const double scale = std::pow(10, decimals);
  return std::round(value * scale) / scale;
}

int LimitToInt(int64_t value) {
  return static_cast<int>(std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}
int LimitedSum(int64_t a, int64_t b) { return LimitToInt(a + b); }
int Magnitude(int value) { return LimitToInt(std::abs(static_cast<int64_t>(value))); }

float Lerp(float from, float to, float part) { return from + (to - from) * std::clamp(part, 0.0f, 1.0f); }

float SmoothStep(float from, float to, float part) {
  part = std::clamp(part, 0.0f, 1.0f);
  return Lerp(from, to, part * part * (3 - 2 * part));
}

float SmoothDamp(float from, float to, float& speed, float seconds, float delta, float highestSpeed) {
  if (delta <= 0) return from;
  seconds = std::max(seconds, 0.0001f);
  const float omega = 2 / seconds, x = omega * delta;
  const float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  const float most = highestSpeed * seconds, way = std::clamp(from - to, -most, most), target = from - way;
  const float change = (speed + omega * way) * delta;
  speed = (speed - omega * change) * decay;
  const float result = target + (way + change) * decay;
  if ((to > from) == (result > to)) {  // never beyond the goal
    speed = 0;
    return to;
  }
  return result;
}

bool IsNear(float a, float b) {
  return std::abs(b - a) < std::max(1e-6f * std::max(std::abs(a), std::abs(b)), 1e-44f * 8);
}

std::string FormatFixed(double value, int decimals, const NumberStyle& style) {
  char digits[400];
  const double rounded = RoundTo(value, decimals);
  const auto end =
      std::to_chars(digits, digits + sizeof(digits), rounded == 0 ? 0 : rounded, std::chars_format::fixed, decimals)
          .ptr;
  std::string text(digits, end);
  if (!std::isfinite(value)) return text;
  const size_t point = std::min(text.find('.'), text.size());
  if (point < text.size()) text[point] = style.point;
  const size_t first = text[0] == '-' ? 1 : 0;
  for (size_t place = point; !style.group.empty() && place > first + 3;) text.insert(place -= 3, style.group);
  return text;
}

std::string FormatAtMost(double value, int decimals, const NumberStyle& style) {
  std::string text = FormatFixed(value, decimals, style);
  if (decimals <= 0 || !std::isfinite(value)) return text;
  text.erase(text.find_last_not_of('0') + 1);
  if (text.back() == style.point) text.pop_back();
  return text;
}

std::string FillInTexts(std::string_view format, const std::string* values, int count) {
  std::string text;
  for (size_t i = 0; i < format.size(); i++) {
    const bool isPlace = format[i] == '{' && i + 2 < format.size() && format[i + 1] >= '0' && format[i + 1] <= '9' &&
                         format[i + 2] == '}';
    if (!isPlace) {
      text += format[i];
      continue;
    }
    const int index = format[i + 1] - '0';
    if (index < count) text += values[index];
    i += 2;
  }
  return text;
}

const char* CurrencySymbol(std::string_view code) {
  const Currency* currency = FindCurrency(code);
  return currency ? currency->symbol : nullptr;
}

std::string FormatMoney(double amount, std::string_view code) {
  const Currency* currency = FindCurrency(code);
  if (!currency) return std::string(code) + " " + FormatFixed(amount, 2);
  const std::string number = FormatFixed(std::abs(amount), currency->decimals, currency->style);
  const std::string text = currency->isSymbolFirst ? currency->symbol + number : number + " " + currency->symbol;
  return amount < 0 ? "-" + text : text;
}

std::string ToValueText(float value) { return Shortest(value); }
std::string ToValueText(double value) { return Shortest(value); }

}  // namespace engine
