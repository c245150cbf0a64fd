#pragma once
#include <functional>
#include <initializer_list>
#include <memory>
#include <string_view>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Error.h"

namespace engine {

// A map that components and records hold: a shared handle that may be absent, like List. Entries keep the order in
// which their keys came; a replaced one keeps its place.
template <class K, class V>
class Map {
 public:
  using Entry = std::pair<K, V>;

  Map() = default;
  Map(std::nullptr_t) {}
  Map(std::initializer_list<Entry> values) : table(std::make_shared<Table>()) {
    for (const Entry& each : values) (*this)[each.first] = each.second;
  }
  static Map New() {
    Map map;
    map.table = std::make_shared<Table>();
    return map;
  }

  explicit operator bool() const { return table != nullptr; }
  bool IsSame(const Map& other) const { return table == other.table; }

  int Count() const { return table ? static_cast<int>(table->entries.size()) : 0; }
  bool IsEmpty() const { return Count() == 0; }
  auto begin() const { return Entries().begin(); }
  auto end() const { return Entries().end(); }

  V* Find(const K& key) const {
    const size_t place = table ? table->PlaceOf(key) : kNone;
    return place == kNone ? nullptr : &table->entries[place].second;
  }
  bool Has(const K& key) const { return Find(key); }
  V Get(const K& key, V fallback = {}) const {
    const V* found = Find(key);
    return found ? *found : fallback;
  }
  // The entry's value, which must exist.
  V& At(const K& key) const {
    V* found = Find(key);
    if (!found) throw Error("the map has no " + KeyText(key));
    return *found;
  }
  // Makes the entry when it is missing.
  V& operator[](const K& key) {
    if (!table) throw Error("a map that is absent can't be changed");
    if (V* found = Find(key)) return *found;
    table->entries.emplace_back(key, V{});
    table->Index(table->entries.size() - 1);
    return table->entries.back().second;
  }
  bool Remove(const K& key) {
    const size_t place = table ? table->PlaceOf(key) : kNone;
    if (place == kNone) return false;
    table->entries.erase(table->entries.begin() + static_cast<ptrdiff_t>(place));
    table->Rebuild();
    return true;
  }
  void Clear() {
    if (!table) throw Error("a map that is absent can't be changed");
    *table = {};
  }

  Map Copy() const {
    Map copy;
    if (table) copy.table = std::make_shared<Table>(*table);
    return copy;
  }

 private:
  static constexpr size_t kNone = ~size_t{0};
  static constexpr size_t kSmall = 8;  // up to here a look at each entry is the fastest way

  static std::string KeyText(const K& key) {
    if constexpr (std::is_convertible_v<K, std::string>) {
      return "'" + std::string(key) + "'";
    } else if constexpr (requires { EnumInfoOf(key); }) {
      return EnumInfoOf(key).NameOf(static_cast<int>(key));
    } else if constexpr (std::is_arithmetic_v<K>) {
      return std::to_string(key);
    } else {
      return "such key";
    }
  }

  struct Table {
    size_t PlaceOf(const K& key) const {
      if (entries.size() > kSmall) {
        const auto found = places.find(key);
        return found == places.end() ? kNone : found->second;
      }
      for (size_t i = 0; i < entries.size(); i++) {
        if (entries[i].first == key) return i;
      }
      return kNone;
    }
    void Index(size_t place) {
      if (entries.size() <= kSmall) return;
      if (places.empty()) return Rebuild();
      places.emplace(entries[place].first, place);
    }
    void Rebuild() {
      places.clear();
      if (entries.size() <= kSmall) return;
      for (size_t i = 0; i < entries.size(); i++) places.emplace(entries[i].first, i);
    }

    std::vector<Entry> entries;
    std::unordered_map<K, size_t> places;
  };

  std::vector<Entry>& Entries() const {
    static std::vector<Entry> none;
    return table ? table->entries : none;
  }

  std::shared_ptr<Table> table;
};

}  // namespace engine
