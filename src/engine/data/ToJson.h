#pragma once
#include <string>
#include <string_view>

#include "engine/data/Json.h"
#include "engine/data/Record.h"

namespace engine {

// Converts any value that a record can hold.
template <class T>
Json ToJson(const T& value) {
  Json json;
  WriteJson(value, json);
  return json;
}

// As players and partners read a value: 5, 0.1, True, plain text.
std::string ToValueText(const Json& value);

// Throws JsonError when the type is another one.
template <class T>
T FromJson(const Json& json) {
  T value{};
  ReadJson(json, value);
  return value;
}
// An empty text says nothing: the value is as new. A damaged one throws, too.
template <class T>
T FromJsonText(std::string_view text) {
  return text.empty() ? T{} : FromJson<T>(Json::Parse(text));
}

}  // namespace engine
