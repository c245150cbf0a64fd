#include <gtest/gtest.h>

#include <limits>

#include "base/texts/CalcUtils.h"

namespace {

TEST(CalcUtils, WritesAmountsShort) {
  struct Case {
    double value;
    const char* text;
    bool isInt = false, twoDecimals = false, forceLessThanOne = false, isThreeDigit = false;
  };
  const double infinity = std::numeric_limits<double>::infinity();
  const Case cases[] = {
      {999, "999"},
      {1000, "1K"},
      {1234, "1.2K"},
      {1234, "1.23K", false, false, false, true},
      {1234, "1K", true},
      {1150, "1.15K", false, true},
      {12.7, "13", true},
      {15678, "15.7K"},
      {123456, "123K"},
      {999999, "1,000K"},
      {1e6, "1M"},
      {1e9, "1B"},
      {1e15, "1aa"},
      {26e93, "26ba"},
      {0.5, "0"},
      {0.5, "0.5", false, false, true},
      {0.0005, "0", false, false, true},
      {-3, "0"},
      {-3, "-3", false, false, true},
      {std::numeric_limits<double>::quiet_NaN(), "0", false, false, true},
      {infinity, "180dt"},
  };
  for (const Case& each : cases) {
    EXPECT_EQ(
        CalcUtils::FormatNumber(each.value, each.isInt, each.twoDecimals, each.forceLessThanOne, each.isThreeDigit),
        each.text);
  }
}

TEST(CalcUtils, WritesWholeWhatIsBoughtAndPaid) {
  const std::pair<double, const char*> cases[] = {{0, "0"},           {999.6, "1,000"},  {1234, "1,234"},
                                                  {99'999, "99,999"}, {100'000, "100K"}, {2'345'678, "2.3M"}};
  for (const auto& [value, text] : cases) EXPECT_EQ(CalcUtils::FormatWhole(value), text);
}

}  // namespace
