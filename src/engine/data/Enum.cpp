/*
 * Builds a table of names and numbers from an enumeration's source text, counting as C++ does, and
 * looks up in both directions. The constructor uses Parse on the half-filled table, so a value can
 * refer to earlier names.
 */
#include "engine/data/Enum.h"

#include <algorithm>
#include <charconv>

#include "engine/core/Error.h"
#include "engine/data/Text.h"

namespace engine {
namespace {

// The whole text must be a number that fits an int: "4x" gives nothing.
std::optional<int> ParseNumber(std::string_view text) {
  int value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  return error == std::errc() && end == text.data() + text.size() ? std::optional(value) : std::nullopt;
}

}  // namespace

// Keeps the pointer to the name, which must outlive this object. "A, B = 4, C" gives 0, 4 and 5.
EnumInfo::EnumInfo(const char* name, std::string_view enumerators) : name(name) {
  int next = 0;
  for (const std::string_view each : Split(enumerators, ',')) {
    const size_t equals = each.find('=');
    const std::string_view label = Trim(each.substr(0, equals));
    if (label.empty()) continue;  // after a last comma
    if (equals != std::string_view::npos) {
      const std::optional<int> value = Parse(Trim(each.substr(equals + 1)));
      if (!value) throw Error(std::string(name) + "." + std::string(label) + " needs a number or an earlier name");
      next = *value;
    }
    values.emplace_back(label, next++);
  }
}

std::string EnumInfo::NameOf(int value) const {
  // Of several names for one value the first is taken.
  const auto found = std::find_if(values.begin(), values.end(), [value](const auto& v) { return v.second == value; });
  return found == values.end() ? std::to_string(value) : found->first;
}

std::optional<int> EnumInfo::Parse(std::string_view text) const {
  for (const auto& [label, value] : values) {
    if (label == text) return value;
  }
  // Only after all exact names, so that names differing just in case stay distinct.
  for (const auto& [label, value] : values) {
    if (EqualsIgnoringCase(label, text)) return value;
  }
  // The number needn't belong to an enumerator.
  return ParseNumber(text);
}

}  // namespace engine
