#pragma once
#include <algorithm>
#include <compare>
#include <cstddef>
#include <deque>
#include <initializer_list>
#include <iterator>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/Error.h"
#include "engine/core/Memory.h"
#include "engine/core/WalkHold.h"

namespace engine {

// A list that components and records hold: a shared handle that may be absent. Who copies the handle sees the same
// list; Copy() makes another one. Absent and empty are different values; reading an absent one finds nothing in it.
template <class T>
class List {
 public:
  // std::vector<bool> has no real elements to refer to.
  using Items = std::conditional_t<std::is_same_v<T, bool>, std::deque<T>, FreeListVector<T>>;

  // Goes by index up to the present end, so that a list may change while it is walked: what is added is met, too, and
  // the next item is passed over when the present one is removed. A reference to an item holds up to such a change
  // only. A walk stays in the list that it began in, even when the handle gets another one.
  class Iterator {
   public:
    using iterator_category = std::random_access_iterator_tag;
    using value_type = T;
    using difference_type = ptrdiff_t;
    using pointer = T*;
    using reference = T&;

    Iterator() = default;
    Iterator(Items* items, size_t index) : items(items), index(index) {}
    explicit Iterator(const std::shared_ptr<Items>& walked) : items(walked.get()), hold(walked) {}
    T& operator*() const { return (*items)[index]; }
    T* operator->() const { return &**this; }
    T& operator[](ptrdiff_t way) const { return *(*this + way); }
    Iterator& operator+=(ptrdiff_t way) { return *this = {items, Place() + static_cast<size_t>(way)}; }
    Iterator& operator-=(ptrdiff_t way) { return *this += -way; }
    Iterator& operator++() {
      index++;
      return *this;
    }
    Iterator& operator--() { return *this += -1; }
    Iterator operator++(int) { return std::exchange(*this, *this + 1); }
    Iterator operator--(int) { return std::exchange(*this, *this - 1); }
    friend Iterator operator+(Iterator it, ptrdiff_t way) { return it += way; }
    friend Iterator operator+(ptrdiff_t way, Iterator it) { return it += way; }
    friend Iterator operator-(Iterator it, ptrdiff_t way) { return it -= way; }
    friend ptrdiff_t operator-(const Iterator& a, const Iterator& b) {
      return static_cast<ptrdiff_t>(a.Place()) - static_cast<ptrdiff_t>(b.Place());
    }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.Place() == b.Place(); }
    friend auto operator<=>(const Iterator& a, const Iterator& b) { return a.Place() <=> b.Place(); }

   private:
    size_t Place() const { return std::min(index, items->size()); }

    Items* items = nullptr;
    size_t index = 0;
    WalkHold<Items> hold;
  };

  List() = default;
  List(std::nullptr_t) {}
  List(std::initializer_list<T> values) : items(std::allocate_shared<Items>(FreeListAllocator<Items>(), values)) {}
  explicit List(Items values) : items(std::allocate_shared<Items>(FreeListAllocator<Items>(), std::move(values))) {}
  explicit List(const std::vector<T>& values) : List(Items(values.begin(), values.end())) {}
  static List New(int count = 0) { return List(Items(static_cast<size_t>(count))); }

  explicit operator bool() const { return items != nullptr; }
  bool IsSame(const List& other) const { return items == other.items; }  // the same list, not an equal one
  const void* Identity() const { return items.get(); }
  bool IsShared() const { return items.use_count() > 1; }  // another list shares the items

  int Count() const { return items ? static_cast<int>(items->size()) : 0; }
  bool IsEmpty() const { return Count() == 0; }
  T& operator[](int index) const {
    if (index < 0 || index >= Count()) {
      throw Error("a list of " + std::to_string(Count()) + " was asked for item " + std::to_string(index));
    }
    return (*items)[static_cast<size_t>(index)];
  }
  T& Last() const { return (*this)[Count() - 1]; }
  Iterator begin() const { return items ? Iterator(items) : Iterator(&Readable(), 0); }
  Iterator end() const { return {&Readable(), SIZE_MAX}; }  // the end as it is by then: the list may grow

  int IndexOf(const T& value) const {
    const auto found = std::find(begin(), end(), value);
    return found == end() ? -1 : static_cast<int>(found - begin());
  }
  bool Contains(const T& value) const { return IndexOf(value) >= 0; }

  void Add(T value) { Writable().push_back(std::move(value)); }
  void AddAll(const List& others) {
    const int count = others.Count();  // counted first: it may be the same list
    for (int i = 0; i < count; i++) Add(others[i]);
  }
  void Insert(int index, T value) {
    if (index < 0 || index > Count()) throw Error("no place " + std::to_string(index) + " in the list");
    Writable().insert(Writable().begin() + index, std::move(value));
  }
  // Removes the first equal item; false when there is none.
  bool Remove(const T& value) {
    const int index = IndexOf(value);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    (*this)[index];  // throws when there is no such item
    Writable().erase(Writable().begin() + index);
  }
  template <class Test>
  int RemoveWhere(Test&& test) {
    return items ? static_cast<int>(std::erase_if(*items, test)) : 0;
  }
  void Clear() { Writable().clear(); }

  List Copy() const;  // with its own copies of lists and maps inside; in engine/data/Record.h

 private:
  Items& Readable() const {
    static Items none;
    return items ? *items : none;
  }
  Items& Writable() const {
    if (!items) throw Error("a list that is absent can't be changed");
    return *items;
  }

  std::shared_ptr<Items> items;
};

}  // namespace engine
