#pragma once
#include "ecs/Listener.h"
#include "ecs/System.h"
#include "engine/core/Guard.h"
#include "engine/core/List.h"

namespace ecs {

// Tells listeners of a change. They may register, unregister and change components meanwhile: who is told was settled
// before the first one heard. When one throws, the others hear all the same.
template <class E, class Interface>
class EventSystem : public ReactiveSystem<E> {
 protected:
  using ReactiveSystem<E>::ReactiveSystem;
  virtual void Tell(E& entity) = 0;

  template <class Function>
  void TellAll(const engine::List<Listener<Interface>>& registered, Function&& tell) {
    listeners.assign(registered.begin(), registered.end());
    for (const Listener<Interface>& each : listeners) {
      if (Interface* listener = each.Get()) engine::Guarded(*listener, "", [&] { tell(*listener); });
    }
  }

 private:
  void React(const std::vector<E*>& entities) final {
    for (E* entity : entities) {
      if (this->Filter(*entity)) Tell(*entity);  // an earlier listener may have changed the entity
    }
  }

  engine::FreeListVector<Listener<Interface>> listeners;  // kept to reuse its memory
};

// Tells listeners that registered on the changed entity itself.
template <class E, class Interface>
using SelfEventSystem = EventSystem<E, Interface>;

// Tells listeners that registered on any entity.
template <class E, class Interface>
class AnyEventSystem : public EventSystem<E, Interface> {
 protected:
  AnyEventSystem(Collector trigger, GroupOf<E> holders)
      : EventSystem<E, Interface>(std::move(trigger)), holders(holders) {}

  template <class Function>
  void ForHolders(Function&& tell) {
    for (E* holder : holders.All()) {
      if (holders.Contains(*holder)) tell(*holder);
    }
  }

 private:
  GroupOf<E> holders;  // entities that have listeners
};

}  // namespace ecs
