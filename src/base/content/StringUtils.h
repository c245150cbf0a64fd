#pragma once
#include <string>
#include <string_view>

class StringUtils {
 public:
  static std::string PascalCaseToSnakeCase(std::string_view value);  // "ABTest" becomes "a_b_test"
};

class Extensions {
 public:
  // Index of the first match; -1 when there is none.
  template <class Sequence, class Predicate>
  static int FindIndex(const Sequence& sequence, Predicate&& predicate) {
    int index = 0;
    for (const auto& each : sequence) {
      if (predicate(each)) return index;
      index++;
    }
    return -1;
  }
};
