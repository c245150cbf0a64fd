#pragma once
#include <algorithm>
#include <deque>
#include <string>

#include "engine/core/Error.h"

namespace quellon::audio {

// A list that holds so many items: when it is full, a new one takes the place of the oldest. 0 is the oldest.
template <class T>
class RingBuffer {
 public:
  explicit RingBuffer(int capacity) : capacity(capacity) {}

  int Capacity() const { return capacity; }
  int Count() const { return static_cast<int>(items.size()); }
  const T& operator[](int index) const {
    if (index < 0 || index >= Count()) {
      throw engine::Error("no item " + std::to_string(index) + " among " + std::to_string(Count()));
    }
    return items[static_cast<size_t>(index)];
  }
  auto begin() const { return items.begin(); }
  auto end() const { return items.end(); }

  void Add(T item) {
    items.push_back(std::move(item));
    Trim();
  }
  // The index counts once the oldest item has made room.
  void Insert(int index, T item) {
    if (Count() == capacity) items.pop_front();
    if (index < 0 || index > Count()) throw engine::Error("no place " + std::to_string(index) + " in the list");
    items.insert(items.begin() + index, std::move(item));
  }
  int IndexOf(const T& item) const {
    const auto found = std::find(items.begin(), items.end(), item);
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
  }
  bool Contains(const T& item) const { return IndexOf(item) >= 0; }
  bool Remove(const T& item) {
    const int index = IndexOf(item);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }
  void RemoveAt(int index) {
    (*this)[index];  // throws when there is none
    items.erase(items.begin() + index);
  }
  void Clear() { items.clear(); }
  void ChangeCapacity(int value) {  // keeps the newest
    capacity = value;
    Trim();
  }

 private:
  void Trim() {
    while (Count() > capacity) items.pop_front();
  }

  int capacity;
  std::deque<T> items;
};

}  // namespace quellon::audio
