#pragma once
#include <concepts>
#include <functional>
#include <optional>

namespace engine {

class StaticBase {
 public:
  // Puts every mutable static of the game back to its first value, in the reverse order of their making.
  static void ResetAll();

  StaticBase(const StaticBase&) = delete;  // nobody would reset a copy
  StaticBase& operator=(const StaticBase&) = delete;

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
    static_assert((!IsSharedHandle<Args> && ...),
                  "What is put into this list or map would still be there after a reset. Say how it is made instead: "
                  "Static<List<int>> all{[] { return List<int>::New(); }}");
    make(value);
  }
  template <std::invocable First>
    requires std::same_as<std::invoke_result_t<First>, T>
  explicit Static(First first) : make([first](std::optional<T>& place) { place.emplace(first()); }) {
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
  template <class Arg>
  static constexpr bool IsSharedHandle = requires(const Arg& arg) {
    { arg.Copy() } -> std::same_as<Arg>;
  };
  void Reset() override { make(value); }

  std::optional<T> value;
  std::function<void(std::optional<T>&)> make;
};

}  // namespace engine
