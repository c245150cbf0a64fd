#include "base/texts/CalcUtils.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/data/Numbers.h"

using engine::NumberStyle;

namespace {

constexpr const char* kUnits[] = {"", "K", "M", "B", "T"};
constexpr int kUnitCount = 5, kLetters = 26;

std::string UnitOf(int thousands) {
  if (thousands < kUnitCount) return kUnits[thousands];
  const int rest = thousands - kUnitCount;
  return {static_cast<char>('a' + rest / kLetters), static_cast<char>('a' + rest % kLetters)};
}

}  // namespace

std::string CalcUtils::FormatNumber(double value, bool isInt, bool twoDecimals, bool forceLessThanOne,
                                    bool isThreeDigit) {
  if (std::isnan(value) || (value < 1 && !forceLessThanOne)) return "0";
  if (value <= 0) return engine::ToValueText(value);
  value = std::min(value, std::numeric_limits<double>::max());
  int thousands = 0;
  double scale = 1;
  for (; value / scale >= 1000; scale *= 1000) thousands++;
  const double hundredths = thousands == 0 ? value * 100 : value / (scale / 100);  // 1.15K must not become 1.14K
  const double shown = std::floor(hundredths) / 100;
  const int decimals = shown >= 100 || isInt ? 0 : twoDecimals || (isThreeDigit && shown >= 1) ? 2 : 1;
  return engine::FormatAtMost(shown, decimals, NumberStyle::Usual()) + UnitOf(thousands);
}

std::string CalcUtils::FormatWhole(double value) {
  constexpr double kMost = 100'000;
  return std::abs(value) < kMost ? engine::FormatFixed(value, 0, NumberStyle::Usual()) : FormatNumber(value);
}
