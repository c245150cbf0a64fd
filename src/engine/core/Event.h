#pragma once
#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Guard.h"
#include "engine/core/Tracked.h"

namespace engine {

// Something that others may want to hear of. Raised at once, in the order of subscription, over a snapshot: a handler
// removed meanwhile is still called this time, one added is not, and one whose owner is destroyed never is.
// Owners that are kept by shared pointers (records) stay alive until the raise is over.
template <class... Args>
class Event {
 public:
  template <class Owner, class Class, class Result, class... Wanted>
  void Add(Owner* owner, Result (Class::*method)(Wanted...)) {
    Append(owner, KeyOf(method), [owner, method](const Args&... args) { (owner->*method)(args...); });
  }
  // A function object has no name to remove it by: it goes with its owner or through RemoveAll.
  template <class Owner, class Function>
    requires std::is_invocable_v<Function, Args...>
  void Add(Owner* owner, Function function) {
    Append(owner, {}, std::move(function));
  }
  void Add(void (*function)(Args...)) { Append(static_cast<void*>(nullptr), KeyOf(function), function); }

  // The same operation on the same owner: the first one found. Harmless when there is none.
  template <class Owner, class Class, class Result, class... Wanted>
  void Remove(Owner* owner, Result (Class::*method)(Wanted...)) {
    RemoveFirst(owner, KeyOf(method));
  }
  void Remove(void (*function)(Args...)) { RemoveFirst(nullptr, KeyOf(function)); }
  void RemoveAll(const void* owner) {
    std::erase_if(Own(), [owner](const Handler& each) { return each.owner == owner; });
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

  struct Handler {
    const void* owner;
    Key key;
    const Tracked* tracked;  // the owner as a scene object or component, with its life
    Life* life;
    uint32_t generation;
    std::weak_ptr<const void> record;  // the owner, when shared pointers keep it
    bool isRecord;
    std::function<void(const Args&...)> call;

    bool IsAlive() const { return !tracked || (life->generation == generation && !tracked->IsDoomed()); }
  };
  using Handlers = std::vector<Handler>;

  template <class Pointer>
  static Key KeyOf(Pointer pointer) {
    static_assert(sizeof(pointer) <= sizeof(Key));
    Key key{};
    std::memcpy(key.data(), static_cast<const void*>(&pointer), sizeof(pointer));
    return key;
  }

  template <class Owner>
  void Append(Owner* owner, Key key, std::function<void(const Args&...)> call) {
    Handler handler{owner, key, nullptr, nullptr, 0, {}, false, std::move(call)};
    if constexpr (std::is_convertible_v<Owner*, const Tracked*>) {
      handler.tracked = owner;
      handler.life = owner->GetLife();
      handler.generation = handler.life->generation;
    } else if constexpr (requires { owner->weak_from_this(); }) {
      handler.record = owner->weak_from_this();
      handler.isRecord = !handler.record.expired();
    }
    Handlers& own = Own();
    std::erase_if(own, [](const Handler& each) { return !each.IsAlive(); });
    own.push_back(std::move(handler));
  }

  void RemoveFirst(const void* owner, Key key) {
    if (IsEmpty()) return;
    Handlers& own = Own();
    for (auto each = own.begin(); each != own.end(); ++each) {
      if (each->owner == owner && each->key == key) {
        own.erase(each);
        return;
      }
    }
  }

  // The list to change: a copy while a raise walks the present one.
  Handlers& Own() {
    if (!handlers) {
      handlers = std::make_shared<Handlers>();
    } else if (handlers.use_count() > 1) {
      handlers = std::make_shared<Handlers>(*handlers);
    }
    return *handlers;
  }

  template <class Function>
  void ForEach(Function&& function) const {
    const std::shared_ptr<Handlers> snapshot = handlers;
    if (!snapshot) return;
    std::vector<std::shared_ptr<const void>> kept;
    for (const Handler& handler : *snapshot) {
      if (handler.isRecord) kept.push_back(handler.record.lock());
    }
    size_t nextRecord = 0;
    for (const Handler& handler : *snapshot) {
      if (handler.isRecord && !kept[nextRecord++]) continue;
      if (handler.IsAlive()) function(handler);
    }
  }

  std::shared_ptr<Handlers> handlers;
};

}  // namespace engine
