#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "engine/core/Error.h"

namespace engine {

// A JSON text that is damaged or does not fit the type it is read into.
class JsonError : public Error {
 public:
  using Error::Error;
};

// Any JSON value. Objects keep the order of their members.
class Json {
 public:
  using List = std::vector<Json>;
  using Member = std::pair<std::string, Json>;
  using Object = std::vector<Member>;

  Json() = default;
  Json(std::nullptr_t) {}
  Json(bool value) : value(value) {}
  Json(int value) : value(static_cast<int64_t>(value)) {}
  Json(int64_t value) : value(value) {}
  Json(float value) : value(value) {}
  Json(double value) : value(value) {}
  Json(const char* value) : value(std::string(value)) {}
  Json(std::string value) : value(std::move(value)) {}
  Json(List value) : value(std::move(value)) {}
  Json(Object value) : value(std::move(value)) {}

  // Comments are allowed in our own files only. Throws JsonError.
  static Json Parse(std::string_view text, bool withComments = false);
  std::string ToText(bool pretty = false) const;  // broken characters are replaced, so that it can be read again

  bool IsNull() const { return Is<std::monostate>(); }
  bool IsBool() const { return Is<bool>(); }
  bool IsWhole() const { return Is<int64_t>(); }
  bool IsNumber() const { return IsWhole() || Is<double>() || Is<float>(); }
  bool IsText() const { return Is<std::string>(); }
  bool IsList() const { return Is<List>(); }
  bool IsObject() const { return Is<Object>(); }
  const char* KindName() const;

  // Each throws JsonError when the value is of another kind.
  bool AsBool() const { return As<bool>("a flag"); }
  int64_t AsWhole() const;
  double AsNumber() const;
  const std::string& AsText() const { return As<std::string>("a text"); }
  const List& AsList() const { return As<List>("a list"); }
  const Object& AsObject() const { return As<Object>("an object"); }
  List& AsList() { return const_cast<List&>(std::as_const(*this).AsList()); }
  Object& AsObject() { return const_cast<Object&>(std::as_const(*this).AsObject()); }

  // Members of an object. A key that occurs twice: the last one counts.
  const Json* Find(std::string_view key) const;  // null when absent, also for other kinds
  Json* Find(std::string_view key) { return const_cast<Json*>(std::as_const(*this).Find(key)); }
  void Set(std::string_view key, Json member);  // makes an object of null; a replaced member keeps its place
  bool Remove(std::string_view key);

  // Calls the function with the number in its own type: whole, single or double precision.
  template <class Function>
  void VisitNumber(Function&& function) const {
    if (const auto* whole = std::get_if<int64_t>(&value)) function(*whole);
    if (const auto* single = std::get_if<float>(&value)) function(*single);
    if (const auto* number = std::get_if<double>(&value)) function(*number);
  }

  bool operator==(const Json& other) const = default;

 private:
  template <class T>
  bool Is() const {
    return std::holds_alternative<T>(value);
  }
  template <class T>
  const T& As(const char* wanted) const {
    if (const T* found = std::get_if<T>(&value)) return *found;
    throw JsonError(std::string("expected ") + wanted + ", found " + KindName());
  }

  std::variant<std::monostate, bool, int64_t, float, double, std::string, List, Object> value;
};

}  // namespace engine
