#pragma once
#include <functional>
#include <optional>

namespace engine {

class StaticBase {
 public:
  // Puts every mutable static of the game back to its first value, in the reverse order of their making.
  static void ResetAll();

 protected:
  StaticBase();
  ~StaticBase() = default;
  virtual void Reset() = 0;

 private:
  StaticBase* previous;
};

// A mutable static of the game. Tests in one process don't see each other, because TestGame resets them all.
template <class T>
class Static final : public StaticBase {
 public:
  template <class... Args>
  explicit Static(Args... args) : make([args...](std::optional<T>& place) { place.emplace(args...); }) {
    make(value);
  }

  T& operator*() { return *value; }
  T* operator->() { return &*value; }
  template <class U>
  Static& operator=(U&& other) {
    *value = std::forward<U>(other);
    return *this;
  }

 private:
  void Reset() override { make(value); }

  std::optional<T> value;
  std::function<void(std::optional<T>&)> make;
};

}  // namespace engine
