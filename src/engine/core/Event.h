#pragma once
#include <algorithm>
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/Memory.h"
#include "engine/core/Owner.h"

namespace engine {

// Something that others may want to hear of. Raised at once, in the order of subscription, over a snapshot: a handler
// removed meanwhile is still called this time, one added is not, and one whose owner is destroyed never is.
// Records that own handlers stay alive until the raise is over. A copy of whoever has an event begins without handlers.
template <class... Args>
class Event {
 public:
  Event() = default;
  Event(const Event&) {}
  Event(Event&&) noexcept = default;
  Event& operator=(const Event&) { return *this; }
  Event& operator=(Event&&) noexcept = default;
  ~Event() = default;

  template <class Class, class Base, class Result, class... Wanted>
  void Add(Class* owner, Result (Base::*method)(Wanted...)) {
    Append(owner, KeyOf(method), PooledCall<Call>([owner, method](const Args&... args) { (owner->*method)(args...); }));
  }
  // A function object has no name to remove it by: it goes with its owner or through RemoveAll. `{}` is no owner.
  template <class Function>
    requires(std::is_invocable_v<Function, Args...> && !std::is_member_pointer_v<Function>)
  void Add(OwnerRef owner, Function function) {
    Append(std::move(owner), {}, PooledCall<Call>(std::move(function)));
  }
  void Add(void (*function)(Args...)) { Append({}, KeyOf(function), function); }

  // Removes the first handler with that function and owner. Harmless when there is none.
  template <class Class, class Base, class Result, class... Wanted>
  void Remove(const Class* owner, Result (Base::*method)(Wanted...)) {
    RemoveFirst([owner, key = KeyOf(method)](const Handler& each) { return each.key == key && each.owner.Is(owner); });
  }
  void Remove(void (*function)(Args...)) {
    RemoveFirst([key = KeyOf(function)](const Handler& each) { return each.key == key; });
  }
  template <class Class>
  void RemoveAll(const Class* owner) {
    std::erase_if(Own(), [owner](const Handler& each) { return each.owner.Is(owner); });
  }
  void Clear() { handlers = nullptr; }
  bool IsEmpty() const { return !handlers || handlers->empty(); }

  // An error of a handler ends the raise and reaches the caller.
  void operator()(Args... args) const {
    ForEach([&](const Handler& handler) { handler.call(args...); });
  }
  // Each handler on its own, errors logged under the source's name.
  void RaiseSafely(std::string_view source, Args... args) const {
    ForEach([&](const Handler& handler) { Guarded(source, [&] { handler.call(args...); }); });
  }

 private:
  using Key = std::array<std::byte, 16>;  // a pointer to a method or function, as bytes
  using Call = void(const Args&...);

  struct Handler {
    OwnerRef owner;
    Key key;
    std::function<Call> call;
  };
  using Handlers = FreeListVector<Handler>;

  template <class Pointer>
  static Key KeyOf(Pointer pointer) {
    static_assert(sizeof(pointer) <= sizeof(Key));
    Key key{};
    std::memcpy(key.data(), static_cast<const void*>(&pointer), sizeof(pointer));
    return key;
  }

  void Append(OwnerRef owner, Key key, std::function<Call> call) {
    Handlers& own = Own();
    std::erase_if(own, [](const Handler& each) { return each.owner.IsFreed(); });
    own.push_back({std::move(owner), key, std::move(call)});
  }

  template <class Test>
  void RemoveFirst(Test&& test) {
    if (IsEmpty()) return;
    Handlers& own = Own();
    const auto found = std::find_if(own.begin(), own.end(), test);
    if (found != own.end()) own.erase(found);
  }

  // The list to change: a copy while a raise walks the present one.
  Handlers& Own() {
    if (!handlers) {
      handlers = std::allocate_shared<Handlers>(FreeListAllocator<Handlers>());
    } else if (handlers.use_count() > 1) {
      handlers = std::allocate_shared<Handlers>(FreeListAllocator<Handlers>(), *handlers);
    }
    return *handlers;
  }

  template <class Function>
  void ForEach(Function&& function) const {
    const std::shared_ptr<Handlers> snapshot = handlers;
    if (!snapshot) return;
    FreeListVector<std::shared_ptr<const void>> records;
    for (const Handler& handler : *snapshot) {
      if (std::shared_ptr<const void> record = handler.owner.Hold()) records.push_back(std::move(record));
    }
    for (const Handler& handler : *snapshot) {
      if (!handler.owner.IsGone()) function(handler);
    }
  }

  std::shared_ptr<Handlers> handlers;
};

}  // namespace engine
