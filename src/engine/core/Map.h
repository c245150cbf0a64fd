#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/WalkHold.h"

namespace engine {

// A map that components and records hold: a shared handle that may be absent, like List. Entries keep the order in
// which their keys came, a replaced one keeps its place. An entry stays where it is in memory until it is removed.
template <class K, class V>
class Map {
 public:
  using Entry = std::pair<const K, V>;

 private:
  struct Table {
    // Numbers rise with the order and are never used again: by them a walk finds its next entry.
    struct Place {
      uint64_t number;
      Entry* entry;
    };
    std::unordered_map<K, V> entries;
    std::vector<Place> order;
    uint64_t nextNumber = 0;
  };

 public:
  // The map may change while it is walked: what is added is met, what is removed is not. A walk stays in the map that
  // it began in, even when the handle gets another one.
  class Iterator {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Entry;
    using difference_type = ptrdiff_t;
    using pointer = Entry*;
    using reference = Entry&;

    Iterator() = default;
    Iterator(const Table* table, size_t index) : table(table), index(index) { Note(); }
    explicit Iterator(const std::shared_ptr<Table>& walked) : table(walked.get()), hold(walked) { Note(); }
    Entry& operator*() const { return *table->order[index].entry; }
    Entry* operator->() const { return &**this; }
    Iterator& operator++() {
      const auto& order = table->order;
      if (index < order.size() && order[index].number == number) {
        index++;
      } else {
        const auto next = std::upper_bound(order.begin(), order.end(), number,
                                           [](uint64_t value, const auto& place) { return value < place.number; });
        index = static_cast<size_t>(next - order.begin());
      }
      Note();
      return *this;
    }
    Iterator operator++(int) {
      const Iterator before = *this;
      ++*this;
      return before;
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.Index() == b.Index(); }

   private:
    void Note() {
      if (index < table->order.size()) number = table->order[index].number;
    }
    size_t Index() const { return std::min(index, table->order.size()); }

    const Table* table = nullptr;
    size_t index = 0;
    uint64_t number = 0;
    WalkHold<Table> hold;
  };

  Map() = default;
  Map(std::nullptr_t) {}
  Map(std::initializer_list<Entry> values) : table(std::make_shared<Table>()) {
    for (const Entry& each : values) (*this)[each.first] = each.second;
  }
  static Map New() { return Map(std::initializer_list<Entry>{}); }

  explicit operator bool() const { return table != nullptr; }
  bool IsSame(const Map& other) const { return table == other.table; }
  const void* Identity() const { return table.get(); }

  int Count() const { return table ? static_cast<int>(table->order.size()) : 0; }
  bool IsEmpty() const { return Count() == 0; }
  Iterator begin() const { return table ? Iterator(table) : Iterator(&Readable(), 0); }
  Iterator end() const { return {&Readable(), SIZE_MAX}; }  // the end as it is by then: the map may grow

  V* Find(const K& key) const {
    if (!table) return nullptr;
    const auto found = table->entries.find(key);
    return found == table->entries.end() ? nullptr : &found->second;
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
    const auto [entry, isNew] = Writable().entries.try_emplace(key);
    if (isNew) table->order.push_back({table->nextNumber++, &*entry});
    return entry->second;
  }
  bool Remove(const K& key) {
    if (!table) return false;
    const auto found = table->entries.find(key);
    if (found == table->entries.end()) return false;
    std::erase_if(table->order, [entry = &*found](const auto& place) { return place.entry == entry; });
    table->entries.erase(found);
    return true;
  }
  void Clear() {
    Writable().order.clear();
    table->entries.clear();
  }

  Map Copy() const;  // with its own copies of lists and maps inside; in engine/data/Record.h

 private:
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

  const Table& Readable() const {
    static const Table none;
    return table ? *table : none;
  }
  Table& Writable() const {
    if (!table) throw Error("a map that is absent can't be changed");
    return *table;
  }

  std::shared_ptr<Table> table;
};

}  // namespace engine
