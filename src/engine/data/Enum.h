#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace engine {

// The names of an enumeration's values.
class EnumInfo {
 public:
  EnumInfo(const char* name, std::string_view enumerators);  // as the enumeration was written: "A, B = 4, C"

  const char* Name() const { return name; }
  const std::vector<std::pair<std::string, int>>& Values() const { return values; }
  std::string NameOf(int value) const;                    // digits when it has no name
  std::optional<int> Parse(std::string_view text) const;  // by name, exact or in another letter case, or by number

 private:
  const char* name;
  std::vector<std::pair<std::string, int>> values;
};

template <class T>
concept NamedEnum = std::is_enum_v<T> && requires(T value) { EnumInfoOf(value); };

template <NamedEnum T>
std::string EnumName(T value) {
  return EnumInfoOf(value).NameOf(static_cast<int>(value));
}

template <NamedEnum T>
std::optional<T> EnumParse(std::string_view text) {
  const std::optional<int> value = EnumInfoOf(T{}).Parse(text);
  return value ? std::optional(static_cast<T>(*value)) : std::nullopt;
}

}  // namespace engine

// ENUM(StageWallType, VERTICAL, HORIZONTAL = 4): an enumeration over int that knows its names. Values may be numbers or
// earlier enumerators. Declared ahead as `enum class StageWallType : int;`. Inside a class use MEMBER_ENUM.
#define ENUM(Type, ...)                                                \
  enum class Type : int { __VA_ARGS__ };                               \
  [[maybe_unused]] inline const ::engine::EnumInfo& EnumInfoOf(Type) { \
    static const ::engine::EnumInfo info(#Type, #__VA_ARGS__);         \
    return info;                                                       \
  }
#define MEMBER_ENUM(Type, ...)                                         \
  enum class Type : int { __VA_ARGS__ };                               \
  [[maybe_unused]] friend const ::engine::EnumInfo& EnumInfoOf(Type) { \
    static const ::engine::EnumInfo info(#Type, #__VA_ARGS__);         \
    return info;                                                       \
  }
