#pragma once
#include "engine/core/Map.h"

namespace engine {

// A set that records hold: a shared handle that may be absent, in the order in which the values came.
template <class T>
class Set {
 public:
  Set() = default;
  Set(std::nullptr_t) {}
  Set(std::initializer_list<T> values) : entries(Map<T, bool>::New()) {
    for (const T& value : values) Add(value);
  }
  static Set New() { return Set(std::initializer_list<T>{}); }

  explicit operator bool() const { return static_cast<bool>(entries); }
  int Count() const { return entries.Count(); }
  bool Contains(const T& value) const { return entries.Has(value); }
  bool Add(const T& value) { return !std::exchange(entries[value], true); }  // false when it was there already
  bool Remove(const T& value) { return entries.Remove(value); }
  void Clear() { entries.Clear(); }
  std::vector<T> Values() const {
    std::vector<T> values;
    for (const auto& [value, there] : entries) values.push_back(value);
    return values;
  }
  Set Copy() const {
    Set copy;
    copy.entries = entries.Copy();
    return copy;
  }

 private:
  Map<T, bool> entries;
};

}  // namespace engine
